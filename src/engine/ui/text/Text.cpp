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

// From this size in pixels on, letters stand on whole pixels: the eye no longer sees the difference.
static constexpr float LargeLetters = 48;

namespace {

// What the lines and letters depend on, beside the value.
struct TextForm {
    float FontSize = -1, MinFontSize = 0, LineSpacing = 0;
    bool Bold = false, Wrap = false, AutoSize = false, Plain = false;
    TextOverflow Overflow = TextOverflow::Show;
    bool operator==(const TextForm&) const = default;
};

// What only the drawing depends on.
struct TextLook {
    TextAlign Align = TextAlign::Left;
    TextVertical Vertical = TextVertical::Top;
    int VisibleCharacters = -1;
    float OutlineWidth = 0;
    Color OutlineTint, ShadowTint;
    Vector2 ShadowOffset;
    bool operator==(const TextLook&) const = default;
};

}  // namespace

struct Text::State {
    std::string Value;
    TextForm Form;
    TextLook Look;
    RichText Rich;
    Vector2 Size{-1, -1};
    TextBlock Block;
    bool IsLaidOut = false, IsPainted = false;

    Vector2 Preferred{-1, -1};
    bool IsUnlimited = false;                // the block holds the text as laid out without limits
    float AskedWidth = -1, HeightThere = 0;  // the last question to PreferredHeight, and its answer

    std::string Term, Written;  // the term that was followed last, and the value that it gave
    int Language = 0;           // Localization::Version at that time

    std::vector<TextCharacter> Characters;
    std::vector<TextQuad> Quads, Edited;  // of the characters: as laid out, and as an effect has changed them
    bool IsEdited = false;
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
    State& state = *_state;
    if (Term.empty()) return;
    const bool isNew = Term != state.Term || state.Language != Localization::Version();
    if (!isNew && Value == state.Written) return;
    std::string translated = Localization::Translate(Term);
    // A value that was set by hand counts instead of the term.
    const bool wasSetBeforeTerm = state.Term.empty() && !Value.empty() && Value != translated;
    const bool wasSetSince = Term == state.Term && Value != state.Written;
    if (wasSetBeforeTerm || wasSetSince) {
        Term.clear();
        return;
    }
    if (isNew && !Localization::Find(Term)) LogWarning("Text of " + Name() + ": there is no text \"" + Term + '"');
    state.Term = Term;
    state.Language = Localization::Version();
    state.Written = Value = std::move(translated);
}

void Text::Read() {
    FollowTerm();
    State& state = *_state;
    const TextForm form{FontSize, MinFontSize, LineSpacing, Bold, Wrap, AutoSize, Plain, Overflow};
    if (state.Value == Value && state.Form == form) return;
    state.Value = Value;
    state.Form = form;
    state.IsLaidOut = state.IsPainted = state.IsUnlimited = false;
    state.Preferred = {-1, -1};
    state.AskedWidth = -1;

    std::string repaired;
    const std::string_view valid = RepairText(Value, repaired);
    if (!Plain) return ReadTags(valid, FontSize, Bold, state.Rich);
    state.Rich.Plain = valid;
    state.Rich.Spans.assign(1, TextSpan{.End = valid.size(), .Bold = Bold});
    state.Rich.Align.clear();
    MarkTitles(FontSize, state.Rich);  // chooses the font of large bold words; ReadTags does this, too
}

// The block for texts that are only measured.
static TextBlock& Scratch() {
    static TextBlock block;
    return block;
}

void Text::Shape(float width, float height, float shrink, TextBlock& block) const {
    const TextStyle style{.Size = FontSize * shrink,
                          .LineSpacing = LineSpacing,
                          .Width = width,
                          .Height = height,
                          .Wraps = Wrap,
                          .Ellipsis = Overflow == TextOverflow::Ellipsis && width >= 0};
    ShapeText(_state->Rich, style, block);
}

Vector2 Text::PreferredSize() {
    Read();
    if (_state->Preferred.X < 0) {
        // Most texts fit where they are laid out afterwards: this block then serves there, too.
        _state->IsUnlimited = !_state->IsLaidOut;
        TextBlock& block = _state->IsUnlimited ? _state->Block : Scratch();
        Shape(-1, -1, 1, block);  // without limits, at full size
        _state->Preferred = block.Size;
        // Rounding must not make the last word fall into a new line.
        _state->Preferred.X = std::ceil(_state->Preferred.X + 0.1f);
    }
    return _state->Preferred;
}

float Text::PreferredHeight(float width) {
    Read();
    if (!Wrap || width >= PreferredSize().X) return PreferredSize().Y;
    if (_state->AskedWidth != width) {
        ShapeText(_state->Rich, {.Size = FontSize, .LineSpacing = LineSpacing, .Width = width}, Scratch());
        _state->HeightThere = Scratch().Size.Y;
        _state->AskedWidth = width;
    }
    return _state->HeightThere;
}

std::size_t Text::ContentKey() {
    Read();
    std::size_t key = std::hash<std::string>{}(Value);
    for (const float part : {FontSize, LineSpacing, Bold ? 1.0f : 0.0f, Wrap ? 1.0f : 0.0f})
        key = key * 31 + std::bit_cast<std::uint32_t>(part);
    return key | 1;  // never 0, by which a graphic says that it asks for no size
}

bool Text::TakeChanged() {
    Read();
    const TextLook look{Align, Vertical, VisibleCharacters, OutlineWidth, OutlineTint, ShadowTint, ShadowOffset};
    const bool isSame = look == _state->Look && _state->IsPainted;
    _state->Look = look;
    return !isSame;
}

// Makes centred lines about equally long, so that no word stands alone in the last one: the text becomes as narrow as
// it can without another line.
static void BalanceLines(const Text& text, const RichText& rich, float shrink, TextBlock& block) {
    constexpr std::size_t MostLines = 4;
    const std::size_t lines = block.LineWidths.size();
    const bool isCentered = text.Align == TextAlign::Center && rich.Align.empty();
    const bool mayBreakElsewhere = text.Wrap && text.Overflow == TextOverflow::Show;
    if (!isCentered || !mayBreakElsewhere || lines < 2 || lines > MostLines) return;
    TextStyle style{text.FontSize * shrink, text.LineSpacing};
    style.KeepsWords = true;
    float narrow = block.Size.X * 0.5f, wide = block.Size.X;
    for (int step = 0; step < 5; ++step) {
        style.Width = (narrow + wide) / 2;
        ShapeText(rich, style, Scratch());
        const bool fits = Scratch().LineWidths.size() == lines && Scratch().Size.X <= style.Width;
        (fits ? wide : narrow) = style.Width;
    }
    if (wide == block.Size.X) return;
    style.Width = wide;
    ShapeText(rich, style, block);
}

void Text::LayOut(Vector2 size) {
    Read();
    State& state = *_state;
    if (state.IsLaidOut && state.Size == size) return;
    state.Size = size;
    state.IsLaidOut = true;
    state.IsEdited = false;
    state.Edited.clear();
    state.Characters.clear();

    // The block that PreferredSize has laid out without limits will do if it fits.
    const bool hasRoom = state.Preferred.X <= size.X && state.Preferred.Y <= size.Y;
    const bool serves = std::exchange(state.IsUnlimited, false) && hasRoom;
    if (!serves) Shape(size.X, size.Y, 1, state.Block);
    const auto fits = [&] { return state.Block.Size.X <= size.X + 0.5f && state.Block.Size.Y <= size.Y + 0.5f; };
    // A line that an ellipsis cut off fits, too, but it has to shrink first.
    const bool isWhole = Wrap || Overflow != TextOverflow::Ellipsis || PreferredSize().X <= size.X;
    if (!AutoSize || (isWhole && fits())) return BalanceLines(*this, state.Rich, 1, state.Block);
    const float least = std::min(1.0f, MinFontSize / std::max(1.0f, FontSize));
    if (!Wrap) {
        const Vector2 whole = PreferredSize();
        const float shrink = std::clamp(std::min(size.X / whole.X, size.Y / whole.Y), least, 1.0f);
        Shape(size.X, size.Y, shrink, state.Block);
        return;
    }
    float low = least, high = 1;
    for (int step = 0; step < 6; ++step) {
        const float shrink = (low + high) / 2;
        Shape(size.X, size.Y, shrink, state.Block);
        (fits() ? low : high) = shrink;
    }
    Shape(size.X, size.Y, low, state.Block);
    BalanceLines(*this, state.Rich, low, state.Block);
}

Vector2 Text::CornerOfLine(int line) const {
    const State& state = *_state;
    const Vector2 pivot = GetRect().PivotPoint();
    TextAlign align = Align;
    if (state.Rich.Align == "left") align = TextAlign::Left;
    if (state.Rich.Align == "center") align = TextAlign::Center;
    if (state.Rich.Align == "right") align = TextAlign::Right;
    const float width = line < static_cast<int>(state.Block.LineWidths.size())
                            ? state.Block.LineWidths[static_cast<std::size_t>(line)]
                            : 0;
    // Left, Center and Right count 0, 1 and 2: none, half or all of the free room lies before the line.
    const float x = (state.Size.X - width) * static_cast<float>(align) / 2;
    const float y = (state.Size.Y - state.Block.Size.Y) * static_cast<float>(Vertical) / 2;
    return {x - pivot.X * state.Size.X, (1 - pivot.Y) * state.Size.Y - y};
}

const std::vector<TextCharacter>& Text::Characters() {
    LayOut(GetRect().ActualSize());
    State& state = *_state;
    if (!state.Characters.empty()) return state.Characters;
    for (const TextPlace& place : state.Block.Characters) {
        const Vector2 corner = CornerOfLine(place.Line);
        const float baseline = corner.Y - place.Baseline;
        state.Characters.push_back(
            {place.Code,
             place.IsVisible,
             {corner.X + place.Left, baseline - place.Descent, place.Width, place.Ascent + place.Descent},
             baseline,
             baseline + place.Ascent,
             baseline - place.Descent,
             place.Line});
    }
    return state.Characters;
}

std::vector<TextQuad>& Text::EditQuads() {
    const std::vector<TextCharacter>& characters = Characters();
    State& state = *_state;
    if (state.Edited.size() != characters.size()) {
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

// `at` is the letter's origin on the baseline. Null for a sprite that doesn't exist.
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
    const float pixelSize = letter.Size * painter.Scale;
    const float stepsPerPixel = pixelSize < LargeLetters ? 4 : 1;
    const float x = std::floor(at.X * painter.Scale * stepsPerPixel + 0.5f) / stepsPerPixel;
    const float left = std::floor(x), bottom = std::floor(at.Y * painter.Scale + 0.5f);
    const Glyph& glyph =
        FindGlyph(letter.Face, letter.Index, pixelSize, static_cast<int>((x - left) * 4), outline * painter.Scale);
    if (glyph.Area.Width == 0) return nullptr;
    const Vector2 uv{static_cast<float>(glyph.Area.X), static_cast<float>(glyph.Area.Y)};
    const Vector2 size{static_cast<float>(glyph.Area.Width), static_cast<float>(glyph.Area.Height)};
    const Vector2 from{left + glyph.Left, bottom + glyph.Bottom};
    return &painter.Add(from / painter.Scale, (from + size) / painter.Scale, uv, uv + size);
}

void Text::PaintLetters(Painter& painter, Vector2 offset, float outline, const Color* tint) {
    const State& state = *_state;
    for (const TextLetter& letter : state.Block.Letters) {
        if (VisibleCharacters >= 0 && letter.Character >= VisibleCharacters) continue;
        const Vector2 corner = CornerOfLine(letter.Line) + offset;
        const Vector2 at{corner.X + letter.Origin.X, corner.Y - letter.Origin.Y};
        const bool isSprite = letter.Sprite >= 0;
        if (isSprite && tint) continue;  // sprites have neither shadow nor outline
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
        if (!state.IsEdited) continue;
        const std::size_t index = static_cast<std::size_t>(letter.Character);
        for (std::size_t i = 0; i < 4; ++i)
            quad->Corners[i] += state.Edited[index].Corners[i] - state.Quads[index].Corners[i];
        quad->Top = quad->Top * state.Edited[index].Tint;
        quad->Bottom = quad->Bottom * state.Edited[index].Tint;
    }
}

void Text::Paint(Painter& painter, Vector2 size) {
    LayOut(size);
    _state->IsPainted = true;
    painter.SnapTogether = true;  // or else the gaps between letters would differ
    if (!(ShadowOffset == Vector2{})) PaintLetters(painter, ShadowOffset, OutlineWidth, &ShadowTint);
    if (OutlineWidth > 0) PaintLetters(painter, {}, OutlineWidth, &OutlineTint);
    PaintLetters(painter, {}, 0, nullptr);
}

}  // namespace engine
