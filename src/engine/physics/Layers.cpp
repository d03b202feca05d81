#include <array>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/physics/Physics.h"

namespace engine {

namespace {

struct LayerTable {
    std::array<std::string, 32> Names;
    std::array<LayerMask, 32> Collides;

    LayerTable() {
        Collides.fill(AllLayers);
        Names[0] = "Default";
        const Json config = Files::ReadJson(Files::Content() / "config/layers.json");
        for (const auto& [name, number] : config["Layers"].Fields()) {
            const std::int64_t layer = number.AsInt(-1);
            if (layer < 0 || layer >= 32)
                LogError("config/layers.json: " + name + ": a layer lies between 0 and 31");
            else
                Names[static_cast<std::size_t>(layer)] = name;
        }
        for (const Json& pair : config["Apart"].Items()) Set(Find(pair[0].AsString()), Find(pair[1].AsString()), false);
    }

    int Find(std::string_view name) const {
        for (std::size_t i = 0; i < Names.size(); ++i)
            if (Names[i] == name) return static_cast<int>(i);
        LogWarning("there is no layer " + std::string(name));
        return 0;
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

int Physics::Layer(std::string_view name) { return Table().Find(name); }

bool Physics::Collides(int a, int b) { return Table().Collides[static_cast<std::size_t>(a & 31)] >> (b & 31) & 1u; }

LayerMask Physics::CollidingLayers(int layer) { return Table().Collides[static_cast<std::size_t>(layer & 31)]; }

void Physics::SetCollides(int a, int b, bool collide) { Table().Set(a, b, collide); }

}  // namespace engine
