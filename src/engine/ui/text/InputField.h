#pragma once

#include <string>

#include "engine/scene/Signal.h"
#include "engine/ui/Key.h"
#include "engine/ui/Selectable.h"
#include "engine/ui/text/Text.h"

namespace engine {

enum class InputKind : std::uint8_t { Any, Digits, Password };
std::span<const std::string_view> NamesOf(InputKind);

// A line that the player can write in.
class InputField : public Selectable {
public:
    // UTF-8. Read it at any time; change it through Set.
    std::string Value;
    // In characters; 0 for no limit.
    int CharacterLimit = 0;
    InputKind Kind = InputKind::Any;
    Ref<Text> Label;        // shows what was written
    Ref<Text> Placeholder;  // shows in the empty field what to write
    Signal<const std::string&> Changed;
    // The player left the field or pressed Return.
    Signal<const std::string&> EndEdit;
    // The player pressed Return.
    Signal<const std::string&> Submitted;

    // When `tell` is false, `Changed` isn't signalled.
    void Set(std::string value, bool tell = true);
    void Focus();
    void Unfocus();
    bool IsFocused() const { return Focused() == this; }
    static InputField* Focused();

    void OnPointerClick(const PointerEvent&) override;
    void OnStart() override;
    void OnFrame() override;
    void OnDisabled() override;

    static void Describe(auto& type) {
        Selectable::Describe(type);
        type.Field("Value", &InputField::Value);
        type.Field("CharacterLimit", &InputField::CharacterLimit);
        type.Field("Kind", &InputField::Kind);
        type.Field("Label", &InputField::Label);
        type.Field("Placeholder", &InputField::Placeholder);
    }

private:
    friend class InputReader;
    void Type(std::string_view text);
    void Press(Key key);
    // Takes the keyboard from the field, and signals EndEdit. When `submits` is true, signals Submitted before that.
    void Leave(bool submits);
    static constexpr bool WithSubmit = true, WithoutSubmit = false;  // the values for `submits`
    void ShowValue();
    std::string ShownText() const;  // what stands in Label: the value, or a dot for each character of a password
    void PlaceCaret();
    // Shows the text in Label. If the text is too long for `area`, shows the part around the caret. Returns the caret's
    // X within `area`.
    float ShowTextAtCaret(const Rectangle& area);
    // Where the next and the previous character begin. `at` and the result are numbers of bytes in Value.
    std::size_t Next(std::size_t at) const;
    std::size_t Previous(std::size_t at) const;

    std::size_t _caret = 0;  // byte in Value
    double _caretMoved = 0;  // the time at which it moved last: it blinks from then on
    Ref<Object> _caretMark;
};

}  // namespace engine
