#include "vehicle/effects/CarLights.h"

#include <algorithm>

#include "engine/graphics/Camera.h"
#include "engine/graphics/Environment.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

static RegisterComponent<CarLights> registered("CarLights");

static constexpr Vector2 HaloSize{0.45f, 0.45f};  // metres

void CarLights::OnCreated() { _car = Owner().GetInParents<Drv_CarControllerV3>(); }

static SpriteRenderer& AddGlow(Object& parent, const char* name, Vector3 at, Vector2 size, Blend blending) {
    Object& place = Object::Create(name, &parent);
    place.SetLocalPosition(at);
    SpriteRenderer& glow = place.Add<SpriteRenderer>();
    glow.Size = size;
    glow.Softness = 1;
    glow.Blending = blending;
    glow.SetEnabled(false);
    return glow;
}

static void Show(SpriteRenderer* glow, Color tint) {
    if (!glow) return;
    glow->Tint = tint;
    if (glow->Enabled() != (tint.A > 0)) glow->SetEnabled(tint.A > 0);
}

void CarLights::AddHalos() {
    if (!TailLamps || !TailLamps->GetMesh()) return;
    Vector3 middle;  // of the lamps on the right
    float count = 0;
    for (const Vertex& vertex : TailLamps->GetMesh()->Vertices)
        if (vertex.Position.X > 0.1f) {
            middle += vertex.Position;
            ++count;
        }
    if (count == 0) return;
    middle = middle / count;
    for (const float side : {-1.0f, 1.0f}) {
        _halos.push_back(&AddGlow(TailLamps->Owner(), "Halo", {middle.X * side, middle.Y, middle.Z - 0.12f}, HaloSize,
                                  Blend::Additive));
        // A lamp's glow is round from wherever it is seen. It shines along its z, here to the back.
        _halos.back()->Owner().SetLocalRotation(Quaternion::Euler(0, 180, 0));
        _halos.back()->IsLamp = true;
    }
}

void CarLights::AddHeadlamps(Vector3 lamp) {
    constexpr float AboveRoad = 0.06f;                      // metres
    constexpr Vector2 PoolSize{3.6f, 9};                    // metres
    const bool isSeen = TailLamps && TailLamps->GetMesh();  // without a screen, cars have no meshes
    if (!isSeen) return;
    for (const float side : {-1.0f, 1.0f})
        _headlamps.push_back(
            &AddGlow(Owner(), "Headlamp", {lamp.X * side, lamp.Y, lamp.Z + 0.1f}, HaloSize * 1.3f, Blend::Additive));
    for (const Ref<SpriteRenderer>& glow : _headlamps) glow->IsLamp = true;
    _pool = &AddGlow(Owner(), "Pool", {0, AboveRoad, lamp.Z + PoolSize.Y * 0.4f}, PoolSize, Blend::Screen);
    _pool->Owner().SetLocalRotation(Quaternion::Euler(90, 0, 0));
}

// 1 straight behind the car, less to its side, where a halo would hang in the air.
float CarLights::SeenFromBehind() const {
    const Camera* camera = Camera::Main();
    if (!camera) return 1;
    const Vector3 eye = Owner().ToLocal(camera->Owner().Position());
    return SmoothStep(0, 1, InverseLerp(0.75f, 0.93f, -eye.Z / std::max(Length(eye), 0.1f)));
}

void CarLights::OnFixedStep() {
    constexpr float Standing = 2;      // metres a second; a slower car may only be rocking against a wall
    constexpr float Braking = 3.5f;    // metres a second squared
    constexpr float HoldTime = 0.15f;  // seconds that a brake light stays on at least
    const float speed = _car ? _car->LocalVelocity().Z : 0;
    const float slowing = (_lastSpeed - speed) / Time::FixedStep;
    const bool isBraking = _lastSpeed > Standing && slowing > Braking;
    _brakeLightSeconds = isBraking ? HoldTime : _brakeLightSeconds - Time::FixedStep;
    _lastSpeed = speed;
}

void CarLights::OnFrame() {
    const float time = Time::Delta();
    if (!TailLamps || time <= 0) return;
    const bool showsBraking = _brakeLightSeconds > 0;
    _brightness = MoveTowards(_brightness, showsBraking ? 1 : Resting, time * 8);
    TailLamps->Tint = Color{1, 1, 1, 1} * _brightness;
    TailLamps->Tint.A = 1;
    const float opacity = TailLamps->IsActive() ? TailLamps->Opacity : 0;  // the lamps of a hidden car don't shine
    const Color lamps = Environment::Current().Lamps;                      // alpha says how strong they shine: 0 by day
    constexpr float HaloAtRest = 0.35f, HaloWhenBraking = 0.4f;            // opacities; at rest only in the dark
    constexpr float SizeByDay = 0.6f;                                      // share of HaloSize
    const float shine =
        MapToClamped(_brightness, Resting, 1, lamps.A * HaloAtRest, HaloWhenBraking) * opacity * SeenFromBehind();
    for (const Ref<SpriteRenderer>& halo : _halos) {
        halo->Size = HaloSize * Lerp(SizeByDay, 1.0f, lamps.A);
        Show(halo.Get(), Color::Hex("#FF3A22").WithAlpha(shine));
    }
    constexpr float HeadlampGlow = 0.6f, PoolLight = 0.34f;  // opacities
    const Color light = lamps * Color::Hex("#FFDFB0").WithAlpha(opacity);
    for (const Ref<SpriteRenderer>& lamp : _headlamps) Show(lamp.Get(), light.WithAlpha(light.A * HeadlampGlow));
    // The local player's headlights light the ground themselves: only other cars need a painted pool of light.
    Show(_pool.Get(), light.WithAlpha(_car && !_car->IsLocal ? light.A * PoolLight : 0));
}

}  // namespace vexa
