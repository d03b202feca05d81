#pragma once

#include <cstddef>
#include <string>
#include <vector>

namespace vexa {

// How far the game's own drivers lie apart at the end of a race. Each race draws a shape: one day two fight for the
// win, another day four for the third place, and nobody is always the last.
struct FieldShape {
    std::string Name;
    // How much longer each driver takes than he could: 0.01 is one percent. The first value is for the player's rival,
    // the others are dealt out by chance.
    std::vector<float> Behind;

    static const std::vector<FieldShape>& All();
    // Draws a shape. Returns each driver's pace in this race, as a share of the pace that he could drive.
    static std::vector<float> Draw(std::size_t drivers);

    static void Describe(auto& type) {
        type.Field("Name", &FieldShape::Name);
        type.Field("Behind", &FieldShape::Behind);
    }
};

}  // namespace vexa
