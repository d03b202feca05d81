#include "vehicle/drive/parts/CarExhaustSpot.h"

#include "engine/base/Application.h"
#include "player/record/PlayerData.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarExhaustSpot> registered("CarExhaustSpot");

static std::string BoostParticles() {
    const auto build = PlayerData::Self ? PlayerData::Self->PlayerBuilds.ActiveBuild() : nullptr;
    const CarPartAssetData* part = build ? build->GetPartData(CarPartType::Boost) : nullptr;
    return part && !part->BoostParticles.empty() ? part->BoostParticles : "effects/boost-flame";
}

void CarExhaustSpot::OnCreated() { Controller = Owner().GetInParents<Drv_CarControllerV3>(); }

void CarExhaustSpot::PlayEffect() {
    if (Application::IsHeadless()) return;
    _effects.resize(inspExhaustSpots.size());
    for (std::size_t i = 0; i < inspExhaustSpots.size(); ++i) {
        Object* spot = inspExhaustSpots[i];
        if (!spot) continue;
        if (!_effects[i])
            if (Object* flame = Instantiate(BoostParticles(), spot)) _effects[i] = flame->GetInChildren<Particles>();
        if (_effects[i]) _effects[i]->Play();
    }
}

bool CarExhaustSpot::IsBoostEffectPlaying() const {
    return !_effects.empty() && _effects[0] && _effects[0]->IsPlaying();
}

}  // namespace vexa
