#pragma once

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"

namespace vexa {

class Drv_CarControllerV3;

// An outlet whose flame burns while its car boosts.
class Drv_Exhaust : public Component {
public:
    Ref<Particles> particle;

    void MyStart();
    // With a flame from a template.
    void MyStart(const std::string& flame);
    void OnFrame() override;

    static void Describe(auto&) {}

private:
    Ref<Drv_CarControllerV3> _carController;
};

}  // namespace vexa
