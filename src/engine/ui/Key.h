#pragma once

#include <cstdint>

namespace engine {

// Named after what stands on a US keyboard. The platform's back key reads as Escape.
enum class Key : std::uint8_t {
    // clang-format off
    None, A, B, C, D, E, F, G, H, I, J, K, L, M, N, O, P, Q, R, S, T, U, V, W, X, Y, Z,
    Num0, Num1, Num2, Num3, Num4, Num5, Num6, Num7, Num8, Num9,
    F1, F2, F3, F4, F5, F6, F7, F8, F9, F10, F11, F12,
    Escape, Return, Space, Backspace, Delete, Tab, Left, Right, Up, Down, Home, End, PageUp, PageDown,
    LeftShift, RightShift, LeftControl, RightControl, LeftAlt, RightAlt, Minus, Equals, Comma, Period, Slash,
    Semicolon, Quote, LeftBracket, RightBracket, Backslash, Backquote, Count
    // clang-format on
};

}  // namespace engine
