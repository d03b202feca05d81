#pragma once

#include "core/UseEngine.h"
#include "engine/input/Input.h"
#include "engine/ui/Image.h"

namespace vexa {

enum class ButtonStyle { Circle, Rectangle };
inline constexpr std::string_view ButtonStyleNames[] = {"Circle", "Rectangle"};
constexpr std::span<const std::string_view> NamesOf(ButtonStyle) { return ButtonStyleNames; }

// A Touch button is pressed as long as any finger lies on it. TouchBegin isn't used: fingers can't press such a button.
enum class ButtonPress { Touch, TouchBegin };
inline constexpr std::string_view ButtonPressNames[] = {"Touch", "TouchBegin"};
constexpr std::span<const std::string_view> NamesOf(ButtonPress) { return ButtonPressNames; }

struct ButtonData {
    ButtonStyle Style = ButtonStyle::Rectangle;  // not used: every button is pressed anywhere in its rectangle
    float SizeX = 200, SizeY = 200;              // canvas units, around the button's pivot
    ButtonPress Press = ButtonPress::Touch;

    static void Describe(auto& type) {
        type.Field("Style", &ButtonData::Style);
        type.Field("SizeX", &ButtonData::SizeX);
        type.Field("SizeY", &ButtonData::SizeY);
        type.Field("Press", &ButtonData::Press);
    }
};

// A driving button. Every finger that lies on it presses it, also one that slid there.
class Drv_UIController : public Component {
public:
    Color PressedColor{1, 1, 1, 0.55f}, NormalColor{1, 1, 1, 0.28f}, DisabledColor{1, 1, 1, 0.1f};
    Ref<Image> TargetImage;
    vexa::ButtonData ButtonData;

    bool Pressing() const { return _pressing; }
    void SetPressing(bool pressing);
    void SetInteractable(bool interactable);
    bool IsTouched(std::span<const Touch> touches) const;

    void OnStart() override;
    void OnDisabled() override { SetPressing(false); }

    static void Describe(auto& type) {
        using B = Drv_UIController;
        type.Field("PressedColor", &B::PressedColor);
        type.Field("NormalColor", &B::NormalColor);
        type.Field("DisabledColor", &B::DisabledColor);
        type.Field("TargetImage", &B::TargetImage);
        type.Field("ButtonData", &B::ButtonData);
    }

private:
    bool _interactable = true;
    bool _pressing = false;
};

}  // namespace vexa
