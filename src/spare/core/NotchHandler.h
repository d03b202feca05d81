#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Fits a panel into the part of the screen that no camera notch or rounded corner covers.
class NotchHandler : public Component {
public:
    static constexpr float sixteennine = 1.7778f;

    static bool UseScaling() { return AspectRatio() >= sixteennine; }
    static float AspectRatio();
    static float GetAspectRatio(int x, int y) { return static_cast<float>(x) / static_cast<float>(y); }

    void SetSafeArea();
    // The panel keeps its shape only on screens that are wide enough.
    void CheckMySettings();
    // In pixels.
    static Rectangle GetSafeArea();
    void ScaleUI() {}  // nothing yet: the canvas scales

    void OnCreated() override { SetSafeArea(); }
};

// Lets a canvas follow the height of wide screens and the width of narrow ones.
class AspectRatioScaler : public Component {
public:
    void OnCreated() override;
};

}  // namespace vexa
