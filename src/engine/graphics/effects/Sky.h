#pragma once

#include <memory>

#include "engine/graphics/Environment.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/VertexBuffer.h"

namespace engine {

// The sky with sun and clouds, painted into a picture when the air or the sun changes, and shown by a dome.
// While the colours change slowly, and while a curtain hides a change of scenes, each frame paints only one strip of
// the picture.
class Sky {
public:
    // Makes the texture of the sky's picture; false when it exists already.
    bool MakePicture();
    // Paints the picture, or one strip of it, when there is something to paint. Before that, the renderer must have
    // given the shaders the values of this frame.
    void Paint(const Atmosphere& air, Vector3 toSun);
    void Draw();
    bool IsUnfinished() const { return _stripsLeft > 0; }

private:
    std::shared_ptr<Texture> _picture;
    std::unique_ptr<VertexBuffer> _dome;
    int _indexCount = 0;
    Atmosphere _painted;
    Vector3 _paintedSun;  // zero before the first picture
    int _strip = 0;       // the number of the strip that was painted last
    int _stripsLeft = 0;  // how many strips are still to be painted
};

}  // namespace engine
