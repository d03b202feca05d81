#pragma once

#include "core/UseEngine.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

// Gives the haze another colour when the player drives into the collider of this object.
class SetFogColor : public Component {
public:
    bool IsDefault = false;  // the track starts with TargetColor
    Color TargetColor;
    float BlendDurationInSec = 2;  // 0 for at once

    void Execute();
    void OnTriggerEntered(Collider& other) override;

    static void Describe(auto& type) {
        type.Field("IsDefault", &SetFogColor::IsDefault);
        type.Field("TargetColor", &SetFogColor::TargetColor);
        type.Field("BlendDurationInSec", &SetFogColor::BlendDurationInSec);
    }

private:
    Tween _tween;
};

}  // namespace vexa
