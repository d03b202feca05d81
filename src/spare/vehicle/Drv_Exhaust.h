#pragma once

#include <string>
#include <vector>

#include "core/UseEngine.h"
#include "engine/graphics/effects/Particles.h"

namespace vexa {

class Drv_CarControllerV3;
enum class NosType;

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

// The outlets of a chassis. Each gets its flame from a template, by the kind of its car's boost.
class ChassisExhausts : public Component {
public:
    std::string NosParticle = "effects/boost-flame", KERSParticle = "effects/boost-flame";
    std::vector<Ref<Drv_Exhaust>> ExhausScripts;

    void MyStart(NosType boost);

    static void Describe(auto& type) {
        type.Field("NosParticle", &ChassisExhausts::NosParticle);
        type.Field("KERSParticle", &ChassisExhausts::KERSParticle);
        type.Field("ExhausScripts", &ChassisExhausts::ExhausScripts);
    }
};

}  // namespace vexa
