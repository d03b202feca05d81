#pragma once

#include <memory>

#include "engine/Component.h"
#include "engine/Describe.h"
#include "engine/Math.h"

namespace engine {

// The root of a UI tree, drawn over the scene. Disabling the component hides the tree and leaves it running.
class Canvas : public Component {
public:
    // Higher ones are drawn above lower ones and are touched first.
    int SortingOrder = 0;
    // The tree is laid out in these units...
    Vector2 ReferenceSize{1280, 720};
    // ...and scaled to the screen by its width (0), its height (1) or a blend of both.
    float Match = 1.0f;
    // Keeps the whole tree out of camera notches and rounded corners.
    bool SafeAreaOnly = false;

    // Pixels for each unit.
    float PixelScale() const;
    // The root's size in units.
    Vector2 UnitSize() const;

    // Of the picture that the canvases fill; the window tells them. 1280 x 720 when nobody does.
    static Vector2 ScreenSize();
    // In pixels, from the lower left.
    static Rectangle SafeArea();
    static void SetScreen(Vector2 size, Rectangle safeArea);

    // Lays out whatever changed, without waiting for the frame.
    static void LayOutNow();
    // Draws all canvases into the current framebuffer of that many pixels.
    static void DrawAll(int width, int height);

    // What the last frame cost; for tests and figures.
    struct Counts {
        int Elements = 0;       // visible
        int Rebuilt = 0;        // elements whose shape was made again
        int Uploads = 0;        // buffers and pictures sent to the graphics card
        int Batches = 0;        // draw calls
        int LayOuts = 0;        // layout groups arranged
        double CpuSeconds = 0;  // spent in the canvas outside of the driver; measured only while asked for
    };
    static const Counts& LastFrame();

    Canvas();
    ~Canvas() override;
    void OnCreated() override;
    void OnEnabled() override;
    void OnDisabled() override;
    void OnDestroyed() override;

    static void Describe(auto& type) {
        type.Field("SortingOrder", &Canvas::SortingOrder);
        type.Field("ReferenceSize", &Canvas::ReferenceSize);
        type.Field("Match", &Canvas::Match);
        type.Field("SafeAreaOnly", &Canvas::SafeAreaOnly);
    }

private:
    friend class CanvasTree;
    std::unique_ptr<class CanvasTree> _tree;
};

}  // namespace engine
