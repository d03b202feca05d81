#pragma once

#include <memory>

#include "engine/ui/Graphic.h"

namespace engine {

class Texture;

// Shows a texture as it is: a downloaded picture, one drawn at run time, or what a camera sees.
class RawImage : public Graphic {
public:
    std::shared_ptr<Texture> Source;
    // The part of the texture that is shown, in shares of its width and height. 0, 0 is its lower left corner.
    Rectangle Uv{0, 0, 1, 1};
    // The radius of the image's rounded corners, in units of the canvas.
    float Radius = 0;

    RawImage() { TouchTarget = true; }  // so that a button can be made of it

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
