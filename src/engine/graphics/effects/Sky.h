#pragma once

#include <memory>

#include "engine/graphics/Environment.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/VertexBuffer.h"

namespace engine {

// The sky with sun and clouds, painted into a picture when the air or the sun changes, and shown by a dome.
// While colours blend from one air to another, and behind a curtain, each frame paints only a part of it.
class Sky {
public:
    // Makes the texture of the sky's picture; false when it exists already.
    bool MakePicture();
    // Paints the picture, or a part of it. The shaders must have the frame's values.
    void Paint(const Atmosphere& air, Vector3 toSun);
    void Draw();
    bool IsUnfinished() const { return _stripsLeft > 0; }

private:
    std::shared_ptr<Texture> _picture;
    std::unique_ptr<VertexBuffer> _dome;
    int _indexCount = 0;
    Atmosphere _painted;
    Vector3 _paintedSun;  // zero before the first picture
    int _strip = 0;       // the one that was painted last
    int _stripsLeft = 0;  // to be painted
};

}  // namespace engine
