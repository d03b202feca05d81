#include "engine/ui/text/GlyphCache.h"

#include <cairo.h>

#include <algorithm>
#include <cmath>
#include <memory>
#include <unordered_map>
#include <vector>

#include "engine/ui/Drawing.h"

namespace engine {

namespace {

struct GlyphKey {
    _cairo_font_face* Face;
    unsigned Index;
    int Size, Outline, Shift;  // lengths in sixteenths of a pixel
    bool operator==(const GlyphKey&) const = default;
};

struct HashGlyph {
    std::size_t operator()(const GlyphKey& key) const {
        std::size_t hash = reinterpret_cast<std::size_t>(key.Face) >> 4;
        for (const std::size_t part : {static_cast<std::size_t>(key.Index), static_cast<std::size_t>(key.Size),
                                       static_cast<std::size_t>(key.Outline * 4 + key.Shift)})
            hash = (hash ^ part) * 0x9E3779B97F4A7C15ull;
        return hash ^ (hash >> 31);
    }
};

// One closed line of a letter: its place in the path, and its heights, which run downwards.
struct Contour {
    int First = 0, End = 0;
    double Top = 1e9, Bottom = -1e9;
};

std::vector<Contour> FindContours(const cairo_path_t& path) {
    std::vector<Contour> contours;
    for (int i = 0; i < path.num_data; i += path.data[i].header.length) {
        if (path.data[i].header.type == CAIRO_PATH_MOVE_TO) contours.push_back({i});
        Contour& contour = contours.back();
        contour.End = i + path.data[i].header.length;
        for (int point = i + 1; point < contour.End; ++point) {
            contour.Top = std::min(contour.Top, path.data[point].point.y);
            contour.Bottom = std::max(contour.Bottom, path.data[point].point.y);
        }
    }
    return contours;
}

// How far above heavy letters their dots must rise, lest they melt into them.
constexpr double LeastGap = 0.075, LargestMark = 0.3;  // in parts of the font size

void LiftMarks(cairo_path_t& path, double size) {
    const std::vector<Contour> contours = FindContours(path);
    const auto isSmall = [&](const Contour& contour) { return contour.Bottom - contour.Top < size * LargestMark; };
    double top = 1e9;  // of the letter itself
    for (const Contour& contour : contours)
        if (!isSmall(contour)) top = std::min(top, contour.Top);
    for (const Contour& contour : contours) {
        const double missing = LeastGap * size - (top - contour.Bottom);
        if (!isSmall(contour) || contour.Top >= top || missing <= 0 || missing > 2 * LeastGap * size) continue;
        for (int i = contour.First; i < contour.End; i += path.data[i].header.length)
            for (int point = i + 1; point < i + path.data[i].header.length; ++point)
                path.data[point].point.y -= missing;
    }
}

Glyph DrawGlyph(const GlyphKey& key) {
    const double size = key.Size / 16.0, outline = key.Outline / 16.0, shift = key.Shift / 4.0;
    static const Drawing& measure = *new Drawing(1, 1);
    cairo_set_font_face(measure.Pen(), key.Face);
    cairo_set_font_size(measure.Pen(), size);
    const cairo_glyph_t glyph{key.Index, 0, 0};
    cairo_new_path(measure.Pen());
    // As a path: no hinting moves it.
    cairo_glyph_path(measure.Pen(), &glyph, 1);
    const std::unique_ptr<cairo_path_t, decltype(&cairo_path_destroy)> path(cairo_copy_path(measure.Pen()),
                                                                            cairo_path_destroy);
    LiftMarks(*path, size);
    cairo_new_path(measure.Pen());
    cairo_append_path(measure.Pen(), path.get());
    double x1, y1, x2, y2;
    cairo_path_extents(measure.Pen(), &x1, &y1, &x2, &y2);
    if (x2 <= x1 || y2 <= y1) return {};

    const int left = static_cast<int>(std::floor(x1 + shift - outline)) - 1;
    const int top = static_cast<int>(std::floor(y1 - outline)) - 1;
    const int right = static_cast<int>(std::ceil(x2 + shift + outline)) + 1;
    const int bottom = static_cast<int>(std::ceil(y2 + outline)) + 1;
    Drawing drawing(right - left, bottom - top);
    cairo_t* pen = drawing.Pen();
    cairo_set_source_rgba(pen, 1, 1, 1, 1);
    cairo_translate(pen, shift - left, -top);
    cairo_append_path(pen, path.get());
    if (key.Outline > 0) {
        cairo_set_line_width(pen, outline * 2);
        cairo_set_line_join(pen, CAIRO_LINE_JOIN_ROUND);
        cairo_stroke_preserve(pen);
    }
    cairo_fill(pen);
    return {Atlas::Instance().Add(drawing.Width(), drawing.Height(), drawing.Pixels(), drawing.RowLength()),
            static_cast<float>(left), static_cast<float>(-bottom)};
}

}  // namespace

const Glyph& FindGlyph(_cairo_font_face* face, unsigned index, float pixelSize, int shift, float outline) {
    static auto& glyphs = *new std::unordered_map<GlyphKey, Glyph, HashGlyph>;
    static int generation = 0;
    if (generation != Atlas::Instance().Generation()) {
        generation = Atlas::Instance().Generation();
        glyphs.clear();
    }
    const GlyphKey key{face, index, static_cast<int>(std::lround(pixelSize * 16)),
                       static_cast<int>(std::lround(outline * 16)), shift};
    const auto found = glyphs.find(key);
    if (found != glyphs.end()) return found->second;
    const Glyph made = DrawGlyph(key);
    if (generation != Atlas::Instance().Generation()) {
        generation = Atlas::Instance().Generation();
        glyphs.clear();
    }
    return glyphs[key] = made;
}

}  // namespace engine
