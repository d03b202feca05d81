#include "engine/ui/text/Text.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "engine/base/Localization.h"
#include "engine/base/Log.h"
#include "engine/base/text/OneLine.h"
#include "engine/scene/Template.h"
#include "engine/ui/Painter.h"
#include "engine/ui/Rect.h"
#include "engine/ui/text/GlyphCache.h"
#include "engine/ui/text/TextShaper.h"

namespace engine {

static RegisterComponent<Text> registered("Text");

std::span<const std::string_view> NamesOf(TextAlign) {
    static constexpr std::string_view names[] = {"Left", "Center", "Right"};
    return names;
}

std::span<const std::string_view> NamesOf(TextVertical) {
    static constexpr std::string_view names[] = {"Top", "Middle", "Bottom"};
    return names;
}

std::span<const std::string_view> NamesOf(TextOverflow) {
    static constexpr std::string_view names[] = {"Show", "Ellipsis", "Clip"};
    return names;
}

namespace {

// When one of these settings changes, the text is broken into lines anew.
struct TextForm {
    float FontSize = -1;  // no text has this size: so the first Read always finds a change
    float MinFontSize = 0, LineSpacing = 0;
    bool Bold = false, Wrap = false, AutoSize = false, Plain = false;
    TextOverflow Overflow = TextOverflow::Show;
    TextAlign Align = TextAlign::Left;  // centred lines get about the same length
    bool operator==(const TextForm&) const = default;
};

// When one of these changes, the text is painted anew, with the lines that it has.
struct TextLook {
    TextVertical Vertical = TextVertical::Top;
    int VisibleCharacters = -1;
    float OutlineWidth = 0;
    Color OutlineTint, ShadowTint;
    Vector2 ShadowOffset;
    bool operator==(const TextLook&) const = default;
};

}  // namespace

// A text becomes a picture in four steps: FollowTerm translates it, Read takes out its tags, LayOut breaks it into
// lines, and Paint draws the letters. Each step keeps its result here, and is done again only when something has
// changed.
struct Text::State {
    // FollowTerm
    std::string Term;     // the last one that was translated; empty before the first
    std::string Written;  // its translation, which was put into Value
    int Language = 0;     // the Localization::Version of this translation

    // Read
    std::string Value;  // as it was read last
    TextForm Form;
    RichText Rich;  // the value without its tags

    // PreferredSize and PreferredHeight
    Vector2 Preferred{-1, -1};  // negative until it is measured
    float AskedWidth = -1;      // the width of the last question to PreferredHeight; -1 before the first
    float HeightThere = 0;      // the height at AskedWidth

    // LayOut
    bool IsLaidOut = false;
    Vector2 Size{-1, -1};            // the room that the lines had
    TextBlock Block;                 // the lines
    bool HasPreferredLines = false;  // the lines were made by PreferredSize, with as much room as they want
    std::vector<TextCharacter> Characters;

    // An effect that moves or tints characters
    bool IsEdited = false;
    std::vector<TextQuad> Quads;   // as they were laid out
    std::vector<TextQuad> Edited;  // as the effect has changed them

    // Paint
    bool IsPainted = false;
    TextLook Look;
};

Text::Text() : _state(std::make_unique<State>()) {}
Text::~Text() = default;

std::string Text::Escape(std::string_view text) {
    std::string safe;
    for (const char letter : text) {
        if (letter == '<')
            safe += "&lt;";
        else if (letter == '&')
            safe += "&amp;";
        else
            safe += letter;
    }
    return safe;
}

std::string Text::EscapeLine(std::string_view text) { return Escape(OneLine(text)); }

void Text::OnCreated() { FollowTerm(); }

void Text::FollowTerm() {
    if (Term.empty()) return;
    State& state = *_state;
    const bool isFirstTerm = state.Term.empty();
    const bool isSameTerm = Term == state.Term;
    const bool isSameLanguage = state.Language == Localization::Version();
    if (isSameTerm && isSameLanguage && Value == state.Written) return;

    std::string translation = Localization::Translate(Term);
    const bool hadOwnValue = isFirstTerm && !Value.empty() && Value != translation;
    const bool wasOverwritten = isSameTerm && Value != state.Written;
    if (hadOwnValue || wasOverwritten) {
        Term.clear();  // what other code has written into Value stays
        return;
    }
    if (!Localization::Find(Term)) LogWarning("Text of " + Name() + ": there is no text \"" + Term + '"');
    state.Term = Term;
    state.Language = Localization::Version();
    state.Written = translation;
    Value = std::move(translation);
}

void Text::Read() {
    FollowTerm();
    State& state = *_state;
    const TextForm form{FontSize, MinFontSize, LineSpacing, Bold, Wrap, AutoSize, Plain, Overflow, Align};
    if (state.Value == Value && state.Form == form) return;
    state.Value = Value;
    state.Form = form;
    // All later steps must be done again.
    state.Preferred = {-1, -1};
    state.AskedWidth = -1;
    state.IsLaidOut = state.HasPreferredLines = state.IsPainted = false;

    std::string repaired;
    const std::string_view valid = RepairText(Value, repaired);
    if (!Plain) {
        ReadTags(valid, FontSize, Bold, state.Rich);
        return;
    }
    state.Rich.Plain = valid;
    state.Rich.Spans.assign(1, TextSpan{.End = valid.size(), .Bold = Bold});
    state.Rich.Align.clear();
    // Large bold words are titles, which have a font of their own. ReadTags finds them by itself.
    MarkTitles(FontSize, state.Rich);
}

// The block for lines that are only measured.
static TextBlock& Scratch() {
    static TextBlock block;
    return block;
}

void Text::BreakLines(Vector2 room, float shrink, TextBlock& lines) const {
    const bool isRoomLimited = room.X >= 0;
    const TextStyle style{.Size = FontSize * shrink,
                          .LineSpacing = LineSpacing,
                          .Width = room.X,
                          .Height = room.Y,
                          .Wraps = Wrap,
                          .Ellipsis = Overflow == TextOverflow::Ellipsis && isRoomLimited};
    ShapeText(_state->Rich, style, lines);
}

Vector2 Text::PreferredSize() {
    Read();
    State& state = *_state;
    if (state.Preferred.X >= 0) return state.Preferred;
    constexpr Vector2 Unlimited{-1, -1};
    // Most texts get the room that they ask for here. So LayOut can use these lines, unless it has made its own.
    state.HasPreferredLines = !state.IsLaidOut;
    TextBlock& lines = state.HasPreferredLines ? state.Block : Scratch();
    BreakLines(Unlimited, 1, lines);
    // A little wider than measured: rounding must not push the last word into a new line.
    state.Preferred = {std::ceil(lines.Size.X + 0.1f), lines.Size.Y};
    return state.Preferred;
}

float Text::PreferredHeight(float width) {
    Read();
    const Vector2 preferred = PreferredSize();
    if (!Wrap || width >= preferred.X) return preferred.Y;
    State& state = *_state;
    if (state.AskedWidth != width) {
        ShapeText(state.Rich, {.Size = FontSize, .LineSpacing = LineSpacing, .Width = width}, Scratch());
        state.HeightThere = Scratch().Size.Y;
        state.AskedWidth = width;
    }
    return state.HeightThere;
}

std::size_t Text::ContentKey() {
    Read();
    std::size_t key = std::hash<std::string>{}(Value);
    for (const float part : {FontSize, LineSpacing, Bold ? 1.0f : 0.0f, Wrap ? 1.0f : 0.0f})
        key = key * 31 + std::bit_cast<std::uint32_t>(part);
    return key | 1;  // never 0: that is the key of graphics that never ask for a size
}

// Makes centred lines about equally long, so that no word stands alone in the last one. For this it looks for the
// smallest width at which the text needs no further line.
static void BalanceLines(const Text& text, const RichText& rich, float shrink, TextBlock& block) {
    constexpr std::size_t MostLines = 4;
    const std::size_t lines = block.LineWidths.size();
    const bool isCentered = text.Align == TextAlign::Center && rich.Align.empty();
    const bool mayBreakElsewhere = text.Wrap && text.Overflow == TextOverflow::Show;
    if (!isCentered || !mayBreakElsewhere || lines < 2 || lines > MostLines) return;

    TextStyle style{text.FontSize * shrink, text.LineSpacing};
    style.KeepsWords = true;  // a word that is wider than the width isn't broken: it sticks out
    float tooNarrow = block.Size.X * 0.5f, wideEnough = block.Size.X;
    for (int step = 0; step < 5; ++step) {
        style.Width = (tooNarrow + wideEnough) / 2;
        ShapeText(rich, style, Scratch());
        const bool needsNoFurtherLine = Scratch().LineWidths.size() == lines;
        const bool hasRoomForEachWord = Scratch().Size.X <= style.Width;
        if (needsNoFurtherLine && hasRoomForEachWord)
            wideEnough = style.Width;
        else
            tooNarrow = style.Width;
    }
    if (wideEnough == block.Size.X) return;
    style.Width = wideEnough;
    ShapeText(rich, style, block);
}

void Text::LayOut(Vector2 size) {
    Read();
    State& state = *_state;
    if (state.IsLaidOut && state.Size == size) return;
    state.IsLaidOut = true;
    state.Size = size;
    state.Characters.clear();
    state.Edited.clear();
    state.IsEdited = false;

    // The lines that PreferredSize has made will do if there is room for them.
    const bool hasRoomForAll = state.Preferred.X <= size.X && state.Preferred.Y <= size.Y;
    const bool hasLines = state.HasPreferredLines && hasRoomForAll;
    state.HasPreferredLines = false;
    if (!hasLines) BreakLines(size, 1, state.Block);
    const float shrink = AutoSize ? ShrinkToFit() : 1;
    BalanceLines(*this, state.Rich, shrink, state.Block);
}

float Text::ShrinkToFit() {
    const Vector2 room = _state->Size;
    TextBlock& lines = _state->Block;
    const auto fits = [&] { return lines.Size.X <= room.X + 0.5f && lines.Size.Y <= room.Y + 0.5f; };
    // A text that ends in an ellipsis fits, too. But it shrinks before anything of it is left out.
    const bool isCutOff = Overflow == TextOverflow::Ellipsis &&
                          (Wrap ? PreferredHeight(room.X) > room.Y + 0.5f : PreferredSize().X > room.X);
    if (fits() && !isCutOff) return 1;

    const float least = std::min(1.0f, MinFontSize / std::max(1.0f, FontSize));
    if (!Wrap) {
        const Vector2 whole = PreferredSize();
        const float shrink = std::clamp(std::min(room.X / whole.X, room.Y / whole.Y), least, 1.0f);
        BreakLines(room, shrink, lines);
        return shrink;
    }
    // A smaller text also breaks elsewhere, so the largest size that fits can only be found by trying. All lines count,
    // also those that an ellipsis would leave out.
    TextStyle style{.LineSpacing = LineSpacing, .Width = room.X};
    float small = least, large = 1;
    for (int step = 0; step < 6; ++step) {
        const float middle = (small + large) / 2;
        style.Size = FontSize * middle;
        ShapeText(_state->Rich, style, lines);
        if (fits())
            small = middle;
        else
            large = middle;
    }
    BreakLines(room, small, lines);
    return small;
}

Vector2 Text::StartOfLine(int line) const {
    const State& state = *_state;
    TextAlign align = Align;
    if (state.Rich.Align == "left") align = TextAlign::Left;
    if (state.Rich.Align == "center") align = TextAlign::Center;
    if (state.Rich.Align == "right") align = TextAlign::Right;

    const std::vector<float>& widths = state.Block.LineWidths;
    const std::size_t index = static_cast<std::size_t>(line);
    const float width = index < widths.size() ? widths[index] : 0;
    // Left, Center and Right count 0, 1 and 2: none, half or all of the free room lies before the line. Top, Middle and
    // Bottom do the same for the room above the first line.
    const float before = (state.Size.X - width) * static_cast<float>(align) / 2;
    const float above = (state.Size.Y - state.Block.Size.Y) * static_cast<float>(Vertical) / 2;
    const Vector2 pivot = GetRect().PivotPoint();
    return {before - pivot.X * state.Size.X, (1 - pivot.Y) * state.Size.Y - above};
}

const std::vector<TextCharacter>& Text::Characters() {
    LayOut(GetRect().ActualSize());
    State& state = *_state;
    if (!state.Characters.empty()) return state.Characters;
    for (const TextPlace& place : state.Block.Characters) {
        const Vector2 start = StartOfLine(place.Line);
        const float baseline = start.Y - place.Baseline;
        const float ascender = baseline + place.Ascent, descender = baseline - place.Descent;
        const Rectangle box{start.X + place.Left, descender, place.Width, place.Ascent + place.Descent};
        state.Characters.push_back({place.Code, place.IsVisible, box, baseline, ascender, descender, place.Line});
    }
    return state.Characters;
}

std::vector<TextQuad>& Text::EditQuads() {
    const std::vector<TextCharacter>& characters = Characters();
    State& state = *_state;
    if (state.Edited.empty()) {
        state.Quads.clear();
        for (const TextCharacter& character : characters) {
            const Rectangle& box = character.Box;
            const float right = box.X + box.Width, top = box.Y + box.Height;
            state.Quads.push_back({{{{box.X, box.Y}, {box.X, top}, {right, top}, {right, box.Y}}}, {}});
        }
        state.Edited = state.Quads;
    }
    state.IsEdited = true;
    Redraw();
    return state.Edited;
}

void Text::ResetQuads() {
    if (!_state->IsEdited) return;
    _state->IsEdited = false;
    _state->Edited.clear();
    Redraw();
}

bool Text::TakeChanged() {
    Read();
    const TextLook look{Vertical, VisibleCharacters, OutlineWidth, OutlineTint, ShadowTint, ShadowOffset};
    const bool isSame = _state->IsPainted && _state->Look == look;
    _state->Look = look;
    return !isSame;
}

// Paints an inline sprite in place of a letter. `at` is where the letter would begin on the baseline. Null when there
// is no such sprite.
static PaintedQuad* AddInlineSprite(Painter& painter, const TextLetter& letter, Vector2 at) {
    constexpr float Side = 1.1f, Gap = 0.1f, Below = 0.19f;  // in parts of the letter's size
    Sprite* sprite = Sprite::Inline(letter.Sprite);
    if (!sprite) return nullptr;
    const Vector2 low = at + Vector2{Gap, -Below} * letter.Size;
    PaintedQuad& quad = painter.AddSprite(*sprite, low, low + Vector2{Side, Side} * letter.Size);
    quad.KeepsColor = true;
    return &quad;
}

// Null for a letter without a picture.
static PaintedQuad* AddLetter(Painter& painter, const TextLetter& letter, Vector2 at, float outline) {
    if (!letter.Face) return nullptr;
    // Small letters stand on quarters of a pixel, so that the gaps between them look even. Large ones stand on whole
    // pixels: there the eye sees no difference.
    constexpr float LargeInPixels = 48;
    const float pixelSize = letter.Size * painter.Scale;
    const float stepsPerPixel = pixelSize < LargeInPixels ? 4 : 1;
    const float x = std::floor(at.X * painter.Scale * stepsPerPixel + 0.5f) / stepsPerPixel;
    const float left = std::floor(x), bottom = std::floor(at.Y * painter.Scale + 0.5f);
    const int quarters = static_cast<int>((x - left) * 4);

    const Glyph& glyph = FindGlyph(letter.Face, letter.Index, pixelSize, quarters, outline * painter.Scale);
    if (glyph.Area.Width == 0) return nullptr;
    const Vector2 uv{static_cast<float>(glyph.Area.X), static_cast<float>(glyph.Area.Y)};
    const Vector2 size{static_cast<float>(glyph.Area.Width), static_cast<float>(glyph.Area.Height)};
    const Vector2 from{left + glyph.Left, bottom + glyph.Bottom};
    return &painter.Add(from / painter.Scale, (from + size) / painter.Scale, uv, uv + size);
}

void Text::ApplyEdit(PaintedQuad& quad, int character) const {
    const std::size_t index = static_cast<std::size_t>(character);
    const TextQuad &before = _state->Quads[index], &after = _state->Edited[index];
    for (std::size_t i = 0; i < 4; ++i) quad.Corners[i] += after.Corners[i] - before.Corners[i];
    quad.Top = quad.Top * after.Tint;
    quad.Bottom = quad.Bottom * after.Tint;
}

void Text::PaintLetters(Painter& painter, Vector2 offset, float outline, const Color* tint) {
    const State& state = *_state;
    const bool isShadowOrOutline = tint != nullptr;
    for (const TextLetter& letter : state.Block.Letters) {
        const bool isHidden = VisibleCharacters >= 0 && letter.Character >= VisibleCharacters;
        if (isHidden) continue;
        const bool isSprite = letter.Sprite >= 0;
        if (isSprite && isShadowOrOutline) continue;  // sprites have neither

        const Vector2 start = StartOfLine(letter.Line) + offset;
        const Vector2 at{start.X + letter.Origin.X, start.Y - letter.Origin.Y};
        PaintedQuad* quad = isSprite ? AddInlineSprite(painter, letter, at) : AddLetter(painter, letter, at, outline);
        if (!quad) continue;
        if (!isSprite && (tint || letter.Color)) {
            quad->Top = quad->Bottom = tint ? *tint : *letter.Color;
            quad->KeepsColor = true;
        }
        if (Overflow == TextOverflow::Clip) {
            const Vector2 low = -(GetRect().PivotPoint() * state.Size);
            Crop(*quad, low, low + state.Size);
        }
        if (state.IsEdited) ApplyEdit(*quad, letter.Character);
    }
}

void Text::Paint(Painter& painter, Vector2 size) {
    LayOut(size);
    _state->IsPainted = true;
    painter.SnapTogether = true;  // the letters move to whole pixels as one, so that the gaps between them stay
    const bool hasShadow = !(ShadowOffset == Vector2{});
    if (hasShadow) PaintLetters(painter, ShadowOffset, OutlineWidth, &ShadowTint);
    if (OutlineWidth > 0) PaintLetters(painter, {}, OutlineWidth, &OutlineTint);
    PaintLetters(painter, {}, 0, nullptr);
}

}  // namespace engine
