/*
 * Turns the car's speed into a pitch, and crossfades up to three engine loops by that pitch.
 * UpdateEnginePitch sets the middle loop first, since ShareLoops derives the other two from its
 * pitch and from whether it plays.
 */
#include "vehicle/effects/EngineSoundController.h"

#include "core/sound/SoundManager.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// How fast the engine turns in the outer loops, as a part of the middle one.
static constexpr float LowSpeed = 0.5f, HighSpeed = 1.75f;

static RegisterComponent<EngineSoundController> registered("EngineSoundController");

void EngineSoundController::UpdateEnginePitch() {
    if (!carControllerV3 || !engine) return;
    _rpm = SmoothDamp(_rpm, carControllerV3->speed() / 100, _rpmVelocity, 0.5f, Time::Delta());
    engine->Pitch = (GearBox.At(_rpm + bonusRPM) + 0.1f) * bonusPitch;
    ShareLoops();
}

void EngineSoundController::ShareLoops() {
    const float pitch = engine->Pitch;
    const float gas = carControllerV3->canControl() ? carControllerV3->Inputs().Get().GasInput : 0;
    _load = MoveTowards(_load, Clamp01(gas), Time::Delta() * 5);
    const float volume = 0.6f + 0.4f * _load;
    const float low = engineLow ? 1 - InverseLerp(0.55f, 0.95f, pitch) : 0;
    const float high = engineHigh ? InverseLerp(1.15f, 1.6f, pitch) : 0;
    // The squares of the three volumes add up to volume squared, which keeps the loudness even. At
    // pitch 0.75, low is 0.5, so both loops get 0.71 of the volume. The low share ends at 0.95 and
    // the high one starts at 1.15, so the root never gets a negative number. A loop that isn't set
    // has share 0, and the middle one fills in for it.
    engine->Volume = volume * std::sqrt(1 - low - high);

    const auto follow = [&](AudioSource* loop, float share, float speed) {
        if (!loop) return;
        loop->Volume = volume * std::sqrt(share);
        // At pitch 0.75 the low loop plays at 1.5, because its engine turns half as fast.
        loop->Pitch = pitch / speed;
        if (engine->IsPlaying() == loop->IsPlaying()) return;
        engine->IsPlaying() ? loop->Play() : loop->Stop();
    };
    follow(engineLow, low, LowSpeed);
    follow(engineHigh, high, HighSpeed);
}

void EngineSoundController::UseEngineOf(CarClass carClass) {
    const std::string name = "CAR_engine_" + std::string(CarClassNames[static_cast<std::size_t>(carClass)]);
    const std::pair<AudioSource*, const char*> loops[] = {{engine, "_mid"}, {engineLow, "_low"}, {engineHigh, "_high"}};
    for (const auto& [loop, speed] : loops) {
        if (!loop) continue;
        // Asked before the clip changes, so that only loops that were running start again.
        const bool wasPlaying = loop->IsPlaying();
        loop->Clip = name + speed;
        if (wasPlaying) loop->Play();
    }
}

void EngineSoundController::PlayNOSBlast() {
    if (NOSBlast && SoundManager::SoundsEnabled()) NOSBlast->Play();
}

}  // namespace vexa
