#pragma once

#include <initializer_list>
#include <memory>

#include "engine/base/Math.h"
#include "engine/graphics/Shader.h"
#include "engine/graphics/Texture.h"
#include "engine/graphics/effects/PostEffects.h"

namespace engine {

// The picture into which a camera with PostEffects draws. Once it is drawn, it is shown in the window with smooth
// edges, glow and vignette.
class PostPicture {
public:
    // Makes the textures for a window of that size, which `Open` would otherwise make. False when they existed already.
    bool MakePictures(Vector2 size);
    // The framebuffer to draw into.
    unsigned Open(Vector2 size);
    // Shows the picture in the window, with all effects.
    void Finish(const PostEffects& effects);
    // Shows only the left and the right side of the picture, blurred by speed. `Finish` calls this while `effects.Rush`
    // is above 0. `Renderer` also calls it while a scene loads, to prepare the shader.
    void FinishSides(const PostEffects& effects);
    // Shows the picture with smooth edges, but without glow and blurred sides.
    void FinishPlainly(const PostEffects& effects);
    // Some pages lay a veil over the world. Behind it, the world is drawn at half its width and height, and fills only
    // the lower left quarter of the picture. Returns where an area of the whole picture lies in that quarter.
    static Rectangle SoftPart(const Rectangle& pixels);
    // Shows that quarter in the whole window, out of focus.
    void FinishSoftly(const PostEffects& effects);
    // Lays the picture out of focus over the sharp one, which the window shows already.
    void CoverSoftly(const PostEffects& effects, float opacity);
    // Returns a copy of the picture that was drawn last, out of focus. `wasSoft` says that it was drawn behind a veil,
    // and so fills only the lower left quarter. Null before the first frame.
    std::shared_ptr<Texture> SoftCopy(const PostEffects& effects, bool wasSoft);

private:
    // Blurs a part of the picture, which must begin at the picture's lower left corner. Returns the shader that shows
    // the blurred part.
    Shader& Soften(const Rectangle& part);
    // Makes the shader current and gives it the picture and the effects' values.
    void UseShader(Shader& shader, const PostEffects& effects);
    void BindWindow();
    // Draws into these areas of the window. The window's sides lie at -1 and 1.
    void Compose(Shader& shader, const PostEffects& effects, std::initializer_list<Rectangle> areas);

    std::shared_ptr<Texture> _scene, _bright, _glow, _soft;
    std::shared_ptr<Texture> _glowAcross, _softAcross;  // half-made _glow and _soft: blurred only from side to side
};

}  // namespace engine
