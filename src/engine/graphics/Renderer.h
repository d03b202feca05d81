#pragma once

#include <cstddef>
#include <filesystem>
#include <initializer_list>
#include <memory>

#include "engine/base/Math.h"
#include "engine/graphics/Material.h"

namespace engine {

// Draws the world through its cameras. With no window open it does nothing.
class Renderer {
public:
    // Each of the `overlays` is a function that draws over what the cameras show, into the whole window. VertexBuffer.h
    // has an example of such a function.
    static void DrawFrame(std::initializer_list<void (*)()> overlays);

    // How the next draw calls mix with the picture. Only Opaque and DepthOnly write the depth, too.
    static void SetBlend(Blend blend);
    // Mixes each colour into the picture by this share, whatever alpha the colour has itself.
    static void SetBlend(float opacity);
    // Overlays start without a depth test.
    static void SetDepthTest(bool tests);
    static void SetTwoSided(bool isTwoSided);
    // Drawing stays inside this area, in pixels from the bottom left; null for everywhere.
    static void SetClip(const Rectangle* area);

    // What the last frame cost.
    struct Statistics {
        int Triangles = 0, DrawCalls = 0, Objects = 0;
        std::size_t UploadedBytes = 0;
    };
    static const Statistics& LastFrame();

    // While the renderer rests, the game runs on and nothing is drawn.
    static void SetResting(bool rests);

    // True while a veil lies over what the cameras show. Then cameras with effects draw at half the width and height,
    // and their picture is out of focus. When the veil has gone, the picture turns sharp within a moment.
    static void SetVeiled(bool isVeiled);

    // Returns the last picture of the cameras with effects, out of focus. The caller can lay it over the window, to
    // hide the change from one camera to another. Null when there is no such picture.
    static std::shared_ptr<Texture> SoftView();

    // Call this with true when a curtain has closed, and with false before it opens. Behind the curtain the new scene
    // is drawn once, a little in each frame, because the first time takes long: see DrawAhead.h. When the scene has
    // changed meanwhile, call this with true again, and the drawing begins anew.
    static void SetHidden(bool isHidden);
    // Whether the curtain can open without a hitch.
    static bool IsReady();

    // Waits until all that was asked for is drawn; for measurements.
    static void Finish();

    // Saves what was drawn into the window since the last Window::Swap, as a PNG.
    static bool SavePicture(const std::filesystem::path& file);
};

}  // namespace engine
