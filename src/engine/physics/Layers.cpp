/*
 * Answers which layers collide from a table with one mask of bits for each layer. All pairs
 * collide at first, and the pairs listed in config/layers.json are then taken out.
 */
#include <array>

#include "engine/base/Files.h"
#include "engine/physics/Physics.h"
#include "engine/scene/LayerNames.h"

namespace engine {

namespace {

// For each of the 32 layers, those with which it collides. `& 31` keeps wrong numbers of layers within the table.
struct LayerTable {
    std::array<LayerMask, 32> Collides;

    LayerTable() {
        Collides.fill(AllLayers);
        const Json config = Files::ReadJson(Files::Content() / "config/layers.json");
        for (const Json& pair : config["Apart"].Items())
            KeepApart(LayerNamed(pair[0].AsString()), LayerNamed(pair[1].AsString()));
    }

    // Clears the bit on both sides, so that the order of a question doesn't matter. KeepApart(3,
    // 5) clears bit 5 in row 3 and bit 3 in row 5.
    void KeepApart(int a, int b) {
        Collides[static_cast<std::size_t>(a & 31)] &= ~(1u << (b & 31));
        Collides[static_cast<std::size_t>(b & 31)] &= ~(1u << (a & 31));
    }
};

// The file is read at the first question about the table, and not again.
LayerTable& Table() {
    static LayerTable table;
    return table;
}

}  // namespace

int Physics::Layer(std::string_view name) { return LayerNamed(name); }

bool Physics::Collides(int a, int b) { return Table().Collides[static_cast<std::size_t>(a & 31)] >> (b & 31) & 1u; }

LayerMask Physics::CollidingLayers(int layer) { return Table().Collides[static_cast<std::size_t>(layer & 31)]; }

}  // namespace engine
