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

// Switches glow and rush off when too many of the last frames were late. A single long one, as when a scene opens,
// decides nothing.
void PostEffects::WatchPace() {
    static constexpr int frames = 120, mostLate = 80;
    const int wanted = Application::TargetFrameRate();  // 0: as many as the screen shows
    // Seconds from which a frame is late. Glow may slow the game down to 30 frames a second, which is enough for
    // steering. If only 30 are wanted, it may cost a few of those.
    const float late = std::max(wanted > 0 ? 1.4f / static_cast<float>(wanted) : 0.0f, 0.034f);
    static int seen = 0, tooLate = 0;
    const bool isDecided = !IsAutomatic || !AreWanted;
    const bool isSeen = Window::IsOpen() && !Window::IsHidden();
    if (isDecided || !isSeen || Time::IsDrivenByHand()) return;
    tooLate += Time::UnscaledDelta() > late;
    if (++seen < frames) return;
    AreWanted = tooLate < mostLate;
    seen = tooLate = 0;
}

}  // namespace engine
