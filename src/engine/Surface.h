#pragma once

#include <string>
#include <string_view>

namespace engine {

// What a collider is made of. Each name stands for one surface, so two colliders are of the same ground
// exactly when their pointers are equal.
class Surface {
public:
    std::string Name;
    float Friction = 0.6f;  // two touching surfaces meet at the average
    float Bounce = 0.0f;

    // The surface of that name, made on first use. It lives as long as the program.
    static Surface& Named(std::string_view name);
};

}  // namespace engine
