#pragma once

#include "core/Engine.h"
#include "engine/graphics/Particles.h"

namespace vexa {

class Drv_CarControllerV3;

// An outlet whose flame burns while its car boosts.
class Drv_Exhaust : public Component {
public:
    Ref<Particles> particle;

    void MyStart();
    void OnFrame() override;

    static void Describe(auto&) {}

private:
    Ref<Drv_CarControllerV3> _carController;
};

}  // namespace vexa
