#include "vehicle/effects/CarLights.h"

#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarLights> registered("CarLights");

static constexpr float Braking = 3.5f;    // metres a second squared
static constexpr float HaloSize = 0.45f;  // metres
static constexpr float Standing = 2;      // metres a second; a car that rocks against a wall doesn't brake
static constexpr float HoldTime = 0.15f;  // seconds that a brake light stays on at least

void CarLights::OnCreated() { _car = Owner().GetInParents<Drv_CarControllerV3>(); }

void CarLights::AddHalos() {
    if (!TailLamps || !TailLamps->GetMesh()) return;
    Vector3 middle;
    float count = 0;
    for (const Vertex& vertex : TailLamps->GetMesh()->Vertices)
        if (vertex.Position.X > 0.1f) middle += vertex.Position, ++count;
    if (count == 0) return;
    middle = middle / count;
    for (const float side : {-1.0f, 1.0f}) {
        Object& place = Object::Create("Halo", &TailLamps->Owner());
        place.SetLocalPosition({middle.X * side, middle.Y, middle.Z - 0.12f});
        SpriteRenderer& halo = place.Add<SpriteRenderer>();
        halo.Size = {HaloSize, HaloSize};
        halo.Softness = 1;
        halo.Blending = Blend::Additive;
        halo.Tint = Color::Hex("#FF3A22").WithAlpha(0);
        halo.SetEnabled(false);
        _halos.push_back(&halo);
    }
}

void CarLights::OnFrame() {
    const float time = Time::Delta();
    if (!TailLamps || time <= 0) return;
    const float speed = _car ? _car->LocalVelocity().Z : 0;
    _held = _lastSpeed > Standing && (_lastSpeed - speed) / time > Braking ? HoldTime : _held - time;
    _lastSpeed = speed;
    _brightness = MoveTowards(_brightness, _held > 0 ? 1 : Resting, time * 8);
    TailLamps->Tint = Color{1, 1, 1, 1} * _brightness;
    TailLamps->Tint.A = 1;
    const float shine = MapToClamped(_brightness, Resting, 1, 0, 0.4f);
    for (const Ref<SpriteRenderer>& halo : _halos) {
        if (!halo) continue;
        halo->Tint.A = shine * TailLamps->Opacity;
        if (halo->Enabled() != (shine > 0)) halo->SetEnabled(shine > 0);
    }
}

}  // namespace vexa
