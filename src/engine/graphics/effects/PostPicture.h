#pragma once

#include <initializer_list>
#include <memory>

#include "engine/base/Math.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/effects/PostEffects.h"

namespace engine {

// What a camera with PostEffects draws into, before the window gets it with smooth edges, glow and vignette.
class PostPicture {
public:
    // Makes the pictures for a window of that size; false when they existed already.
    bool MakePictures(Vector2 size);
    // The framebuffer to draw into.
    unsigned Open(Vector2 size);
    // Shows the picture in the window, with all effects.
    void Finish(const PostEffects& effects);
    // Only the sides of the picture, blurred by speed. `Finish` does it by itself, when there is speed.
    void FinishSides(const PostEffects& effects);
    // Shows the picture with smooth edges, but without glow and blurred sides.
    void FinishPlainly(const PostEffects& effects);
    // Behind a veil the world is drawn half as fine, in the lower left quarter of the picture. Returns where `pixels`,
    // an area of the whole picture, then lies.
    static Rectangle SoftPart(const Rectangle& pixels);
    // Shows that quarter in the whole window, out of focus.
    void FinishSoftly(const PostEffects& effects);
    // What was drawn last, out of focus, as a picture of its own. `wasSoft`: only that quarter was drawn. Null before
    // the first frame.
    std::shared_ptr<Texture> SoftCopy(const PostEffects& effects, bool wasSoft);

private:
    // Blurs that part of what was drawn, which begins at its lower left. Returns the shader that shows the result.
    Shader& Soften(const Rectangle& part);
    // Makes the shader current and gives it the picture and the effects' values.
    void UseShader(Shader& shader, const PostEffects& effects);
    // Draws into these areas of the window. The window's sides lie at -1 and 1.
    void Compose(Shader& shader, const PostEffects& effects, std::initializer_list<Rectangle> areas);

    std::shared_ptr<Texture> _scene, _bright, _blurred, _glow, _soft, _softAcross;
};

}  // namespace engine
