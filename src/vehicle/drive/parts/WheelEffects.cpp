#include "vehicle/drive/parts/WheelEffects.h"

#include <algorithm>

#include "engine/base/Application.h"
#include "vehicle/drive/Drv_CarControllerV3.h"
#include "vehicle/drive/LandTints.h"

namespace vexa {

// The dust of a wheel grows and dies away: `_dustGrowth` is 0 without dust, and FullGrowth when the dust's particles
// are as large as in their template.
static constexpr float FullGrowth = 5;
// By how much `_dustGrowth` falls in a second on dusty ground, or when nobody controls the car.
static constexpr float DustEndSpeed = 5;
static constexpr float SpeedOfFullSmoke = 110;  // km/h

static void TintLikeTheLand(Particles& particles) {
    if (particles.Settings.Tints.empty() || LandTints::Active().empty()) return;
    particles.Settings.Tints = LandTints::Active().back()->Colors;
}

void WheelEffects::SetWheelSmokeParticle(Object& parent, float radius) {
    _isSmokeSetUp = true;
    if (Application::IsHeadless() || _wheel.WheelSmokePrefab.empty()) return;
    Object* smoke = Instantiate(_wheel.WheelSmokePrefab, &parent);
    if (!smoke) return;
    smoke->SetLocalRotation(Quaternion::Euler(0, 90, 0));
    WheelSmokeParticle = smoke->GetInChildren<Particles>();
    if (!WheelSmokeParticle) return;
    WheelSmokeParticle->Settings.Radius = radius;
    _smokeRate = WheelSmokeParticle->Settings.Rate;
}

void WheelEffects::SetParticleEffects(Object& parent) {
    _isDustSetUp = true;
    _allWheelParticles.clear();
    _groundSizes.clear();
    _groundParticles = nullptr;
    _wheel.ForgetGround();  // the next step tells anew on which ground the wheel is, and so chooses its dust
    if (Application::IsHeadless() || Drv_Settings::Instance().dontUseAnyParticleEffects) return;
    // The effects of all grounds are made now: a wheel meets new ground at the worst moment to load anything.
    for (const GroundMaterialFrictions& ground : Drv_GroundMaterials::Instance().frictions)
        AddGroundParticles(ground, parent);
}

void WheelEffects::AddGroundParticles(const GroundMaterialFrictions& ground, Object& parent) {
    _allWheelParticles.emplace_back();
    _groundSizes.emplace_back();
    Object* effect = ground.groundParticles.empty() ? nullptr : Instantiate(ground.groundParticles, &parent);
    if (!effect) return;
    effect->SetLocalPosition(_wheel.Owner().LocalPosition());
    Particles* made = effect->GetInChildren<Particles>();
    if (!made) return;
    made->IsEmitting = false;
    _allWheelParticles.back() = made;
    _groundSizes.back() = {made->Settings.Size[0], made->Settings.Size[1]};
}

void WheelEffects::FindSkidMarks() {
    if (!Drv_Settings::Instance().dontUseSkidmarks) _skidmarks = World::Instance().FindFirst<SkidStrips>();
}

void WheelEffects::ChangeGround(const GroundMaterialFrictions& entry, std::size_t index) {
    const bool hasParticles = index < _allWheelParticles.size();
    _groundParticles = hasParticles ? _allWheelParticles[index] : nullptr;
    if (hasParticles) _groundSize = _groundSizes[index];
    if (_groundParticles) TintLikeTheLand(*_groundParticles);
    // On loose ground, the smoke has the colours of the dust. On the road it has its own, and SmokeTints stays empty.
    SmokeTints.clear();
    const bool isLoose = entry.Drag > 0;
    if (_groundParticles && isLoose) SmokeTints = _groundParticles->Settings.Tints;
    if (WheelSmokeParticle) WheelSmokeParticle->Settings.Tints = SmokeTints;
}

// Scales the authored sizes of new dust, the smallest by `from` and the largest by `to`; FullGrowth keeps them.
void WheelEffects::SetGroundSize(float from, float to) {
    _groundParticles->SetStartSize(_groundSize.X * from / FullGrowth, _groundSize.Y * to / FullGrowth);
}

void WheelEffects::SetGroundEffects(const GroundMaterialFrictions& ground) {
    if (!_groundParticles) return;
    const Drv_CarControllerV3& car = *_wheel.carController();
    const bool isDriven = car.canControl();
    const bool isDusty = ground.HitToPlayParticles;  // gives off dust even when the wheel doesn't slip
    const bool slips = isDriven && !isDusty && _wheel.totalSlip > ground.slip;
    const bool rollsThroughDust = isDriven && isDusty && car.speed() > 10;
    if (slips) {  // the dust grows while the wheel slips
        SetGroundSize(0, _dustGrowth);
        _groundParticles->IsEmitting = true;
        if (_dustGrowth < FullGrowth) _dustGrowth += Time::Delta() * car.Grip.TireSmokeStartSpeed;
    } else if (rollsThroughDust) {
        _dustGrowth = FullGrowth;
        SetGroundSize(0, _dustGrowth);
        _groundParticles->IsEmitting = true;
    } else {  // the dust dies away
        SetGroundSize(_dustGrowth, _dustGrowth);
        const float endSpeed = isDriven && !isDusty ? car.Grip.TireSmokeEndSpeed : DustEndSpeed;
        if (_dustGrowth > 0) _dustGrowth -= Time::Delta() * endSpeed;
        if (_dustGrowth <= 0) _groundParticles->IsEmitting = false;
    }
}

void WheelEffects::DisableCurrentGroundParticles() {
    if (_groundParticles) _groundParticles->IsEmitting = false;
}

void WheelEffects::DisableAllParticles() {
    for (const Ref<Particles>& particles : _allWheelParticles)
        if (particles) particles->IsEmitting = false;
}

WheelEffects::GroundEffect WheelEffects::ShownGroundEffect() const {
    for (std::size_t i = 0; i < _allWheelParticles.size(); ++i) {
        const Particles* particles = _allWheelParticles[i];
        if (!particles || !particles->IsEmitting || particles->Settings.Size.empty()) continue;
        return {static_cast<int>(i), particles->Settings.Size.front(), particles->Settings.Size.back()};
    }
    return {};
}

void WheelEffects::ShowGroundEffect(const GroundEffect& effect) {
    for (std::size_t i = 0; i < _allWheelParticles.size(); ++i) {
        Particles* particles = _allWheelParticles[i];
        if (!particles) continue;
        particles->IsEmitting = static_cast<int>(i) == effect.Index;
        if (!particles->IsEmitting) continue;
        // The sizes come from another player's device. It mustn't hide the road with clouds larger than any car's.
        particles->SetStartSize(std::min(effect.From, _groundSizes[i].X), std::min(effect.To, _groundSizes[i].Y));
        TintLikeTheLand(*particles);
    }
}

// A mark grows darker as long as the tyre slips, and fades out behind the slide.
void WheelEffects::ShowSkidMark(bool canLeaveMark, bool slipping, Vector3 point, Vector3 normal) {
    SkidStrips* marks = _skidmarks;
    if (!marks) return;
    if (!canLeaveMark) {
        marks->End(_lastSkidmark);  // fades out a mark that would stop abruptly
        _lastSkidmark = -1;
        return;
    }
    if (slipping)
        _skidMarkIntensity = std::min(_skidMarkIntensity, 0.5f) + 0.02f;
    else
        _skidMarkIntensity -= 0.05f;
    if (_skidMarkIntensity > 0) _lastSkidmark = marks->Add(point, normal, _skidMarkIntensity, _lastSkidmark);
    if (_skidMarkIntensity < 0) {  // the mark has faded out, so the next slide begins a new one
        _lastSkidmark = -1;
        _skidMarkIntensity = 0;
    }
}

void WheelEffects::ShowSmoke(bool skidding) {
    _skidded = skidding ? _skidded + Time::Delta() : 0;
    const bool smokedBefore = _smokes;
    _smokes = _skidded > SkidBeforeSmoke;
    if (!WheelSmokeParticle) return;
    // A slow car makes less smoke than a fast one. Otherwise a car that starts from rest would vanish in its smoke.
    if (_smokes)
        WheelSmokeParticle->Settings.Rate =
            _smokeRate * std::clamp(_wheel.carController()->speed() / SpeedOfFullSmoke, 0.18f, 1.0f);
    if (_smokes == smokedBefore) return;
    if (_smokes)
        WheelSmokeParticle->Play(_wheel.carController()->rigid().Velocity());
    else
        WheelSmokeParticle->Stop();
}

}  // namespace vexa
