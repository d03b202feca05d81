#include "engine/graphics/effects/Particles.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Time.h"
#include "engine/scene/Object.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Particles> registered("Particles");

void Particles::OnEnabled() {
    Listed::OnEnabled();
    _lastPosition = Owner().Position();
    _lastRotation = Owner().Rotation();
    if (PlaysAtStart) Play();
}

void Particles::OnDisabled() {
    Listed::OnDisabled();
    constexpr bool clear = true;
    Stop(clear);
}

void Particles::Play(Vector3 velocity) {
    _plays = true;
    _played = _due = 0;
    _lastPosition = Owner().Position();
    Emit(Settings.Burst, _lastPosition, velocity);
}

void Particles::Stop(bool clear) {
    _plays = false;
    if (clear) _alive.clear();
}

void Particles::GoOut(float seconds) {
    Stop();
    for (Particle& particle : _alive) particle.Life = std::min(particle.Life, particle.Age + seconds);
}

float Particles::Pick(const std::vector<float>& range) {
    return range.empty() ? 1 : _random.Range(range.front(), range.back());
}

void Particles::Emit(int count) { Emit(count, Owner().Position(), {}); }

void Particles::Emit(int count, Vector3 position, Vector3 velocity) {
    if (_alive.capacity() == 0) _alive.reserve(static_cast<std::size_t>(std::max(Settings.MaximumCount, 0)));
    const int room = Settings.MaximumCount - static_cast<int>(_alive.size());
    const Quaternion rotation = Owner().Rotation();
    // A jet that is about to end grows weaker: its particles fly slower and live shorter.
    const bool ebbs = !Settings.Loops && Settings.Ebb > 0;
    const float force = ebbs ? Clamp01((Settings.Duration - _played) / Settings.Ebb) : 1;
    for (int i = 0; i < std::min(count, room); ++i) {
        const Vector3 direction = PickDirection(), start = PickStart();
        Particle particle;
        particle.Position = position + rotation * start * Settings.Radius;
        particle.Velocity = rotation * direction * Pick(Settings.Speed) * force + velocity * Settings.InheritsVelocity;
        particle.Size = Pick(Settings.Size);
        particle.Life = std::max(Pick(Settings.Life) * force, 0.01f);
        particle.Angle = _random.Range(0.0f, 360.0f);
        particle.Spin = _random.Range(-Settings.Spin, Settings.Spin);
        if (!Settings.Tints.empty()) particle.Tint = _random.Pick(Settings.Tints);
        _alive.push_back(particle);
    }
}

// Picks a direction at most Spread degrees away from the z axis. All directions are equally likely when their `height`
// along this axis is drawn evenly: slices of a ball with the same height have the same surface.
Vector3 Particles::PickDirection() {
    const float lowest = std::cos(std::min(Settings.Spread, 180.0f) * DegreesToRadians);
    const float height = _random.Range(lowest, 1.0f), turn = _random.Range(0.0f, 2 * Pi);
    const float aside = std::sqrt(std::max(0.0f, 1 - height * height));
    return {aside * std::cos(turn), aside * std::sin(turn), height};
}

// Picks a place in the block in which particles start. It is given along the emitter's axes, in shares of Radius.
Vector3 Particles::PickStart() {
    Vector3 place{_random.Range(-1.0f, 1.0f), _random.Range(-1.0f, 1.0f), _random.Range(-1.0f, 1.0f)};
    const float fromMiddle = Lerp(Settings.Gap, 1.0f, std::abs(place.X));  // the gap in the middle stays empty
    place.X = std::copysign(fromMiddle, place.X);
    return place * Settings.Reach;
}

void Particles::OnLateFrame() {
    const float seconds = Time::Delta();
    if (seconds <= 0) return;
    Advance(seconds);
    const Vector3 position = Owner().Position();
    if (Settings.IsCarried) Carry(position, Owner().Rotation());
    if (_plays) {
        _played += seconds;
        if (!Settings.Loops && _played > Settings.Duration) _plays = false;
        // New particles get the speed with which the emitter goes from `from` to `position`. Carried particles get
        // none, because Carry moves them with the emitter.
        const Vector3 from = Settings.IsCarried ? position : _lastPosition;
        if (IsEmitting) EmitAlong(from, position, seconds);
    }
    _lastPosition = position;
}

// Moves and turns all particles as the emitter has moved and turned since the last frame.
void Particles::Carry(Vector3 position, Quaternion rotation) {
    const Quaternion turn = rotation * _lastRotation.Inverse();
    for (Particle& particle : _alive) {
        particle.Position = position + turn * (particle.Position - _lastPosition);
        particle.Velocity = turn * particle.Velocity;
    }
    _lastRotation = rotation;
}

// Spreads the new particles over the emitter's way in this frame. So a fast car leaves an even trail, not one cloud for
// each frame.
void Particles::EmitAlong(Vector3 from, Vector3 to, float seconds) {
    _due += Settings.Rate * seconds;
    const int count = static_cast<int>(_due);
    _due -= static_cast<float>(count);  // the rest waits for the next frame
    const Vector3 velocity = (to - from) / seconds;
    for (int i = 0; i < count; ++i) {
        // The particle is made after this share of the frame, and flies for the rest of it.
        const float share = (static_cast<float>(i) + _random.Value()) / static_cast<float>(count);
        const std::size_t before = _alive.size();
        Emit(1, Lerp(from, to, share), velocity);
        if (_alive.size() > before) Move(_alive.back(), (1 - share) * seconds);
    }
}

void Particles::Move(Particle& particle, float seconds) const {
    const float keeps = std::max(0.0f, 1 - Settings.Drag * seconds);
    particle.Age += seconds;
    particle.Velocity = Settings.Wind + (particle.Velocity - Settings.Wind) * keeps;
    particle.Velocity.Y -= Settings.Gravity * seconds;
    particle.Position += particle.Velocity * seconds;
    particle.Angle += particle.Spin * seconds;
}

void Particles::Advance(float seconds) {
    for (std::size_t i = 0; i < _alive.size();) {
        Move(_alive[i], seconds);
        if (_alive[i].Age < _alive[i].Life) {
            ++i;
            continue;
        }
        _alive[i] = _alive.back();
        _alive.pop_back();
    }
}

// Keeps a puff from hiding the object `KeepsVisible`: the closer the line from the camera to the puff passes the
// object's middle, the more transparent is the puff. Here, the object is a ball of radius 1 around the origin.
float Particles::KeptOpacity(Vector3 eye, Vector3 puff) {
    constexpr float Thinnest = 0.02f;  // the least share of its opacity that a puff keeps
    constexpr float Covers = 1.3f;     // the line's distance from the middle up to which the puff is thinnest
    constexpr float Clears = 1.7f;     // the distance from which on the puff keeps all its opacity
    const Vector3 sight = puff - eye;
    const float fromMiddle = Length(Cross(eye, sight)) / std::max(Length(sight), 0.001f);
    return Lerp(Thinnest, 1.0f, SmoothStep(0, 1, (fromMiddle - Covers) / (Clears - Covers)));
}

// `life` tells how much of its life a particle has lived, from 0 to 1.
Color Particles::ColorAt(float life) const {
    const std::vector<Color>& colors = Settings.ColorOverLife;
    if (colors.empty()) return {};
    const float at = Clamp01(life) * static_cast<float>(colors.size() - 1);
    const std::size_t before = std::min(static_cast<std::size_t>(at), colors.size() - 1);
    const std::size_t after = std::min(before + 1, colors.size() - 1);
    return Lerp(colors[before], colors[after], at - static_cast<float>(before));
}

}  // namespace engine
