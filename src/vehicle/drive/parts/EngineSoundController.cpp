#include "vehicle/drive/parts/EngineSoundController.h"

#include "core/sound/SoundManager.h"
#include "vehicle/drive/Drv_CarControllerV3.h"

namespace vexa {

// An engine is heard as a loop of sound. The faster the engine turns, the higher is the loop's pitch; at 1 it sounds as
// its file does.
//
// The curve GearBox gives the pitch for each speed of the car, in hundreds of km/h. Within a gear the pitch rises with
// the speed. Where the next gear begins, the pitch drops.

static RegisterComponent<EngineSoundController> registered("EngineSoundController");

void EngineSoundController::UpdateEnginePitch() {
    if (!carControllerV3 || !engine) return;
    const float hundredsOfKmh = carControllerV3->speed() / 100;
    _speed = SmoothDamp(_speed, hundredsOfKmh, _speedChange, 0.5f, Time::Delta());
    FeelRoad();
    ChooseGear(_speed + bonusRPM);  // both in hundreds of km/h
    // GearBox has a scale of its own. Its 0.5 stands for the pitch 1, because bonusPitch is 5/3: (0.5 + 0.1) * 5/3 = 1.
    engine->Pitch = (GearBox.At(_heardSpeed) + _pitchFromGearChange + _pitchFromRoad + 0.1f) * bonusPitch;
    DieAway();
    BlendLoops();
}

// The game keeps the player's gas open all the time. So it is the road that makes his engine sing or labour.
void EngineSoundController::FeelRoad() {
    constexpr float PitchPerSecond = 0.5f;  // the most by which `_pitchFromRoad` changes in a second
    Drv_CarControllerV3& car = *carControllerV3;
    float pitch = 0, load = 0;
    if (car.canControl()) {
        const float climb = car.Owner().Forward().Y, turn = std::abs(car.Inputs().Get().SteerInput);
        const bool flies = !car.IsGrounded();
        pitch = flies ? AirRevs : -HillRevs * climb - BendRevs * turn;
        load = flies ? 0.2f : Clamp01(0.75f + 2 * climb - 0.35f * turn);
        if (car.Boost.IsBoosting()) {
            pitch += BoostRevs;
            load = 1;
        }
        load *= Clamp01(car.Inputs().Get().GasInput);  // rivals sometimes give less gas
        // Above 30 km/h the pitch wavers a little, even on a level road.
        const float time = Time::Now();
        if (_speed > 0.3f) pitch += Waver * (std::sin(time * 2.3f) + std::sin(time * 5.1f));
    }
    _pitchFromRoad = MoveTowards(_pitchFromRoad, pitch, Time::Delta() * PitchPerSecond);
    _load = MoveTowards(_load, load, Time::Delta() * 5);
}

// True when a gear begins at that key of the curve: the key before it stands at the same speed, with a higher pitch.
static bool BeginsGear(const Curve& gearBox, std::size_t key) {
    const Curve::Key &before = gearBox.Keys[key - 1], &here = gearBox.Keys[key];
    return before.Time >= here.Time && before.Value > here.Value;
}

// A car that gets slower changes down only a little below the speed at which its gear begins. Otherwise it would change
// gear again and again while its speed wavers.
void EngineSoundController::ChooseGear(float speed) {
    constexpr float Slack = 0.024f;  // the share of the gear's first speed that the car may lose before it changes down
    constexpr float PitchPerSecond = 2.5f;  // at which the engine adapts to a new gear
    const float heardBefore = _heardSpeed;
    _heardSpeed = speed;
    bool changesUp = false, changesDown = false;
    for (std::size_t i = 1; i < GearBox.Keys.size(); ++i) {
        if (!BeginsGear(GearBox, i)) continue;
        const float gearBegins = GearBox.Keys[i].Time;
        const bool wasInGear = heardBefore >= gearBegins;  // in this gear or a higher one
        const bool keepsGear = wasInGear && speed > gearBegins * (1 - Slack);
        const bool isInGear = keepsGear || speed >= gearBegins;
        changesUp |= isInGear && !wasInGear;
        changesDown |= wasInGear && !isInGear;
        // A car that is a little too slow for the gear sounds as if it drove at the gear's first speed. So the next
        // frame still finds it in this gear.
        if (keepsGear) _heardSpeed = std::max(speed, gearBegins);
    }
    _pitchFromGearChange = MoveTowards(_pitchFromGearChange, 0, Time::Delta() * PitchPerSecond);
    // The engine needs a moment to reach the pitch of the new gear: it begins at the pitch of the old one. After a
    // change up it doesn't push in that moment.
    if (changesUp || changesDown) _pitchFromGearChange += GearBox.At(heardBefore) - GearBox.At(_heardSpeed);
    if (changesUp) _load = 0;
}

// After the finish the engine gets quieter, and then it stops.
void EngineSoundController::DieAway() {
    static constexpr float SecondsToSilence = 7;  // about as long as a car rolls out
    if (carControllerV3->canControl()) {
        _wasDriven = true;
        _loudness = 1;
    } else if (_wasDriven) {
        _loudness = MoveTowards(_loudness, 0, Time::Delta() / SecondsToSilence);
        if (_loudness <= 0) engine->Stop();
    }
}

// Engines that start together on the grid would sound as one: each begins elsewhere in its loop.
static void StartApart(AudioSource& loop) {
    constexpr float LatestStart = 1.7f;  // seconds; the loops are a little longer
    const Vector3 place = loop.Owner().Position();
    loop.SetPlayTime(std::fmod(std::fabs(place.X) * 0.37f + std::fabs(place.Z) * 0.13f, LatestStart));
}

// A loop sounds wrong at a pitch far from 1. So there are three: of a slow, a middle and a fast engine. The two that
// are nearest to the engine's pitch share the loudness.
void EngineSoundController::BlendLoops() {
    // The engine's pitch at which the slow and the fast loop sound as their files do. For the middle loop it is 1.
    constexpr float LowPitch = 0.5f, HighPitch = 1.75f;
    if (engine->IsPlaying() && !_wasPlaying) StartApart(*engine);
    _wasPlaying = engine->IsPlaying();
    const float pitch = engine->Pitch;
    const float volume = _loudness * (0.55f + 0.45f * _load) * (carControllerV3->IsLocal ? 1 : RivalVolume);
    const float low = engineLow ? 1 - InverseLerp(0.55f, 0.95f, pitch) : 0;
    const float high = engineHigh ? InverseLerp(1.15f, 1.6f, pitch) : 0;
    engine->Volume = volume * std::sqrt(1 - low - high);

    const auto follow = [&](AudioSource* loop, float share, float pitchOfFile) {
        if (!loop) return;
        loop->Volume = volume * std::sqrt(share);
        loop->Pitch = pitch / pitchOfFile;
        if (engine->IsPlaying() == loop->IsPlaying()) return;
        if (!engine->IsPlaying()) return loop->Stop();
        loop->Play();
        StartApart(*loop);
    };
    follow(engineLow, low, LowPitch);
    follow(engineHigh, high, HighPitch);
}

void EngineSoundController::UseEngineOf(CarClass carClass, float topSpeed) {
    const std::string className(CarClassNames[static_cast<std::size_t>(carClass)]);
    GearBox = GearBoxes[className];
    // GearBoxes count speeds in shares of the top speed, and GearBox in hundreds of km/h.
    for (Curve::Key& key : GearBox.Keys) key.Time *= topSpeed / 100;
    const std::string name = "CAR_engine_" + className;
    const std::pair<AudioSource*, const char*> loops[] = {{engine, "_mid"}, {engineLow, "_low"}, {engineHigh, "_high"}};
    for (const auto& [loop, ending] : loops) {
        if (!loop) continue;
        const bool wasPlaying = loop->IsPlaying();
        loop->Clip = name + ending;
        if (wasPlaying) loop->Play();
    }
}

void EngineSoundController::PlayNOSBlast() {
    if (NOSBlast && SoundManager::SoundsEnabled()) NOSBlast->Play();
}

}  // namespace vexa
