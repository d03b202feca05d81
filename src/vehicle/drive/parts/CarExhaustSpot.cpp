#include "vehicle/drive/parts/CarExhaustSpot.h"

#include "engine/base/Application.h"
#include "player/record/PlayerData.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarExhaustSpot> registered("CarExhaustSpot");

// Seconds that a flame takes to go out. In a longer time it would be seen to leave its pipe.
static constexpr float GoesOutIn = 0.05f;

// Rivals' cars, too, show the flames of the player's boost part, if that has some.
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
    for (Object* spot : inspExhaustSpots)
        if (Object* flame = spot ? Instantiate(BoostParticles(), spot) : nullptr)
            if (auto* particles = flame->GetInChildren<Particles>()) _flames.push_back(particles);
    AddShine();
}

// The light that the flames throw on the road behind the car.
void CarExhaustSpot::AddShine() {
    constexpr float AboveRoad = 0.06f, Behind = 1.2f, Width = 3, Length = 4.7f;  // metres
    if (_flames.empty()) return;
    Object& place = Object::Create("Shine", &Owner());
    Vector3 middle;
    for (const Object* spot : inspExhaustSpots)
        if (spot) middle += spot->LocalPosition() / static_cast<float>(inspExhaustSpots.size());
    place.SetLocalPosition({middle.X, AboveRoad, middle.Z - Behind});
    place.SetLocalRotation(Quaternion::Euler(90, 0, 0));
    _shine = &place.Add<SpriteRenderer>();
    _shine->Size = {Width, Length};
    _shine->Softness = 2;
    _shine->Blending = Blend::Screen;
    _shine->Tint = _flames.front()->ColorAt(0) *
                   (_flames.front()->Settings.Tints.empty() ? Color{} : _flames.front()->Settings.Tints.front());
    _shine->SetEnabled(false);
}

void CarExhaustSpot::OnFrame() {
    const bool burns = Controller && Controller->Boost.IsBoosting();
    if (burns != _burns) PlayEffect(burns);
    if (burns && _shine) _shine->Tint.A = _random.Range(0.5f, 0.6f) * _flames.front()->Opacity;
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
