#pragma once

#include <string>
#include <string_view>

namespace engine {

// What a collider is made of. There is one Surface for each name, so colliders of the same ground have the same
// pointer to it.
class Surface {
public:
    std::string Name;
    float Friction = 0.6f;  // of two surfaces that touch, the geometric mean counts: one slippery side is enough
    float Bounce = 0.0f;

    // The surface of that name, made on first use. It lives as long as the program. content/config/surfaces.json lists
    // the surfaces with a friction or bounce of their own.
    static Surface& Named(std::string_view name);

    static void Describe(auto& type) {
        type.Field("Friction", &Surface::Friction);
        type.Field("Bounce", &Surface::Bounce);
    }
};

}  // namespace engine
