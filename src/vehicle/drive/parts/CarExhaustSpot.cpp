#include "vehicle/drive/parts/CarExhaustSpot.h"

#include "engine/base/Application.h"
#include "player/record/PlayerData.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarExhaustSpot> registered("CarExhaustSpot");

// A car that boosts has flames at its exhausts, and their shine lies on the road behind it.

// Seconds that a flame takes to go out when the boost ends. If it took longer, one would see the flame fly away from
// the exhaust.
static constexpr float GoesOutIn = 0.05f;

// The template of the flames. Some boost parts have flames of their own. When the player has fitted such a part, all
// cars in the race show its flames; else the kind of boost decides.
std::string CarExhaustSpot::BoostParticles() const {
    const auto build = PlayerData::Self ? PlayerData::Self->PlayerBuilds.ActiveBuild() : nullptr;
    const CarPartAssetData* part = build ? build->GetPartData(CarPartType::Boost) : nullptr;
    if (part && !part->BoostParticles.empty()) return part->BoostParticles;
    const NosType type = Controller ? Controller->Boost.NoSType() : NosType::Kers;
    return type == NosType::NoS || type == NosType::DriftNoS ? NosParticle : KERSParticle;
}

void CarExhaustSpot::OnCreated() { Controller = Owner().GetInParents<Drv_CarControllerV3>(); }

// Flames are made before the race: at the first boost, making them would be felt as a jerk.
void CarExhaustSpot::OnStart() {
    if (Application::IsHeadless() || Drv_Settings::Instance().dontUseAnyParticleEffects) return;
    for (Object* spot : inspExhaustSpots) {
        const Object* flame = spot ? Instantiate(BoostParticles(), spot) : nullptr;
        auto* particles = flame ? flame->GetInChildren<Particles>() : nullptr;
        if (particles) _flames.push_back(particles);
    }
    if (!_flames.empty()) AddShine();
}

void CarExhaustSpot::AddShine() {
    constexpr float AboveRoad = 0.06f, Behind = 1.2f, Width = 3, Length = 4.7f;  // metres
    Object& place = Object::Create("Shine", &Owner());
    Vector3 middle;  // of all exhausts
    for (const Object* spot : inspExhaustSpots)
        if (spot) middle += spot->LocalPosition() / static_cast<float>(inspExhaustSpots.size());
    place.SetLocalPosition({middle.X, AboveRoad, middle.Z - Behind});
    place.SetLocalRotation(Quaternion::Euler(90, 0, 0));
    _shine = &place.Add<SpriteRenderer>();
    _shine->Size = {Width, Length};
    _shine->Softness = 2;
    _shine->Blending = Blend::Screen;
    const Particles& flame = *_flames.front().Get();
    const std::vector<Color>& tints = flame.Settings.Tints;
    _shine->Tint = flame.ColorAt(0) * (tints.empty() ? Color{} : tints.front());
    _shine->SetEnabled(false);
}

void CarExhaustSpot::OnFrame() {
    const bool burns = Controller && Controller->Boost.IsBoosting();
    if (burns != _burns) PlayEffect(burns);
    if (burns && _shine) _shine->Tint.A = _random.Range(0.5f, 0.6f) * _flames.front()->Opacity;  // it flickers
}

void CarExhaustSpot::PlayEffect(bool burns) {
    _burns = burns;
    for (Particles* flame : _flames) {
        if (!flame) continue;
        if (burns)
            flame->Play();
        else
            flame->GoOut(GoesOutIn);
    }
    if (_shine) _shine->SetEnabled(burns);
}

bool CarExhaustSpot::IsBoostEffectPlaying() const { return !_flames.empty() && _flames[0] && _flames[0]->IsPlaying(); }

}  // namespace vexa
