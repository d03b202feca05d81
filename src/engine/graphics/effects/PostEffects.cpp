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

// The seconds from which a frame counts as late.
static float LateFrom() {
    constexpr float Enough = 0.034f;  // 30 frames a second are enough for steering, so a shorter frame is never late
    const int wanted = Application::TargetFrameRate();  // frames a second; 0: as many as the screen shows
    if (wanted <= 0) return Enough;
    const float muchTooLong = 1.4f / static_cast<float>(wanted);
    return std::max(Enough, muchTooLong);
}

// The glow of bright things and the blur at speed cost much time. When most of the last frames were late, both are
// switched off. A few late ones, as when a scene opens, change nothing.
void PostEffects::WatchPace() {
    static constexpr int frames = 120, mostLate = 80;
    static int seen = 0, late = 0;  // frames since the last decision
    const bool isDecided = !IsAutomatic || !AreWanted;
    const bool isSeen = Window::IsOpen() && !Window::IsHidden();
    if (isDecided || !isSeen || Time::IsDrivenByHand()) return;
    ++seen;
    if (Time::UnscaledDelta() > LateFrom()) ++late;
    if (seen < frames) return;
    AreWanted = late < mostLate;
    seen = late = 0;
}

}  // namespace engine
