#pragma once

#include <map>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/Curve.h"
#include "engine/base/text/Describe.h"
#include "engine/scene/Component.h"
#include "engine/scene/PropertyPath.h"

namespace engine {

// One value over time. `Path` leads from the animator's object to the changed one. `Property` is "Scale",
// "Rotation", "Position" or "Active" of the object (with ".X" and so on for one number), or a described field of
// one of its components: "CanvasGroup.Alpha", "Image.Tint.A", "Rect.Position.Y".
struct AnimationTrack {
    std::string Path;
    std::string Property;
    Curve Values;

    static void Describe(auto& type) {
        type.Field("Path", &AnimationTrack::Path);
        type.Field("Property", &AnimationTrack::Property);
        type.Field("Values", &AnimationTrack::Values);
    }
};

// Calls a registered function (see Call.h) at its moment.
struct AnimationEvent {
    float Time = 0;  // seconds after the state's start
    std::string Call;

    static void Describe(auto& type) {
        type.Field("Time", &AnimationEvent::Time);
        type.Field("Call", &AnimationEvent::Call);
    }
};

struct AnimationState {
    float Seconds = 1;  // the length of the state
    float Speed = 1;
    bool Loop = false;
    // The state that follows at the end. Without one, the last values are held.
    std::string Next;
    // Trigger -> state.
    std::map<std::string, std::string> On;
    std::vector<AnimationTrack> Tracks;
    std::vector<AnimationEvent> Events;

    static void Describe(auto& type) {
        type.Field("Seconds", &AnimationState::Seconds);
        type.Field("Speed", &AnimationState::Speed);
        type.Field("Loop", &AnimationState::Loop);
        type.Field("Next", &AnimationState::Next);
        type.Field("On", &AnimationState::On);
        type.Field("Tracks", &AnimationState::Tracks);
        type.Field("Events", &AnimationState::Events);
    }
};

// Plays authored movements by name.
class Animator : public Component {
public:
    std::map<std::string, AnimationState> States;
    // The state at the start; none when empty.
    std::string First;
    // Trigger -> state, from any state.
    std::map<std::string, std::string> On;
    // Not slowed or stopped by the time scale.
    bool Unscaled = false;
    // All animators that play the same loop show the same moment of it, whenever they began.
    bool InStep = false;
    float Speed = 1;

    // Sets a trigger, which waits until a state answers to it.
    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);
    void Play(std::string_view state, float fromSeconds = 0);
    const std::string& State() const { return _state; }
    bool IsPlaying() const;

    void OnEnabled() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("States", &Animator::States);
        type.Field("First", &Animator::First);
        type.Field("On", &Animator::On);
        type.Field("Unscaled", &Animator::Unscaled);
        type.Field("InStep", &Animator::InStep);
        type.Field("Speed", &Animator::Speed);
    }

private:
    float CommonMoment() const;
    void FollowTriggers();
    void Bind(const AnimationState& state);
    void Show(const AnimationState& state);
    // Calls the events after `from`, up to `to`.
    void TellEvents(const AnimationState& state, float from, float to);

    std::string _state;
    std::vector<PropertyPath> _bound;  // one for each track of the state
    std::vector<std::string> _triggers;
    float _time = 0;
    bool _isEnded = false;
};

}  // namespace engine
