#pragma once

#include <string>
#include <vector>

#include "engine/base/Math.h"
#include "engine/base/Ref.h"
#include "engine/scene/Component.h"

namespace engine {

// Moves its object, usually a camera, after its targets: behind them on their way, or at a fixed angle above
// them. It looks ahead of fast targets, leans into turns and shakes when told to.
class FollowCamera : public Component {
public:
    struct Target {
        Ref<Object> What;
        float HorizontalInfluence = 1;  // how much it counts for the x of the targets' middle
        float VerticalInfluence = 1;    // how much it counts for the z of that middle, which is up and down on a map
        Vector3 Offset;                 // from the object to the point that counts, along the world's axes
    };
    struct ShakePreset {
        float Strength = 0.3f;  // metres that the camera moves; for each 0.1 it also turns by a degree
        float Duration = 0.3f;  // seconds
        float Frequency = 22;   // radians a second
        static void Describe(auto& type) {
            type.Field("Strength", &ShakePreset::Strength);
            type.Field("Duration", &ShakePreset::Duration);
            type.Field("Frequency", &ShakePreset::Frequency);
        }
    };

    // Metres that the camera looks ahead of a target that moves left, right, up or down the picture.
    struct Focus {
        float Left = 0, Right = 0, Top = 0, Bottom = 0;
        float SpeedMultiplier = 1;  // at 2, the target counts as twice as fast as it is
        float HorizontalSmoothness = 0.5f, VerticalSmoothness = 0.5f;  // seconds until it looks there
        bool Progressive = true;                                       // looks further ahead with more speed
        bool MaintainInfluenceOnStop = false;                          // goes on looking there when the target stops

        static void Describe(auto& type) {
            type.Field("Left", &Focus::Left);
            type.Field("Right", &Focus::Right);
            type.Field("Top", &Focus::Top);
            type.Field("Bottom", &Focus::Bottom);
            type.Field("SpeedMultiplier", &Focus::SpeedMultiplier);
            type.Field("HorizontalSmoothness", &Focus::HorizontalSmoothness);
            type.Field("VerticalSmoothness", &Focus::VerticalSmoothness);
            type.Field("Progressive", &Focus::Progressive);
            type.Field("MaintainInfluenceOnStop", &Focus::MaintainInfluenceOnStop);
        }
    };

    std::vector<Target> Targets;  // filled by AddTarget
    // Metres from the targets' middle to the camera: right, up, forward.
    Vector3 Offset{0, 2.6f, -6.4f};
    bool TurnsWithTarget = true;    // Offset turns with the first target; false: it follows the world's axes
    float TurnSpeed = 5;            // how quickly it swings behind the target
    float TravelShare = 0.6f;       // 0: looks where the target points, 1: where it moves; in a drift, these differ
    float Stickiness = 12;          // how closely it keeps its distance
    float AimHeight = 1.2f;         // metres above the target, where it looks
    float Pitch = 0;                // degrees that it looks further down
    float Lean = 0.035f;            // degrees of roll for each degree a second of turning
    float LookIn = 0.07f;           // degrees that it looks into a turn, for each degree a second of turning
    float StretchPerSpeed = 0.02f;  // metres that it falls back, for each metre a second of speed; below 0 it closes up
    float StretchesTo = 100;        // metres a second; more speed changes its distance no further
    float Rumble = 0.012f;          // metres that it trembles when the target drives at RumbleSpeed
    float RumbleSpeed = 42;         // metres a second
    std::vector<std::string> GroundLayers;  // the camera stays above these, with the target in sight
    float Clearance = 0.9f;                 // metres above them
    Focus ForwardFocus;
    std::vector<ShakePreset> Shakes{{0.12f, 0.35f, 24}, {0.22f, 0.4f, 26}, {0.42f, 0.45f, 17}};

    void AddTarget(Object& target, float horizontalInfluence = 1, float verticalInfluence = 1, Vector3 offset = {});
    // The middle of the targets, by influence.
    Vector3 TargetPosition() const;
    // Where the camera goes.
    Vector3 PlannedPosition() const { return TargetPosition() + _fromTarget; }
    // Takes its place at once, without a glide.
    void Jump();
    static constexpr int LightShake = 0, FirmShake = 1, HeavyShake = 2;  // indices in Shakes
    void Shake(int preset);
    // Swings round the target by `degrees`, within `seconds`, and stays there.
    void SwingRound(float degrees, float seconds);
    // True once SwingRound was called, also after the camera has come round.
    bool HasSwung() const { return _swingTo != 0; }
    // The FollowCamera that was enabled last; null when there is none.
    static FollowCamera* Main();
    // Shakes Main; nothing happens without one.
    static void ShakeMain(int preset);

    void OnEnabled() override;
    void OnLateFrame() override;

    static void Describe(auto& type) {
        using F = FollowCamera;
        type.Field("Offset", &F::Offset);
        type.Field("TurnsWithTarget", &F::TurnsWithTarget);
        type.Field("TurnSpeed", &F::TurnSpeed);
        type.Field("TravelShare", &F::TravelShare);
        type.Field("Stickiness", &F::Stickiness);
        type.Field("AimHeight", &F::AimHeight);
        type.Field("Pitch", &F::Pitch);
        type.Field("Lean", &F::Lean);
        type.Field("LookIn", &F::LookIn);
        type.Field("StretchPerSpeed", &F::StretchPerSpeed);
        type.Field("StretchesTo", &F::StretchesTo);
        type.Field("Rumble", &F::Rumble);
        type.Field("RumbleSpeed", &F::RumbleSpeed);
        type.Field("GroundLayers", &F::GroundLayers);
        type.Field("Clearance", &F::Clearance);
        type.Field("ForwardFocus", &F::ForwardFocus);
        type.Field("Shakes", &F::Shakes);
    }

private:
    // In the functions below, `pace` is the target's speed over the ground, in metres a second.

    // Turns after the first target, `leader`. Returns where the camera wants to stand, from the target.
    Vector3 TurnBehind(const Object& leader, Vector3 velocity, float pace);
    // Works out how many metres aside and ahead of the target it looks.
    void LookAhead(Vector3 velocity, float pace);
    // Moves the shake on by a frame. Returns how far it takes the camera from its place.
    Vector3 AdvanceShake();
    // Takes the camera's place and turns to the target, with the ground and the speed in mind.
    void PlaceAndAim(Vector3 target, Vector3 shake, float pace);
    // How far the Rumble takes the camera from its place.
    Vector3 Tremble(float pace) const;
    // How much higher the camera must stand, so that the ground doesn't hide the target.
    float MissingHeight(Vector3 eye, Vector3 target) const;

    static inline Ref<FollowCamera> _main;
    Vector3 _fromTarget;               // from the target to the camera
    Vector3 _lastTarget;               // where the target was
    Vector2 _focus;                    // metres aside and ahead of the target, where it looks
    float _heading = 0, _turning = 0;  // degrees, degrees a second
    float _lift = 0;                   // metres, to see over the ground
    float _swingTo = 0;                // degrees
    float _swingDuration = 1;          // seconds
    float _swingElapsed = 0;           // seconds since the swing began, at most _swingDuration
    float _shakeStrength = 0, _shakeLeft = 0, _shakeDuration = 1, _shakeFrequency = 20;
    bool _placed = false;  // false: the next frame takes it to its place at once
};

}  // namespace engine
