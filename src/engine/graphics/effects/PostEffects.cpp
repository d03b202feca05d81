#include "engine/graphics/effects/PostEffects.h"

#include <algorithm>

#include "engine/base/Application.h"
#include "engine/base/Time.h"
#include "engine/graphics/Window.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<PostEffects> registered("PostEffects");

bool PostEffects::AreWanted = true;
bool PostEffects::IsAutomatic = true;

// A frame that takes more seconds than this is late.
static float LateFrom() {
    constexpr float Enough = 0.034f;  // 30 frames a second are enough for steering, so a shorter frame is never late
    const int frameRate = Application::TargetFrameRate();  // frames a second; 0: as many as the screen shows
    if (frameRate <= 0) return Enough;
    const float muchTooLong = 1.4f / static_cast<float>(frameRate);
    return std::max(Enough, muchTooLong);
}

// The glow of bright things and the blur at speed cost much time. When most of the last frames were late, both are
// switched off. A few late ones, as when a scene opens, change nothing.
void PostEffects::WatchPace() {
    constexpr int WatchedFrames = 120, TooManyLate = 80;
    static int watched = 0, late = 0;  // frames since the last decision
    const bool isDecided = !IsAutomatic || !AreWanted;
    const bool isVisible = Window::IsOpen() && !Window::IsHidden();
    if (isDecided || !isVisible || Time::IsDrivenByHand()) return;
    ++watched;
    if (Time::UnscaledDelta() > LateFrom()) ++late;
    if (watched < WatchedFrames) return;
    AreWanted = late < TooManyLate;
    watched = late = 0;
}

}  // namespace engine
