#include "engine/ui/text/TextShaper.h"

#include <pango/pangocairo.h>

#include <algorithm>
#include <array>
#include <cmath>
#include <map>
#include <utility>

#include "engine/base/Recycled.h"
#include "engine/base/text/Utf8.h"

namespace engine {

// The library, Pango, finds the fonts for a text, breaks it into lines and says where each letter stands. It lays out
// every text in the font size MeasuredSize. The result is then scaled to the text's own size.
static constexpr float MeasuredSize = 32;

static constexpr const char* Family = "Inter";
static constexpr int PlainWeight = 500, BoldWeight = 800;
// Titles lean forward, as the game's own name does.
static constexpr const char* TitleFamily = "Inter Display";
static constexpr int TitleWeight = 900;
// Sizes of inline sprites, in parts of the font size.
static constexpr float SpriteWidth = 1.24f, SpriteAbove = 0.94f, SpriteHeight = 1.15f;

namespace {

PangoLayout* SharedLayout() {
    static PangoLayout* layout = [] {
        PangoContext* context = pango_font_map_create_context(pango_cairo_font_map_get_default());
        cairo_font_options_t* options = cairo_font_options_create();
        cairo_font_options_set_hint_style(options, CAIRO_HINT_STYLE_NONE);
        cairo_font_options_set_hint_metrics(options, CAIRO_HINT_METRICS_OFF);
        cairo_font_options_set_antialias(options, CAIRO_ANTIALIAS_GRAY);
        pango_cairo_context_set_font_options(context, options);
        cairo_font_options_destroy(options);
        pango_cairo_context_set_resolution(context, 72);
        pango_context_set_round_glyph_positions(context, FALSE);
        PangoLayout* made = pango_layout_new(context);
        PangoFontDescription* font = pango_font_description_new();
        pango_font_description_set_family(font, Family);
        pango_font_description_set_absolute_size(font, MeasuredSize * PANGO_SCALE);
        pango_font_description_set_weight(font, static_cast<PangoWeight>(PlainWeight));
        pango_layout_set_font_description(made, font);
        pango_font_description_free(font);
        return made;
    }();
    return layout;
}

// The face with which a font's letters are drawn. It is never freed, because drawn letters are kept by its address.
cairo_font_face_t* FaceOf(PangoFont* font) {
    static auto& faces = *new std::map<PangoFont*, cairo_font_face_t*>;
    const auto found = faces.find(font);
    if (found != faces.end()) return found->second;
    cairo_scaled_font_t* scaled = pango_cairo_font_get_scaled_font(reinterpret_cast<PangoCairoFont*>(font));
    if (!scaled) return nullptr;
    g_object_ref(font);
    return faces[font] = cairo_font_face_reference(cairo_scaled_font_get_font_face(scaled));
}

// A length in the library's units.
int Units(float length) { return static_cast<int>(std::lround(length * PANGO_SCALE)); }

void AddAttribute(PangoAttrList* list, PangoAttribute* attribute, std::size_t from, std::size_t to) {
    attribute->start_index = static_cast<guint>(from);
    attribute->end_index = static_cast<guint>(to);
    pango_attr_list_insert(list, attribute);
}

void SetTitle(PangoAttrList* list, const std::string& text, const TextSpan& span) {
    AddAttribute(list, pango_attr_family_new(TitleFamily), span.Start, span.End);
    AddAttribute(list, pango_attr_style_new(PANGO_STYLE_ITALIC), span.Start, span.End);
    AddAttribute(list, pango_attr_weight_new(static_cast<PangoWeight>(TitleWeight)), span.Start, span.End);
    // Letters with accents come from the plain font: in the titles' font the accents touch their letters.
    const char* bytes = text.data();
    std::size_t at = span.Start;
    while (at < span.End) {
        const auto next = static_cast<std::size_t>(g_utf8_next_char(bytes + at) - bytes);
        gunichar letter, accent;
        const bool hasAccent = g_unichar_decompose(g_utf8_get_char(bytes + at), &letter, &accent);
        if (hasAccent) AddAttribute(list, pango_attr_family_new(Family), at, next);
        at = next;
    }
}

// Some figures seldom change: the "1" of "1st" and the "11" of "11 h". Finds where the next such figures begin and end.
std::pair<std::size_t, std::size_t> FindStillFigures(std::string_view text, std::size_t from) {
    std::pair<std::size_t, std::size_t> next{text.npos, text.npos};
    for (const std::string_view still : {"1st", "11h", "11 h"}) {
        const std::size_t at = text.find(still, from);
        if (at < next.first) next = {at, at + still.find_first_not_of('1')};
    }
    return next;
}

// Makes all figures equally wide, so that a counter doesn't tremble. "1st" and "11 h" seldom change, so a "1" in them
// keeps its narrow width.
void SetFigures(PangoAttrList* list, const std::string& text, const TextSpan& span) {
    std::size_t from = span.Start;
    while (from < span.End) {
        const auto [still, afterStill] = FindStillFigures(text, from);
        const std::size_t to = std::min(still, span.End);
        if (to > from) AddAttribute(list, pango_attr_font_features_new("tnum=1"), from, to);
        from = afterStill;
    }
    // After a figure the font would turn an "x" into a times sign: "TG5 x50" would look unlike "Drover x40".
    for (std::size_t at = text.find(" x", span.Start); at < span.End; at = text.find(" x", at + 1))
        AddAttribute(list, pango_attr_font_features_new("calt=0"), at + 1, at + 2);
}

PangoAttrList* AttributesOf(const RichText& text) {
    PangoAttrList* list = pango_attr_list_new();
    for (const TextSpan& span : text.Spans) {
        if (span.Title)
            SetTitle(list, text.Plain, span);
        else
            SetFigures(list, text.Plain, span);
        if (span.Bold && !span.Title)
            AddAttribute(list, pango_attr_weight_new(static_cast<PangoWeight>(BoldWeight)), span.Start, span.End);
        const float size = MeasuredSize * span.Size;
        if (span.Size != 1) AddAttribute(list, pango_attr_size_new_absolute(Units(size)), span.Start, span.End);
        if (span.Sprite < 0) continue;
        // The library only leaves room for an inline sprite.
        const PangoRectangle box{0, -Units(size * SpriteAbove), Units(size * SpriteWidth), Units(size * SpriteHeight)};
        AddAttribute(list, pango_attr_shape_new(&box, &box), span.Start, span.End);
    }
    return list;
}

// Fills a block with what the library has laid out.
class Collector {
public:
    Collector(const RichText& text, const TextStyle& style, TextBlock& block)
        : _text(text), _scale(style.Size / MeasuredSize), _block(block) {
        ReadCharacters();
    }

    void Collect(PangoLayout* layout) {
        PangoLayoutIter* at = pango_layout_get_iter(layout);
        do {
            // A run is a piece of a line in one font. At the end of each line, the run is null.
            const PangoLayoutRun* run = pango_layout_iter_get_run_readonly(at);
            if (run) {
                TakeRun(*run, at);
            } else {
                PangoRectangle line;
                pango_layout_iter_get_line_extents(at, nullptr, &line);
                _block.LineWidths.push_back(Length(line.width));
            }
        } while (pango_layout_iter_next_run(at));
        pango_layout_iter_free(at);
        PangoRectangle all;
        pango_layout_get_extents(layout, nullptr, &all);
        _block.Size.Y = Length(all.height);
        for (float width : _block.LineWidths) _block.Size.X = std::max(_block.Size.X, width);
    }

private:
    float Length(int units) const { return static_cast<float>(units) / PANGO_SCALE * _scale; }

    void ReadCharacters() {
        const std::string& plain = _text.Plain;
        for (std::size_t i = 0; i < plain.size(); ++i) {
            if (!ContinuesCharacter(plain[i])) {
                TextPlace& character = _block.Characters.emplace_back();
                character.Code = g_utf8_get_char_validated(plain.data() + i, static_cast<gssize>(plain.size() - i));
            }
            _characterAt.push_back(static_cast<int>(_block.Characters.size()) - 1);
        }
    }

    // Goes on from the span of the last call, as the bytes come almost in order.
    const TextSpan& SpanAt(std::size_t byte) {
        while (_span + 1 < _text.Spans.size() && _text.Spans[_span].End <= byte) ++_span;
        while (_span > 0 && _text.Spans[_span].Start > byte) --_span;
        return _text.Spans[_span];
    }

    void TakeRun(const PangoLayoutRun& run, PangoLayoutIter* at) {
        PangoRectangle box, line;
        pango_layout_iter_get_run_extents(at, nullptr, &box);
        pango_layout_iter_get_line_extents(at, nullptr, &line);
        TextPlace common;  // what all characters of the run have in common
        common.Line = static_cast<int>(_block.LineWidths.size());
        common.Baseline = Length(pango_layout_iter_get_baseline(at));
        common.Ascent = common.Baseline - Length(box.y);
        common.Descent = Length(box.y + box.height) - common.Baseline;
        int x = box.x - line.x;  // from the left end of the line: the caller decides where the line stands
        for (int i = 0; i < run.glyphs->num_glyphs; ++i) {
            const PangoGlyphInfo& glyph = run.glyphs->glyphs[i];  // a letter as its font draws it
            // The byte of the text with which the letter's character begins.
            const std::size_t byte =
                std::min(static_cast<std::size_t>(run.item->offset + run.glyphs->log_clusters[i]),
                         _characterAt.size() - 1);  // never beyond the text, whatever the font says
            const int index = _characterAt[byte];
            TextPlace& character = _block.Characters[static_cast<std::size_t>(index)];
            const TextSpan& span = SpanAt(byte);
            const bool isSprite = span.Sprite >= 0;
            const bool isEmpty = glyph.glyph == PANGO_GLYPH_EMPTY || (glyph.glyph & PANGO_GLYPH_UNKNOWN_FLAG);
            TextPlace place = common;
            place.Code = character.Code;
            place.Left = Length(x);
            place.Width = Length(glyph.geometry.width);
            place.IsVisible = isSprite || (!isEmpty && !g_unichar_isspace(place.Code));
            character = place;
            if (place.IsVisible)
                _block.Letters.push_back(
                    {.Character = index,
                     .Line = place.Line,
                     .Face = isSprite ? nullptr : FaceOf(run.item->analysis.font),
                     .Index = glyph.glyph,
                     .Sprite = span.Sprite,
                     .Origin = {Length(x + glyph.geometry.x_offset), place.Baseline + Length(glyph.geometry.y_offset)},
                     .Size = MeasuredSize * span.Size * _scale,
                     .Color = span.Color});
            x += glyph.geometry.width;
        }
        const bool hasJoined = run.glyphs->num_glyphs < run.item->num_chars;
        if (hasJoined) PlaceJoined(*run.item);
    }

    // The font may draw several characters as one letter: "->" becomes an arrow. Then only the first character has a
    // place, and this puts the rest at its end, without a width.
    void PlaceJoined(const PangoItem& item) {
        const int first = _characterAt[static_cast<std::size_t>(item.offset)];
        for (int index = first + 1; index < first + item.num_chars; ++index) {
            TextPlace& character = _block.Characters[static_cast<std::size_t>(index)];
            const bool hasPlace = character.Ascent != 0 || character.Descent != 0;
            if (hasPlace) continue;
            const char32_t code = character.Code;
            character = _block.Characters[static_cast<std::size_t>(index - 1)];
            character.Code = code;
            character.Left += character.Width;
            character.Width = 0;
            character.IsVisible = false;
        }
    }

    const RichText& _text;
    float _scale;  // from MeasuredSize to the text's size
    TextBlock& _block;
    std::pmr::vector<int> _characterAt{RecycledMemory()};  // to which character each byte of the text belongs
    std::size_t _span = 0;                                 // the last one that SpanAt has found
};

}  // namespace

std::string_view RepairText(std::string_view text, std::string& repaired) {
    if (g_utf8_validate(text.data(), static_cast<gssize>(text.size()), nullptr)) return text;
    char* valid = g_utf8_make_valid(text.data(), static_cast<gssize>(text.size()));
    repaired = valid;
    g_free(valid);
    return repaired;
}

static void ShapeAnyText(const RichText& text, const TextStyle& style, TextBlock& block) {
    PangoLayout* layout = SharedLayout();
    PangoAttrList* attributes = AttributesOf(text);
    pango_layout_set_attributes(layout, attributes);
    pango_attr_list_unref(attributes);

    constexpr int noLimit = -1;
    const auto unitsOf = [&](float length) { return Units(length * MeasuredSize / style.Size); };
    const bool isWidthLimited = style.Width >= 0 && (style.Wraps || style.Ellipsis);
    const bool isHeightLimited = style.Wraps && style.Ellipsis;
    pango_layout_set_wrap(layout, style.KeepsWords ? PANGO_WRAP_WORD : PANGO_WRAP_WORD_CHAR);
    pango_layout_set_width(layout, isWidthLimited ? unitsOf(style.Width) : noLimit);
    pango_layout_set_ellipsize(layout, style.Ellipsis ? PANGO_ELLIPSIZE_END : PANGO_ELLIPSIZE_NONE);
    // The library would read a height below 1 as a number of lines.
    pango_layout_set_height(layout, isHeightLimited ? std::max(1, unitsOf(style.Height)) : noLimit);
    // The font's usual line spacing is 1 in a TextStyle, but 0 for the library.
    pango_layout_set_line_spacing(layout, style.LineSpacing == 1 ? 0 : style.LineSpacing);
    pango_layout_set_text(layout, text.Plain.data(), static_cast<int>(text.Plain.size()));
    Collector(text, style, block).Collect(layout);
}

// A text of only these figures is put together from layouts of single figures. That is quick enough for clocks and
// counters, which change in each frame.
static constexpr std::string_view Figures = "0123456789:.,+-/ ";

static bool HasOnlyFigures(const RichText& text) {
    if (text.Spans.size() != 1) return false;
    const TextSpan& span = text.Spans.front();
    return span.Size == 1 && !span.Title && span.Sprite < 0 &&
           text.Plain.find_first_not_of(Figures) == std::string::npos;
}

// The layout of a single figure, in the font size MeasuredSize.
static const TextBlock& Figure(char figure, bool bold) {
    static std::array<std::array<TextBlock, Figures.size()>, 2> known;
    TextBlock& block = known[bold][Figures.find(figure)];
    if (block.Characters.empty()) {
        const RichText text{.Plain = std::string(1, figure), .Spans = {{.End = 1, .Bold = bold}}};
        ShapeAnyText(text, {.Size = MeasuredSize, .Wraps = false}, block);
    }
    return block;
}

// Puts all figures into one line.
static void ShapeFigures(const RichText& text, float fontSize, TextBlock& block) {
    const TextSpan& span = text.Spans.front();
    const float scale = fontSize / MeasuredSize;
    for (const char letter : text.Plain) {
        const TextBlock& figure = Figure(letter, span.Bold);
        const float left = block.Size.X;  // where the line ends so far
        for (TextLetter drawn : figure.Letters) {
            drawn.Character = static_cast<int>(block.Characters.size());
            drawn.Origin = {left + drawn.Origin.X * scale, drawn.Origin.Y * scale};
            drawn.Size *= scale;
            drawn.Color = span.Color;
            block.Letters.push_back(drawn);
        }
        TextPlace place = figure.Characters.front();
        place.Left = left;
        place.Width *= scale;
        place.Baseline *= scale;
        place.Ascent *= scale;
        place.Descent *= scale;
        block.Characters.push_back(place);
        block.Size = {left + place.Width, figure.Size.Y * scale};
    }
    block.LineWidths.push_back(block.Size.X);
}

static void Clear(TextBlock& block) {
    block.Letters.clear();
    block.Characters.clear();
    block.LineWidths.clear();
    block.Size = {};
}

void ShapeText(const RichText& text, const TextStyle& style, TextBlock& block) {
    Clear(block);
    if (text.Plain.empty() || style.Size <= 0) return;
    if (HasOnlyFigures(text)) {
        ShapeFigures(text, style.Size, block);
        const bool hasLimit = style.Width >= 0 && (style.Wraps || style.Ellipsis);
        if (!hasLimit || block.Size.X <= style.Width) return;
        Clear(block);  // the line is too long: the library must break it
    }
    ShapeAnyText(text, style, block);
}

}  // namespace engine
