/*
 * Anchors a panel to the screen's safe area and chooses by aspect ratio how the UI scales.
 * SetSafeArea runs when the component is created, whereas CheckMySettings waits for a caller.
 * AspectRatioScaler decides once, on creation.
 */
#include "spare/core/NotchHandler.h"

#include "engine/ui/Canvas.h"
#include "engine/ui/Layout.h"
#include "engine/ui/Rect.h"

namespace vexa {

static RegisterComponent<NotchHandler> notchRegistered("NotchHandler");
static RegisterComponent<AspectRatioScaler> scalerRegistered("AspectRatioScaler");

float NotchHandler::AspectRatio() { return Canvas::ScreenSize().X / Canvas::ScreenSize().Y; }

Rectangle NotchHandler::GetSafeArea() { return Canvas::SafeArea(); }

void NotchHandler::SetSafeArea() {
    auto* rect = Owner().Get<Rect>();
    if (!rect) return;
    const Vector2 screen = Canvas::ScreenSize();
    const Rectangle safe = GetSafeArea();
    // Pixels become fractions of the screen: a safe area that starts at 120 and is 2160 wide, on a
    // screen of 2400, gives 0.05 and 0.95.
    rect->SetAnchors({safe.X / screen.X, safe.Y / screen.Y},
                     {(safe.X + safe.Width) / screen.X, (safe.Y + safe.Height) / screen.Y});
}

void NotchHandler::CheckMySettings() {
    const bool isScreenWide = UseScaling();
    if (auto* fitter = Owner().Get<AspectFitter>()) fitter->SetEnabled(isScreenWide);
}

void AspectRatioScaler::OnCreated() {
    auto* canvas = Owner().Get<Canvas>();
    if (!canvas) return;
    constexpr float Tolerance = 0.01f;
    const float ratio = NotchHandler::AspectRatio();
    // Within the tolerance around 16:9, neither line applies and Match keeps its value.
    if (ratio > NotchHandler::sixteennine + Tolerance) canvas->Match = 1;  // scales with the height
    if (ratio < NotchHandler::sixteennine - Tolerance) canvas->Match = 0;  // scales with the width
}

}  // namespace vexa
