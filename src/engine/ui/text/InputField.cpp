#include "engine/ui/text/InputField.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Time.h"
#include "engine/base/text/Utf8.h"
#include "engine/graphics/Window.h"
#include "engine/scene/Template.h"
#include "engine/ui/Image.h"
#include "engine/ui/Rect.h"

namespace engine {

static RegisterComponent<InputField> registered("InputField");

std::span<const std::string_view> NamesOf(InputKind) {
    static constexpr std::string_view names[] = {"Any", "Digits", "Password"};
    return names;
}

static Ref<InputField> focused;

InputField* InputField::Focused() { return focused; }

// Whether a character may be typed. Its first byte is enough to tell.
static bool Allows(InputKind kind, char firstByte) {
    const unsigned char byte = static_cast<unsigned char>(firstByte);
    const bool isControlCharacter = byte < 32 || byte == 127;
    return kind == InputKind::Digits ? std::isdigit(byte) : !isControlCharacter;
}

std::size_t InputField::Next(std::size_t at) const {
    if (at < Value.size()) ++at;
    while (at < Value.size() && ContinuesCharacter(Value[at])) ++at;
    return at;
}

std::size_t InputField::Previous(std::size_t at) const {
    if (at > 0) --at;
    while (at > 0 && ContinuesCharacter(Value[at])) --at;
    return at;
}

void InputField::OnStart() { ShowValue(); }

void InputField::Set(std::string value, bool tell) {
    const bool changed = value != Value;
    Value = std::move(value);
    _caret = Value.size();
    ShowValue();
    if (changed && tell) Changed(Value);
}

void InputField::Focus() {
    if (IsFocused() || !IsActive() || !IsInteractable()) return;
    if (focused) focused->Unfocus();
    focused = this;
    _caret = Value.size();
    Window::SetTextInput(true);
    ShowValue();
}

void InputField::Unfocus() { Leave(WithoutSubmit); }

void InputField::Leave(bool submits) {
    if (!IsFocused()) return;
    focused = nullptr;
    Window::SetTextInput(false);
    ShowValue();
    const Ref<InputField> self = this;  // null when a listener of Submitted has destroyed the field
    if (submits) Submitted(Value);
    if (self) EndEdit(Value);
}

void InputField::OnPointerClick(const PointerEvent&) { Focus(); }

void InputField::OnDisabled() {
    Selectable::OnDisabled();
    Leave(WithoutSubmit);
}

void InputField::Type(std::string_view text) {
    const std::size_t most = CharacterLimit > 0 ? static_cast<std::size_t>(CharacterLimit) : std::string::npos;
    std::string taken;  // the characters of `text` that the field accepts
    for (std::size_t at = 0; at < text.size();) {
        const bool isFull = CountCharacters(Value) + CountCharacters(taken) >= most;
        if (isFull) break;
        std::size_t end = at + 1;
        while (end < text.size() && ContinuesCharacter(text[end])) ++end;
        const std::string_view character = text.substr(at, end - at);
        // A broken text may begin in the middle of a character.
        const bool hasFirstByte = !ContinuesCharacter(character.front());
        if (hasFirstByte && Allows(Kind, character.front())) taken += character;
        at = end;
    }
    if (taken.empty()) return;
    _caret = std::min(_caret, Value.size());  // `Value` is public, and may have become shorter
    Value.insert(_caret, taken);
    _caret += taken.size();
    ShowValue();
    Changed(Value);
}

void InputField::Press(Key key) {
    _caret = std::min(_caret, Value.size());  // `Value` is public, and may have become shorter
    const std::size_t sizeBefore = Value.size();
    switch (key) {
        case Key::Return:
            return Leave(WithSubmit);
        case Key::Escape:
            return Leave(WithoutSubmit);
        case Key::Left:
            _caret = Previous(_caret);
            break;
        case Key::Right:
            _caret = Next(_caret);
            break;
        case Key::Home:
            _caret = 0;
            break;
        case Key::End:
            _caret = Value.size();
            break;
        case Key::Backspace: {
            const std::size_t from = Previous(_caret);
            Value.erase(from, _caret - from);
            _caret = from;
            break;
        }
        case Key::Delete:
            Value.erase(_caret, Next(_caret) - _caret);
            break;
        default:
            return;
    }
    ShowValue();
    if (Value.size() != sizeBefore) Changed(Value);
}

void InputField::ShowValue() {
    _caretMoved = Time::UnscaledNow();  // the caret shows at once, and blinks from now on
    if (Placeholder) Placeholder->SetEnabled(Value.empty() && !IsFocused());
    if (!Label) return;
    Label->Plain = true;  // tags that the player writes are shown, not obeyed
    Label->Wrap = false;
    if (!IsFocused()) {  // otherwise ShowTextAtCaret sets these two
        Label->Overflow = TextOverflow::Ellipsis;
        Label->Align = TextAlign::Left;
    }
    Label->Value = ShownText();
}

std::string InputField::ShownText() const {
    if (Kind != InputKind::Password) return Value;
    std::string dots;
    for (std::size_t i = 0; i < CountCharacters(Value); ++i) dots += "\u2022";
    return dots;
}

void InputField::OnFrame() {
    Selectable::OnFrame();
    PlaceCaret();
}

float InputField::ShowTextAtCaret(const Rectangle& area) {
    const std::size_t caret = CountCharacters(std::string_view(Value).substr(0, _caret));
    // Shows the text at one side of the label, and returns where the caret then stands.
    const auto showAndFindCaret = [&](std::string text, TextAlign align) {
        Label->Value = std::move(text);
        Label->Align = align;
        const std::vector<TextCharacter>& characters = Label->Characters();
        if (caret < characters.size()) return characters[caret].Box.X;
        return characters.empty() ? area.X : characters.back().Box.X + characters.back().Box.Width;
    };
    const std::string text = ShownText();
    Label->Overflow = TextOverflow::Clip;
    const float caretFromLeft = showAndFindCaret(text, TextAlign::Left);
    const bool fits = Label->PreferredSize().X <= area.Width;
    if (fits) return caretFromLeft;
    // Only a part of the text can be seen. That is the end of the text, if the caret stands there.
    const float caretFromRight = showAndFindCaret(text, TextAlign::Right);
    const bool isInEnd = caretFromRight >= area.X;
    if (isInEnd) return caretFromRight;
    // Otherwise it is the beginning, if the caret stands there.
    const bool isInBeginning = caretFromLeft <= area.X + area.Width;
    if (isInBeginning) return showAndFindCaret(text, TextAlign::Left);
    // The caret stands in the middle. So the text is cut off a few characters behind the caret, and its new end is
    // shown.
    constexpr std::size_t Behind = 10;
    return showAndFindCaret(std::string(FirstCharacters(text, caret + Behind)), TextAlign::Right);
}

void InputField::PlaceCaret() {
    if (!Label || (!IsFocused() && !_caretMark)) return;
    if (!_caretMark) {
        Object& made = Object::Create("Caret", &Label->Owner());
        made.Add<Rect>();
        made.Add<Image>().TouchTarget = false;
        _caretMark = &made;
    }
    const double seconds = Time::UnscaledNow() - _caretMoved;
    auto* image = _caretMark->Get<Image>();
    image->Tint = Label->Tint;
    image->SetEnabled(IsFocused() && std::fmod(seconds, 1.0) < 0.55);  // it blinks once a second
    if (!IsFocused()) return;

    const Rectangle area = Label->GetRect().LocalRectangle();
    const float x = ShowTextAtCaret(area);
    // The boxes of characters are measured from the label's pivot, and so is the caret's place.
    auto& rect = *_caretMark->Get<Rect>();
    const Vector2 pivot = Label->GetRect().PivotPoint();
    rect.SetAnchors(pivot, pivot);
    rect.Size = {2, Label->FontSize * 1.2f};
    rect.Position = {std::clamp(x, area.X, area.X + area.Width), area.Center().Y};
}

}  // namespace engine
