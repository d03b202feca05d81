#pragma once

#include "debug/tuning/TuningRow.h"
#include "engine/graphics/FollowCamera.h"

namespace vexa {

// Tunes the race camera from the pause menu.
class InGameCameraAdjust : public Component {
public:
    Ref<Object> Rows;  // gets a row for each value

    void Initialize();

    void OnEnabled() override { Initialize(); }

    static void Describe(auto& type) { type.Field("Rows", &InGameCameraAdjust::Rows); }
};

// Tunes the masses of the car and its chassis, and the world's gravity, from the pause menu.
class InGameWeight : public Component {
public:
    Ref<Object> Rows;  // gets a row for each value

    void OnEnabled() override;

    static void Describe(auto& type) { type.Field("Rows", &InGameWeight::Rows); }
};

}  // namespace vexa
