#pragma once

#include "core/UseEngine.h"
#include "engine/base/Curve.h"

namespace engine {
class Text;
}

namespace vexa {

// Lets the letters of a label ride a wave, one after another.
class TextAnimation : public Component {
public:
    // The height of a letter, by the seconds before and after its turn.
    Curve CharacterCurve{{-0.5f, 0}, {-0.2f, 2}, {0.5f, 0}};
    // The height for which a 1 in CharacterCurve stands, in tens of units. OnStart turns it into units.
    float CurveScale = 1;
    float AnimationLenght = 2;  // seconds from the first letter's lift to the last one's
    float Timer = 0;            // where the first letter is on the curve

    void StopAnimation();
    // One frame of the wave.
    void PlayAnimation();

    void OnStart() override;
    void OnEnabled() override { _isAnimating = true; }
    void OnDisabled() override { StopAnimation(); }
    void OnLateFrame() override;

    static void Describe(auto& type) {
        type.Field("CharacterCurve", &TextAnimation::CharacterCurve);
        type.Field("CurveScale", &TextAnimation::CurveScale);
        type.Field("AnimationLenght", &TextAnimation::AnimationLenght);
    }

private:
    Ref<Text> _label;
    bool _isInitialized = false;
    bool _isAnimating = false;
};

}  // namespace vexa
