#pragma once

#include <memory>

#include "engine/Math.h"
#include "engine/PostEffects.h"
#include "engine/Texture.h"

namespace engine {

// Draws what PostEffects asks for over the window's picture, without a copy of it in full size.
class Glow {
public:
    void Apply(const PostEffects& effects, Vector2 size);

private:
    std::shared_ptr<Texture> _half, _bright, _blurred;
};

}  // namespace engine
