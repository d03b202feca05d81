#include <array>

#include "engine/base/Files.h"
#include "engine/physics/Physics.h"
#include "engine/scene/LayerNames.h"

namespace engine {

namespace {

struct LayerTable {
    std::array<LayerMask, 32> Collides;

    LayerTable() {
        Collides.fill(AllLayers);
        const Json config = Files::ReadJson(Files::Content() / "config/layers.json");
        for (const Json& pair : config["Apart"].Items())
            Set(LayerNamed(pair[0].AsString()), LayerNamed(pair[1].AsString()), false);
    }

    void Set(int a, int b, bool collide) {
        const auto set = [&](int of, int bit) {
            LayerMask& mask = Collides[static_cast<std::size_t>(of & 31)];
            mask = collide ? mask | (1u << (bit & 31)) : mask & ~(1u << (bit & 31));
        };
        set(a, b);
        set(b, a);
    }
};

LayerTable& Table() {
    static LayerTable table;
    return table;
}

}  // namespace

int Physics::Layer(std::string_view name) { return LayerNamed(name); }

bool Physics::Collides(int a, int b) { return Table().Collides[static_cast<std::size_t>(a & 31)] >> (b & 31) & 1u; }

LayerMask Physics::CollidingLayers(int layer) { return Table().Collides[static_cast<std::size_t>(layer & 31)]; }

void Physics::SetCollides(int a, int b, bool collide) { Table().Set(a, b, collide); }

}  // namespace engine
