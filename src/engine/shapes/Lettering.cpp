#include "engine/shapes/Lettering.h"

#include <map>

#include "engine/shapes/Polygon.h"

namespace engine {

namespace {

// Each stroke runs through places on a grid of five by five, the column first.
const std::map<char, std::string_view> Strokes = {
    {'A', "00 03 14 34 43 40,02 42"},
    {'B', "00 04 34 43 32 02,32 41 30 00"},
    {'C', "43 34 14 03 01 10 30 41"},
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
    {'Q', "14 34 43 41 30 10 01 03 14,31 40"},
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
    {'3', "04 44 22 32 41 30 00"},
    {'4', "30 34 01 41"},
    {'5', "44 04 02 32 41 30 00"},
    {'6', "34 14 03 01 10 30 41 32 02"},
    {'7', "04 44 10"},
    {'8', "12 03 14 34 43 32 12 01 10 30 41 32"},
    {'9', "10 30 41 43 34 14 03 12 42"},
};

constexpr int Steps = 1000;                    // of a letter's measure for a place on the grid
constexpr float Column = 0.16f, Row = 0.194f;  // of the height, between two places
constexpr float Brush = 0.58f;                 // half the width of a stroke, in places
constexpr float Gap = 0.16f, Space = 0.45f;

void AddStroke(Mesh& mesh, std::string_view stroke, float left) {
    Polygon line;
    for (std::size_t i = 0; i + 1 < stroke.size(); i += 3)
        line.push_back({(stroke[i] - '0') * Steps, (stroke[i + 1] - '0') * Steps});
    const bool isRing = line.front() == line.back();
    if (isRing) line.pop_back();
    const EndKind end = isRing ? EndKind::ClosedLine : EndKind::OpenSquare;
    std::vector<std::vector<Vector2>> outlines;
    for (const Polygon& polygon : OffsetPolygon(line, Brush * Steps, JoinKind::Miter, end)) {
        auto& outline = outlines.emplace_back();
        for (const IntPoint& point : polygon)
            outline.push_back({left + Column * (static_cast<float>(point.X) / Steps + Brush),
                               Row * (static_cast<float>(point.Y) / Steps + Brush)});
    }
    mesh.Append(FillPolygons(outlines), Matrix4::Transform({}, {}, {1, 1, 1}));
}

}  // namespace

Mesh MakeLettering(std::string_view text) {
    Mesh mesh;
    float width = 0;
    for (const char letter : text) {
        const auto strokes = Strokes.find(letter);
        if (strokes == Strokes.end()) {
            width += Space;
            continue;
        }
        int columns = 0;
        for (std::size_t from = 0; from < strokes->second.size();) {
            const std::size_t end = std::min(strokes->second.find(',', from), strokes->second.size());
            const std::string_view stroke = strokes->second.substr(from, end - from);
            for (std::size_t i = 0; i < stroke.size(); i += 3) columns = std::max(columns, stroke[i] - '0');
            AddStroke(mesh, stroke, width);
            from = end + 1;
        }
        width += Column * (static_cast<float>(columns) + 2 * Brush) + Gap;
    }
    for (Vertex& vertex : mesh.Vertices) vertex.Position.X -= (width - Gap) / 2;
    return mesh;
}

}  // namespace engine
