#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Fits a panel into the part of the screen that no camera notch or rounded corner covers.
class NotchHandler : public Component {
public:
    static constexpr float sixteennine = 1.7778f;

    // True on a wide screen.
    static bool UseScaling() { return AspectRatio() >= sixteennine; }
    static float AspectRatio();
    static float GetAspectRatio(int x, int y) { return static_cast<float>(x) / static_cast<float>(y); }

    void SetSafeArea();
    // Turns the panel's AspectFitter on for wide screens, and off for others.
    void CheckMySettings();
    // In pixels.
    static Rectangle GetSafeArea();
    void ScaleUI() {}  // nothing to do: the canvas scales

    void OnCreated() override { SetSafeArea(); }
};

// Lets a canvas follow the height of wide screens and the width of narrow ones.
class AspectRatioScaler : public Component {
public:
    void OnCreated() override;
};

}  // namespace vexa
