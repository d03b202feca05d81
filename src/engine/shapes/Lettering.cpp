#include "engine/shapes/Lettering.h"

#include <algorithm>
#include <cmath>
#include <iterator>
#include <map>
#include <ranges>

#include "engine/shapes/Polygon.h"

namespace engine {

namespace {

// The strokes of each letter, separated by commas. A stroke is a line through places on a grid of five by five. A place
// is written as its column and its row: "00" is at the bottom left, and "40" at the bottom right.
const std::map<char, std::string_view> Strokes = {
    {'A', "00 03 14 34 43 40,02 42"},
    {'B', "00 04 34 43 32 02,32 41 30 00"},
    {'C', "34 14 03 01 10 30"},
    {'D', "04 34 43 41 30 00 04"},
    {'E', "44 04 00 40,02 32"},
    {'F', "44 04 00,02 32"},
    {'G', "34 14 03 01 10 30 41 42 22"},
    {'H', "00 04,40 44,02 42"},
    {'I', "00 04"},
    {'J', "44 41 30 10 01"},
    {'K', "00 04,44 12 40"},
    {'L', "04 00 40"},
    {'M', "00 04 22 44 40"},
    {'N', "00 04 40 44"},
    {'O', "14 34 43 41 30 10 01 03 14"},
    {'P', "00 04 34 43 32 02"},
    {'Q', "14 34 43 41 30 10 01 03 14,22 40"},
    {'R', "00 04 34 43 32 02,22 40"},
    {'S', "44 14 03 12 32 41 30 00"},
    {'T', "04 44,24 20"},
    {'U', "04 01 10 30 41 44"},
    {'V', "04 20 44"},
    {'W', "04 10 22 30 44"},
    {'X', "00 44,04 40"},
    {'Y', "04 22 44,22 20"},
    {'Z', "04 44 00 40"},
    {'0', "14 34 43 41 30 10 01 03 14"},
    {'1', "03 14 10"},
    {'2', "03 14 34 43 00 40"},
    {'3', "04 44 22,22 32 41 30 00"},
    {'4', "30 34 01 41"},
    {'5', "44 04 02 32 41 30 00"},
    {'6', "34 14 03 01 10 30 41 32 02"},
    {'7', "04 44 10"},
    {'8', "12 03 14 34 43 32 12 01 10 30 41 32"},
    {'9', "10 30 41 43 34 14 03 12 42"},
};

// The points of a Polygon are whole numbers, so they count thousandths of the way from one place to the next.
constexpr int Steps = 1000;
constexpr float Top = 4;                       // the highest row of the grid
constexpr float Column = 0.16f, Row = 0.194f;  // between two places, in heights of a letter
constexpr float Brush = 0.58f;                 // half the width of a stroke, in places
constexpr float Gap = 0.16f, Space = 0.45f;    // between two letters and two words, in heights of a letter
constexpr double SharpestCorner = 4;           // how far a corner may reach out, in halves of a stroke's width

IntPoint InSteps(Vector2 place) { return {std::lround(place.X * Steps), std::lround(place.Y * Steps)}; }

// The end of a stroke whose last piece leads from `from` to `at`. Most strokes go on beyond `at` by half their width.
// Slanting strokes differ:
// - At the top or bottom of the letter they go on much farther, and AddLetter cuts them off level.
// - Inside the letter they meet another stroke and end at `at`. Otherwise they would come out on its far side.
// `lastColumn` is the number of the letter's rightmost column.
Vector2 EndOf(Vector2 at, Vector2 from, float lastColumn) {
    const Vector2 way = Normalized(at - from);
    const bool isSlanting = way.X != 0 && way.Y != 0;
    if (isSlanting && (at.Y == 0 || at.Y == Top)) return at + way * (3 * Brush);
    const bool isInside = at.X > 0 && at.X < lastColumn && at.Y > 0 && at.Y < Top;
    return isSlanting && isInside ? at : at + way * Brush;
}

// Reads places, as `Strokes` writes them: two digits for each, and one sign between two places.
std::vector<Vector2> ReadPlaces(std::string_view written) {
    std::vector<Vector2> places;
    for (std::size_t i = 0; i + 1 < written.size(); i += 3)
        places.emplace_back(static_cast<float>(written[i] - '0'), static_cast<float>(written[i + 1] - '0'));
    return places;
}

Polygons OutlineOf(std::string_view stroke, float lastColumn) {
    std::vector<Vector2> line = ReadPlaces(stroke);
    const bool isRing = line.front() == line.back();
    if (isRing) {
        line.pop_back();
    } else {
        const Vector2 first = EndOf(line[0], line[1], lastColumn);
        const Vector2 last = EndOf(line.back(), line[line.size() - 2], lastColumn);
        line.front() = first;
        line.back() = last;
    }
    Polygon middle;  // the line in the middle of the stroke
    for (const Vector2& place : line) middle.push_back(InSteps(place));
    return OffsetPolygon(middle, Brush * Steps, JoinKind::Miter, isRing ? EndKind::ClosedLine : EndKind::OpenButt,
                         SharpestCorner);
}

void AddLetter(Mesh& mesh, std::string_view strokes, float lastColumn, float left) {
    Polygons outlines;
    for (const auto stroke : std::views::split(strokes, ','))
        std::ranges::copy(OutlineOf(std::string_view(stroke.begin(), stroke.end()), lastColumn),
                          std::back_inserter(outlines));
    // Slanting strokes reach out of this frame at the top and bottom, and are cut off there.
    const Vector2 low{-Brush, -Brush}, high{lastColumn + Brush, Top + Brush};
    const Polygon frame{InSteps(low), InSteps({high.X, low.Y}), InSteps(high), InSteps({low.X, high.Y})};
    std::vector<std::vector<Vector2>> letter;
    for (const Polygon& polygon : UniteWithin(outlines, frame)) {
        auto& outline = letter.emplace_back();
        for (const IntPoint& point : polygon)
            outline.push_back({left + Column * (static_cast<float>(point.X) / Steps + Brush),
                               Row * (static_cast<float>(point.Y) / Steps + Brush)});
    }
    mesh.Append(FillPolygons(letter), {});
}

}  // namespace

Mesh MakeLettering(std::string_view text) {
    Mesh mesh;
    float left = 0;  // where the next letter begins
    for (const char letter : text) {
        const auto strokes = Strokes.find(letter);
        if (strokes == Strokes.end()) {
            left += Space;
            continue;
        }
        float lastColumn = 0;
        for (const Vector2& place : ReadPlaces(strokes->second)) lastColumn = std::max(lastColumn, place.X);
        AddLetter(mesh, strokes->second, lastColumn, left);
        left += Column * (lastColumn + 2 * Brush) + Gap;
    }
    const float width = left - Gap;
    for (Vertex& vertex : mesh.Vertices) vertex.Position.X -= width / 2;
    return mesh;
}

}  // namespace engine
