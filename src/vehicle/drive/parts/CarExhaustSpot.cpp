#include "vehicle/drive/parts/CarExhaustSpot.h"

#include "engine/base/Application.h"
#include "player/record/PlayerData.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarExhaustSpot> registered("CarExhaustSpot");

// Every car burns with the flames of the player's boost part, if that has some.
std::string CarExhaustSpot::BoostParticles() const {
    const auto build = PlayerData::Self ? PlayerData::Self->PlayerBuilds.ActiveBuild() : nullptr;
    const CarPartAssetData* part = build ? build->GetPartData(CarPartType::Boost) : nullptr;
    if (part && !part->BoostParticles.empty()) return part->BoostParticles;
    const NosType type = Controller ? Controller->Boost.NoSType() : NosType::Kers;
    return type == NosType::NoS || type == NosType::DriftNoS ? NosParticle : KERSParticle;
}

void CarExhaustSpot::OnCreated() { Controller = Owner().GetInParents<Drv_CarControllerV3>(); }

// Before the race: made at the first boost, they would be felt.
void CarExhaustSpot::OnStart() {
    if (Application::IsHeadless() || Drv_Settings::Instance().dontUseAnyParticleEffects) return;
    for (Object* spot : inspExhaustSpots)
        if (Object* flame = spot ? Instantiate(BoostParticles(), spot) : nullptr)
            if (auto* particles = flame->GetInChildren<Particles>()) _flames.push_back(particles);
}

void CarExhaustSpot::OnFrame() {
    const bool burns = Controller && Controller->Boost.IsBoosting();
    if (burns != _burns) PlayEffect(burns);
}

void CarExhaustSpot::PlayEffect(bool burns) {
    _burns = burns;
    for (Particles* flame : _flames)
        if (flame) burns ? flame->Play() : flame->Stop();
}

bool CarExhaustSpot::IsBoostEffectPlaying() const { return !_flames.empty() && _flames[0] && _flames[0]->IsPlaying(); }

}  // namespace vexa
