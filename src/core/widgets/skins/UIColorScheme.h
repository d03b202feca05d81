#pragma once

#include <array>
#include <span>
#include <string_view>

namespace vexa {

// Below each enum stand the names of its values in JSON, in the same order.
enum class UIColorScheme { Dark, Light, Blue, Red, Green, Orange, Purple, White, Yellow };
inline constexpr std::array<std::string_view, 9> UIColorSchemeNames{"Dark",   "Light",  "Blue",  "Red",   "Green",
                                                                    "Orange", "Purple", "White", "Yellow"};
constexpr std::span<const std::string_view> NamesOf(UIColorScheme) { return UIColorSchemeNames; }

enum class ButtonColorScheme { Default, Confirm, Decline, Warning, Disabled };
inline constexpr std::array<std::string_view, 5> ButtonColorSchemeNames{"Default", "Confirm", "Decline", "Warning",
                                                                        "Disabled"};
constexpr std::span<const std::string_view> NamesOf(ButtonColorScheme) { return ButtonColorSchemeNames; }

// A control that takes its look from a skin.
class ISkinnable {
public:
    virtual ~ISkinnable() = default;
    virtual void OnSkinUpdate() = 0;  // puts the look on anew
};

}  // namespace vexa
