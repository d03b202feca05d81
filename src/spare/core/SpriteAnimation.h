#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/SpriteRenderer.h"

namespace vexa {

// Plays a film: shows its pictures one after the other.
class SpriteAnimation : public Component {
public:
    std::vector<std::shared_ptr<Texture>> Sprites;  // set by the code that adds this component
    // With Loop, the film begins anew after its last picture. Without Loop, the film ends there and disappears.
    bool Loop = false;
    float UpdateRate = 0.1f;  // seconds for each picture
    bool Playing = false;

    void OnStart() override { StartPlayingAnimtion(); }
    void OnFrame() override;
    void StartPlayingAnimtion();
    void StopPlayingAnimation();

    static void Describe(auto& type) {
        type.Field("Loop", &SpriteAnimation::Loop);
        type.Field("UpdateRate", &SpriteAnimation::UpdateRate);
    }

private:
    void ShowFrame();

    std::size_t _frame = 0;
    float _shownFor = 0;  // seconds
};

}  // namespace vexa
