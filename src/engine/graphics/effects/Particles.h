#pragma once

#include <cstdint>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/base/Random.h"
#include "engine/graphics/Material.h"
#include "engine/scene/Listed.h"

namespace engine {

// What an effect looks like, as its file in content/ says it.
struct ParticleSettings {
    float Rate = 20;  // new particles each second
    int Burst = 0;    // new particles that each Play adds at once
    int MaximumCount = 1000;
    bool Loops = true;               // else emission ends after Duration
    float Duration = 1;              // seconds
    float Ebb = 0;                   // last seconds of Duration, in which new particles fly slower and slower
    std::vector<float> Life{1, 1};   // seconds, from and to
    std::vector<float> Size{1, 1};   // metres at the start, from and to
    std::vector<float> Speed{1, 1};  // metres a second along the emitter's z axis, from and to
    float Spread = 20;               // degrees around that axis; 180 is all round
    // Particles start in a block around the emitter. Its sides lie Radius times Reach from its middle.
    float Radius = 0;            // metres
    Vector3 Reach{1, 1, 1};      // along the emitter's axes
    float Gap = 0;               // share of the block's width, along the x axis, that stays empty in the middle
    bool IsCarried = false;      // particles move and turn with the emitter, as a flame does with its pipe
    float InheritsVelocity = 0;  // share of the emitter's velocity that new particles take over
    Vector3 Wind;                // metres a second; without Drag it moves nothing
    float Gravity = 0;           // metres a second squared, downwards
    float Drag = 0;              // share of the speed that is lost each second
    float Spin = 0;              // degrees a second, either way round
    Curve SizeOverLife{{0, 1}, {1, 1}};
    // Draws each particle higher, by this share of its radius: so the ground doesn't cut off a puff that grows.
    float Rise = 0;
    std::vector<Color> ColorOverLife{Color{1, 1, 1, 1}, Color{1, 1, 1, 0}};  // evenly spaced
    std::vector<Color> Tints;  // each particle is dyed in one of these, as confetti is; empty: all are alike
    float Softness = 1;        // 1 a soft puff, 0 a sharp disc, below 0 a sharp chip with faces
    bool IsRagged = false;     // torn like smoke
    bool IsPaper = false;      // a flat sheet that turns over as it falls
    float Lit = 1;             // how much light and shade change its colour; with 0 it glows in the dark
    // Above 0, a particle is drawn as a streak, as sparks and rain are. The streak is as long as the way that the
    // particle flies in this many seconds.
    float Stretch = 0;
    Blend Blending = Blend::Alpha;

    static void Describe(auto& type) {
        type.Field("Rate", &ParticleSettings::Rate);
        type.Field("Burst", &ParticleSettings::Burst);
        type.Field("MaximumCount", &ParticleSettings::MaximumCount);
        type.Field("Loops", &ParticleSettings::Loops);
        type.Field("Duration", &ParticleSettings::Duration);
        type.Field("Ebb", &ParticleSettings::Ebb);
        type.Field("Life", &ParticleSettings::Life);
        type.Field("Size", &ParticleSettings::Size);
        type.Field("Speed", &ParticleSettings::Speed);
        type.Field("Spread", &ParticleSettings::Spread);
        type.Field("Radius", &ParticleSettings::Radius);
        type.Field("Reach", &ParticleSettings::Reach);
        type.Field("Gap", &ParticleSettings::Gap);
        type.Field("IsCarried", &ParticleSettings::IsCarried);
        type.Field("InheritsVelocity", &ParticleSettings::InheritsVelocity);
        type.Field("Wind", &ParticleSettings::Wind);
        type.Field("Gravity", &ParticleSettings::Gravity);
        type.Field("Drag", &ParticleSettings::Drag);
        type.Field("Spin", &ParticleSettings::Spin);
        type.Field("SizeOverLife", &ParticleSettings::SizeOverLife);
        type.Field("Rise", &ParticleSettings::Rise);
        type.Field("ColorOverLife", &ParticleSettings::ColorOverLife);
        type.Field("Tints", &ParticleSettings::Tints);
        type.Field("Softness", &ParticleSettings::Softness);
        type.Field("IsRagged", &ParticleSettings::IsRagged);
        type.Field("IsPaper", &ParticleSettings::IsPaper);
        type.Field("Lit", &ParticleSettings::Lit);
        type.Field("Stretch", &ParticleSettings::Stretch);
        type.Field("Blending", &ParticleSettings::Blending);
    }
};

struct Particle {
    Vector3 Position, Velocity;
    float Size = 1;             // at the start
    float Angle = 0, Spin = 0;  // degrees, degrees a second
    float Age = 0, Life = 1;    // seconds
    Color Tint;
};

// Smoke, dust, sparks: many small sprites that live for a moment. They stay in the world when the emitter moves on,
// unless they are carried.
class Particles : public Listed<Particles> {
public:
    ParticleSettings Settings;
    bool PlaysAtStart = true;
    // False holds back new particles, while the effect goes on playing. Burst and Emit still add theirs.
    bool IsEmitting = true;
    float Opacity = 1;  // of all particles; at 0 nothing is drawn
    // An object that the particles mustn't hide: a particle between it and the camera is drawn nearly transparent. The
    // object is taken for an egg around its origin, and its scale gives the three radii of the egg.
    Ref<Object> KeepsVisible;

    // Starts to emit, with a burst. `velocity` is the velocity of the thing that sets off the burst, such as a car that
    // hits a wall. The particles of the burst take over a share of it: see InheritsVelocity.
    void Play(Vector3 velocity = {});
    // Emits no more. What lives dies out; with `clear` it is gone at once.
    void Stop(bool clear = false);
    // Emits no more. The particles that live now die within `seconds`.
    void GoOut(float seconds);
    void Emit(int count);
    // Playing, or something still lives.
    bool IsPlaying() const { return _plays || !_alive.empty(); }
    void SetStartSize(float from, float to) { Settings.Size = {from, to}; }

    const std::vector<Particle>& Alive() const { return _alive; }
    std::vector<Particle>& Alive() { return _alive; }

    void OnEnabled() override;
    void OnDisabled() override;
    void OnLateFrame() override;

    // Returns the share of its opacity that a particle keeps, so that it doesn't hide the object `KeepsVisible` from
    // the camera. `eye` is the place of the camera, and `puff` the place of the particle. Both are given in the axes
    // and the scale of the object, in which its egg is a ball of radius 1.
    static float KeptOpacity(Vector3 eye, Vector3 puff);
    // The colour of a particle at that point of its life, 0..1.
    Color ColorAt(float life) const;

    static void Describe(auto& type) {
        type.Field("Settings", &Particles::Settings);
        type.Field("PlaysAtStart", &Particles::PlaysAtStart);
        type.Field("IsEmitting", &Particles::IsEmitting);
    }

private:
    void Emit(int count, Vector3 position, Vector3 velocity);
    Vector3 PickDirection();
    Vector3 PickStart();
    // Adds the new particles of a frame, spread along the way that the emitter has gone.
    void EmitAlong(Vector3 from, Vector3 to, float seconds);
    void Advance(float seconds);                        // moves all particles, and removes those whose life is over
    void Carry(Vector3 position, Quaternion rotation);  // lets all particles follow the emitter
    void Move(Particle& particle, float seconds) const;
    float Pick(const std::vector<float>& range);

    std::vector<Particle> _alive;
    Random _random{7};
    Vector3 _lastPosition;
    Quaternion _lastRotation;
    float _played = 0;  // seconds since Play
    float _due = 0;     // particles to emit; what is less than a whole one waits for the next frame
    bool _plays = false;
};

}  // namespace engine
