#pragma once

#include <memory>
#include <optional>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/text/Describe.h"
#include "engine/scene/Component.h"

namespace engine {

class Graphic;

// The root of a UI tree, drawn over the scene. Disabling the component only hides the tree, which runs on.
class Canvas : public Component {
public:
    // Canvases with a higher order are drawn above the others and are touched first.
    int SortingOrder = 0;
    // The size of the screen for which the tree is designed, in the tree's own units.
    Vector2 ReferenceSize{1280, 720};
    // How the units are scaled on a screen of another shape. With 0 the screen is as many units wide as ReferenceSize,
    // with 1 it is as many units high, and values between blend the two. Unset, all of ReferenceSize stays in sight.
    std::optional<float> Match;
    // Keeps the whole tree out of camera notches and rounded corners.
    bool SafeAreaOnly = false;
    // Seconds that the canvas takes to fade away, once its object is inactive.
    float FadesFor = 0;

    // Canvases below this one are out of sight while it is open: only the scene shows behind it.
    bool StandsAlone = false;

    // Pixels for each unit.
    float PixelScale() const;
    // The root's size in units.
    Vector2 UnitSize() const;

    // The size of the window, in pixels.
    static Vector2 ScreenSize();
    // The part of the window without camera notches and rounded corners, in pixels from the lower left. The whole
    // window, unless SetSafeArea has set a part of it.
    static Rectangle SafeArea();
    static void SetSafeArea(std::optional<Rectangle> pixels);

    // The front-most touchable element at that place; null when there is none.
    static Graphic* HitTest(Vector2 pixels);
    // Lays out whatever changed, without waiting for the frame.
    static void LayOutNow();
    // Called in each frame. Calls PaintAll when there is a window, and otherwise only LayOutNow.
    static void PrepareAll();
    // Lays out the canvases and makes the triangles that DrawAll will draw; touches no graphics driver.
    static void PaintAll();
    // Draws into the current framebuffer, which has the size of the screen.
    static void DrawAll();

    // What the last frame cost; for tests and figures.
    struct Counts {
        int Elements = 0;  // visible
        int Rebuilt = 0;   // elements whose shape was made again
        int Uploads = 0;   // buffers and pictures sent to the graphics card
        int Batches = 0;   // draw calls
        int LayOuts = 0;   // layout groups arranged
    };
    static const Counts& LastFrame();

    Canvas();
    ~Canvas() override;
    void OnCreated() override;

    static void Describe(auto& type) {
        type.Field("SortingOrder", &Canvas::SortingOrder);
        type.Field("ReferenceSize", &Canvas::ReferenceSize);
        type.Field("Match", &Canvas::Match);
        type.Field("SafeAreaOnly", &Canvas::SafeAreaOnly);
        type.Field("FadesFor", &Canvas::FadesFor);
        type.Field("StandsAlone", &Canvas::StandsAlone);
    }

private:
    friend class CanvasTree;
    friend class Rect;
    // The counts that LastFrame returns. Here they can be changed: the code that makes a frame adds its cost to them.
    static Counts& Counting();
    void PlaceRoot();
    // True when this canvas stands on another one, which places and scales it.
    bool IsNested() const;
    // How much of the canvas still shows: 1 while it is active, then less and less while it fades, down to 0. Must be
    // called for each picture, since it also updates _seen and _atlas.
    float Presence();
    // Returns how much of this canvas can be seen, from 0 for nothing to 1 for all of it. `covers` are all visible
    // canvases that stand alone. Each of them hides the canvases below it.
    float ShareInSight(const std::vector<Canvas*>& covers) const;
    std::unique_ptr<class CanvasTree> _tree;
    double _seen = -1;  // when it was last active in a picture
    int _atlas = 0;     // the Atlas's Generation at that moment: once it changes, the pictures that would fade are lost
};

}  // namespace engine
