#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Marks a stretch of a hand-made track that is best driven slowly. Nothing reads the marks yet: the game's drivers work
// out by themselves how fast they can drive.
class Drv_AIBrakeZone : public Component {
public:
    float targetSpeed = 50;  // km/h

    static void Describe(auto& type) { type.Field("targetSpeed", &Drv_AIBrakeZone::targetSpeed); }
};

class Drv_AIBrakeZonesContainer : public Component {
public:
    std::vector<Ref<Object>> brakeZones;

    static void Describe(auto& type) { type.Field("brakeZones", &Drv_AIBrakeZonesContainer::brakeZones); }
};

}  // namespace vexa
