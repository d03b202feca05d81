#include "engine/ui/text/GlyphCache.h"

#include <cairo.h>

#include <cmath>
#include <unordered_map>

#include "engine/ui/Drawing.h"

namespace engine {

namespace {

struct GlyphKey {
    _cairo_font_face* Face;
    unsigned Index;
    int Size, Outline;  // in sixteenths of a pixel
    int Shift;          // in quarters of a pixel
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

Glyph DrawGlyph(const GlyphKey& key) {
    const double size = key.Size / 16.0, outline = key.Outline / 16.0;
    static const Drawing& measure = *new Drawing(1, 1);
    cairo_set_font_face(measure.Pen(), key.Face);
    cairo_set_font_size(measure.Pen(), size);
    const cairo_glyph_t glyph{key.Index, 0, 0};
    cairo_text_extents_t extents;
    cairo_glyph_extents(measure.Pen(), &glyph, 1, &extents);
    if (extents.width <= 0 || extents.height <= 0) return {};  // a space

    const double shift = key.Shift / 4.0;
    const int left = static_cast<int>(std::floor(extents.x_bearing + shift - outline)) - 1;
    const int top = static_cast<int>(std::floor(extents.y_bearing - outline)) - 1;
    const int right = static_cast<int>(std::ceil(extents.x_bearing + extents.width + shift + outline)) + 1;
    const int bottom = static_cast<int>(std::ceil(extents.y_bearing + extents.height + outline)) + 1;
    Drawing drawing(right - left, bottom - top);
    cairo_t* pen = drawing.Pen();
    cairo_set_font_face(pen, key.Face);
    cairo_set_font_size(pen, size);
    const cairo_glyph_t placed{key.Index, shift - left, static_cast<double>(-top)};
    cairo_set_source_rgba(pen, 1, 1, 1, 1);
    // Drawn as a path, which hinting doesn't move.
    cairo_glyph_path(pen, &placed, 1);
    if (key.Outline > 0) {
        cairo_set_line_width(pen, outline * 2);
        cairo_set_line_join(pen, CAIRO_LINE_JOIN_ROUND);
        cairo_stroke_preserve(pen);
    }
    cairo_fill(pen);
    // The last two values lead from the letter's origin on the baseline to the picture's lower left corner.
    return {Atlas::Instance().Add(drawing.Width(), drawing.Height(), drawing.Pixels(), drawing.RowLength()),
            static_cast<float>(left), static_cast<float>(-bottom)};
}

}  // namespace

const Glyph& FindGlyph(_cairo_font_face* face, unsigned index, float pixelSize, int shift, float outline) {
    static auto& glyphs = *new std::unordered_map<GlyphKey, Glyph, HashGlyph>;
    static int generation = 0;
    // Once the atlas has been emptied, all letters must be drawn anew.
    const auto forgetLost = [] {
        const int now = Atlas::Instance().Generation();
        if (generation != now) glyphs.clear();
        generation = now;
    };
    forgetLost();
    const GlyphKey key{face, index, static_cast<int>(std::lround(pixelSize * 16)),
                       static_cast<int>(std::lround(outline * 16)), shift};
    const auto found = glyphs.find(key);
    if (found != glyphs.end()) return found->second;
    const Glyph made = DrawGlyph(key);
    forgetLost();  // the atlas may have been emptied to take in the new letter
    return glyphs[key] = made;
}

}  // namespace engine
