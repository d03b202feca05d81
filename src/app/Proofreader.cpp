#include "app/Proofreader.h"

#include <fmt/format.h>

#include <algorithm>
#include <cwctype>
#include <functional>
#include <string_view>

#include "app/ObjectPath.h"
#include "engine/graphics/Window.h"
#include "engine/ui/Image.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/SeenElement.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/text/InputField.h"

namespace vexa {

namespace {

// Frames to wait after the window has got another size. Pages are laid out first, and the lists on them some frames
// later.
constexpr int FramesToSettle = 12;
constexpr float LeastFontSize = 13;  // in units of the canvas
constexpr float LeastGap = 8;        // between two texts of a line, in units
constexpr float Slack = 1.5f;        // units by which rounding may move an edge
constexpr float LeastShownAlpha = 0.15f;

// A text on the screen; lengths in pixels.
struct Writing {
    Text* Shown;
    std::size_t Order;  // its index in the list that ListSeen returns; what comes later lies above it
    std::vector<Rectangle> Lines;
    Rectangle All;   // around all lines
    float Unit;      // pixels of one unit of the canvas
    Rectangle Clip;  // outside of it nothing of the text is drawn
};

float Right(const Rectangle& box) { return box.X + box.Width; }
float Top(const Rectangle& box) { return box.Y + box.Height; }

// The smallest box that holds both.
Rectangle Around(const Rectangle& a, const Rectangle& b) {
    const float left = std::min(a.X, b.X), bottom = std::min(a.Y, b.Y);
    return {left, bottom, std::max(Right(a), Right(b)) - left, std::max(Top(a), Top(b)) - bottom};
}

// The part that belongs to both.
Rectangle Common(const Rectangle& a, const Rectangle& b) {
    const float left = std::max(a.X, b.X), bottom = std::max(a.Y, b.Y);
    return {left, bottom, std::min(Right(a), Right(b)) - left, std::min(Top(a), Top(b)) - bottom};
}

Rectangle Grown(const Rectangle& box, float x, float y) {
    return {box.X - x, box.Y - y, box.Width + 2 * x, box.Height + 2 * y};
}

bool Touch(const Rectangle& a, const Rectangle& b) {
    return a.X < Right(b) && b.X < Right(a) && a.Y < Top(b) && b.Y < Top(a);
}

bool Holds(const Rectangle& outer, const Rectangle& inner) {
    return inner.X >= outer.X && inner.Y >= outer.Y && Right(inner) <= Right(outer) && Top(inner) <= Top(outer);
}

// The part of its box that a letter fills. Few letters reach below the line, and none fills the box to its top.
Rectangle InkOf(const TextCharacter& letter) {
    const bool isDeep = std::u32string_view(U"gjpqyQ,;()").find(letter.Code) != std::u32string_view::npos;
    const float above = (letter.Ascender - letter.Baseline) * 0.76f;
    const float below = isDeep ? (letter.Baseline - letter.Descender) * 0.8f : 0;
    const float top = letter.Baseline + above, bottom = letter.Baseline - below;
    return {letter.Box.X, bottom, letter.Box.Width, top - bottom};
}

// The font size in which the letter is shown, in units of the canvas.
float FontSizeOf(const TextCharacter& letter) {
    constexpr float BoxPerSize = 1.21f;  // a letter's box is 1.21 times as high as its font size
    const float boxHeight = letter.Ascender - letter.Descender;
    return boxHeight / BoxPerSize;
}

// The list in which an object scrolls; null for one that always stands in its place.
const ScrollView* ScrolledBy(const Object& object) {
    const auto* view = object.GetInParents<ScrollView>();
    return view && view->Enabled() ? view : nullptr;
}

// The parts of the lines that a list shows now. Lines are cut only in the direction in which the list scrolls. A line
// that sticks out at another side is a fault.
std::vector<Rectangle> ShownLines(const std::vector<Rectangle>& lines, const ScrollView& list, const Rectangle& clip) {
    std::vector<Rectangle> shown;
    for (Rectangle line : lines) {
        if (!Touch(line, clip)) continue;
        const float right = std::min(Right(line), Right(clip)), top = std::min(Top(line), Top(clip));
        if (list.Horizontal) {
            line.X = std::max(line.X, clip.X);
            line.Width = right - line.X;
        }
        if (list.Vertical) {
            line.Y = std::max(line.Y, clip.Y);
            line.Height = top - line.Y;
        }
        shown.push_back(line);
    }
    return shown;
}

Writing WritingOf(Text& text, std::size_t order, const Rectangle& clip) {
    const Rect& rect = text.GetRect();
    const float unit = Distance(rect.ToScreen({0, 0}), rect.ToScreen({1, 0}));
    Writing writing{.Shown = &text, .Order = order, .Unit = unit, .Clip = clip};
    int lastLine = -1;
    for (const TextCharacter& letter : text.Characters()) {
        if (!letter.IsVisible) continue;
        const Rectangle ink = InkOf(letter);
        const Vector2 low = rect.ToScreen({ink.X, ink.Y}), high = rect.ToScreen({Right(ink), Top(ink)});
        const Rectangle box{low.X, low.Y, high.X - low.X, high.Y - low.Y};
        const bool beginsLine = letter.Line != lastLine;
        lastLine = letter.Line;
        if (beginsLine)
            writing.Lines.push_back(box);
        else
            writing.Lines.back() = Around(writing.Lines.back(), box);
    }
    if (const ScrollView* list = ScrolledBy(text.Owner())) writing.Lines = ShownLines(writing.Lines, *list, clip);
    for (const Rectangle& box : writing.Lines) writing.All = writing.All.Width > 0 ? Around(writing.All, box) : box;
    return writing;
}

bool IsLetter(char32_t code) { return std::iswalpha(static_cast<std::wint_t>(code)) != 0; }

// True for blanks, also those at which no line may break, and for the soft hyphen.
bool LeavesNoInk(char32_t code) { return code <= U' ' || code == U'\u00a0' || code == U'\u00ad' || code == U'\u202f'; }

// The fault of a text by itself; empty when it has none.
std::string FaultWithin(const Writing& writing) {
    Text& text = *writing.Shown;
    const auto& letters = text.Characters();
    float smallest = 1e9f;
    for (std::size_t i = 0; i < letters.size(); ++i) {
        const TextCharacter& letter = letters[i];
        if (!letter.IsVisible && !LeavesNoInk(letter.Code)) return "is cut";
        if (letter.IsVisible) smallest = std::min(smallest, FontSizeOf(letter));
        if (i > 0 && letter.Line != letters[i - 1].Line && IsLetter(letter.Code) && IsLetter(letters[i - 1].Code))
            return "is broken inside a word";
    }
    if (smallest < LeastFontSize) return "is too small";
    const Vector2 room = text.GetRect().ActualSize() * writing.Unit;
    if (text.Overflow == TextOverflow::Clip && writing.All.Width > room.X + Slack * writing.Unit) return "is cut";
    return {};
}

// What the text stands on: the nearest image among its parents that isn't a mere picture.
const Image* GroundOf(const Text& text) {
    for (const Object* at = text.Owner().Parent(); at; at = at->Parent()) {
        const auto* image = at->Get<Image>();
        const bool isPicture = image && image->Kind == ImageKind::Simple;
        if (image && !isPicture && image->Enabled() && image->Tint.A > LeastShownAlpha) return image;
    }
    return nullptr;
}

// True when an image covers the place and lies between two elements: above the element with the index `lower`, and
// below the one with the index `upper`. For example, the ground of a popup lies between a text of the page and a text
// of the popup.
bool IsCoveredBetween(const std::vector<SeenElement>& seen, std::size_t lower, std::size_t upper,
                      const Rectangle& place) {
    for (std::size_t i = lower + 1; i < upper; ++i)
        if (seen[i].Alpha > LeastShownAlpha && dynamic_cast<const Image*>(seen[i].Shown) &&
            Holds(seen[i].Shown->GetRect().ScreenRectangle(), place))
            return true;
    return false;
}

// The texts that nothing covers.
std::vector<Writing> FindWritings(const std::vector<SeenElement>& seen) {
    std::vector<Writing> writings;
    for (std::size_t i = 0; i < seen.size(); ++i) {
        auto* text = dynamic_cast<Text*>(seen[i].Shown);
        if (!text || seen[i].Alpha < LeastShownAlpha) continue;
        Writing writing = WritingOf(*text, i, seen[i].Clip);
        if (writing.Lines.empty() || !Touch(writing.All, writing.Clip)) continue;
        const bool isCovered = IsCoveredBetween(seen, i, seen.size(), writing.All);
        if (!isCovered) writings.push_back(std::move(writing));
    }
    return writings;
}

using Noting = std::function<void(const Text&, const std::string& fault)>;

// Notes a text that runs out of the window, its list or its ground.
void CheckPlace(const Writing& writing, const Noting& note) {
    const Text& text = *writing.Shown;
    const float slack = Slack * writing.Unit;
    if (!Holds(Grown(writing.Clip, slack, slack), writing.All)) note(text, "runs out of sight");
    const Image* ground = GroundOf(text);
    if (!ground) return;
    const Rectangle box = ground->GetRect().ScreenRectangle();
    if (Touch(box, writing.All) && !Holds(Grown(box, slack, slack), writing.All))
        note(text, "runs out of " + PathOf(ground->Owner()));
}

// Notes a text that touches another one. `a` is drawn before `b`.
void CheckPair(const std::vector<SeenElement>& seen, const Writing& a, const Writing& b, const Noting& note) {
    const float gap = LeastGap * a.Unit;
    if (!Touch(Grown(a.All, gap, 0), b.All)) return;
    for (const Rectangle& line : a.Lines)
        for (const Rectangle& other : b.Lines)
            if (Touch(Grown(line, gap, 0), other) && !IsCoveredBetween(seen, a.Order, b.Order, other))
                return note(*a.Shown, "touches " + PathOf(b.Shown->Owner()));
}

// Notes a text that stands across the edge of a control. Texts in a list may touch controls outside of the list: such
// texts scroll behind the controls.
void CheckEdge(const std::vector<SeenElement>& seen, std::size_t control, const Writing& writing, const Noting& note) {
    const Object& object = seen[control].Shown->Owner();
    if (const ScrollView* list = ScrolledBy(writing.Shown->Owner()); list && !StandsIn(object, list->Owner())) return;
    const Rectangle box = Common(seen[control].Shown->GetRect().ScreenRectangle(), seen[control].Clip);
    if (StandsIn(writing.Shown->Owner(), object) || Holds(box, writing.All)) return;
    for (const Rectangle& line : writing.Lines)
        if (Touch(line, box) && !IsCoveredBetween(seen, control, writing.Order, line))
            return note(*writing.Shown, "touches " + PathOf(object));
}

}  // namespace

Proofreader& Proofreader::Begin() {
    Object& object = Object::Create("Proofreader");
    object.Persist();
    return object.Add<Proofreader>();
}

void Proofreader::Note(const Text& text, const std::string& fault) {
    Fault& known = _faults[PathOf(text.Owner()) + ' ' + fault];
    if (known.Windows.empty()) known.Value = text.Value;
    if (std::ranges::find(known.Windows, Window::Size()) == known.Windows.end())
        known.Windows.push_back(Window::Size());
}

void Proofreader::ReadNow() {
    const std::vector<SeenElement> seen = ListSeen();
    const std::vector<Writing> writings = FindWritings(seen);
    const Noting note = [this](const Text& text, const std::string& fault) { Note(text, fault); };
    for (std::size_t i = 0; i < writings.size(); ++i) {
        if (const std::string fault = FaultWithin(writings[i]); !fault.empty()) note(*writings[i].Shown, fault);
        CheckPlace(writings[i], note);
        for (std::size_t j = i + 1; j < writings.size(); ++j) CheckPair(seen, writings[i], writings[j], note);
    }
    for (std::size_t i = 0; i < seen.size(); ++i)
        if (seen[i].Alpha >= LeastShownAlpha && seen[i].Shown->Owner().Get<Selectable>())
            for (const Writing& writing : writings) CheckEdge(seen, i, writing, note);
}

Routine Proofreader::ReadInAllSizes() {
    const Vector2 before = Window::Size();
    for (const Vector2 size : Sizes) {
        Window::Resize(static_cast<int>(size.X), static_cast<int>(size.Y));
        for (int frame = 0; frame < FramesToSettle; ++frame) co_await NextFrame();
        ReadNow();
    }
    Window::Resize(static_cast<int>(before.X), static_cast<int>(before.Y));
    for (int frame = 0; frame < FramesToSettle; ++frame) co_await NextFrame();
}

std::vector<std::string> Proofreader::Faults() const {
    std::vector<std::string> faults;
    for (const auto& [what, fault] : _faults) {
        std::string sizes;
        for (const Vector2 size : fault.Windows) sizes += fmt::format(" {}x{}", size.X, size.Y);
        const std::string firstLine = fault.Value.substr(0, fault.Value.find('\n'));
        faults.push_back(fmt::format("{}, at{}: \"{}\"", what, sizes, firstLine));
    }
    return faults;
}

}  // namespace vexa
