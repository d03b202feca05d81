#pragma once

#include <cstdint>
#include <memory>
#include <vector>

#include "engine/base/Math.h"
#include "engine/graphics/Material.h"
#include "engine/graphics/Texture.h"

namespace engine {

// Gathers the flat pictures of a frame, sends them to the graphics card all together, and draws them in runs.
class SpriteBatch {
public:
    // In the order in which the shader reads it.
    struct Sprite {
        Vector3 Center;
        float Softness = 0;  // 0: a whole picture; above 0: round, the larger the softer; below 0: six-sided
        Vector3 Right, Up;   // from the middle to the sides
        float Relief = 0;    // how much lighter the sprite is at the top, and darker at the bottom, like a ball
        std::uint32_t Color = 0xffffffff;
    };
    // Sprites that follow each other and are drawn in one go.
    struct Run {
        int First = 0, Count = 0;
        Blend Blending = Blend::Alpha;
        Texture* Picture = nullptr;
    };

    void Clear() { _sprites.clear(); }
    void Add(const Sprite& sprite) { _sprites.push_back(sprite); }
    int Count() const { return static_cast<int>(_sprites.size()); }
    // Sends the sprites to the graphics card, unless it has the same ones from the last frame. Returns the bytes sent.
    std::size_t Upload();
    void Draw(const Run& run);

private:
    std::vector<Sprite> _sprites;
    std::vector<Sprite> _uploaded;  // what the graphics card has
    unsigned _array = 0, _buffer = 0;
    std::size_t _room = 0;  // bytes that fit into the buffer
};

}  // namespace engine
