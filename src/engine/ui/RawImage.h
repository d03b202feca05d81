#pragma once

#include <memory>

#include "engine/ui/Graphic.h"

namespace engine {

class Texture;

// Shows a texture as it is: a downloaded picture, one drawn at run time, or what a camera sees.
class RawImage : public Graphic {
public:
    std::shared_ptr<Texture> Source;
    // The part that shows, 0..1 from the lower left.
    Rectangle Uv{0, 0, 1, 1};
    // Rounds the corners, in units.
    float Radius = 0;

    RawImage() { TouchTarget = true; }

    static void Describe(auto& type) {
        Graphic::Describe(type);
        type.Field("Radius", &RawImage::Radius);
    }

protected:
    void Paint(Painter& painter, Vector2 size) override;
    bool TakeChanged() override;

private:
    std::shared_ptr<Texture> _shown;
    Rectangle _shownUv;
    float _shownRadius = 0;
};

}  // namespace engine
