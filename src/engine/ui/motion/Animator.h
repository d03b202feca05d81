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

// Changes one property of one object over time. `Path` leads from the animator's object to the object that is changed.
// `Property` is "Scale", "Rotation", "Position" or "Active" of that object (with ".X" and so on for one number), or a
// described field of one of its components: "CanvasGroup.Alpha", "Image.Tint.A", "Rect.Position.Y".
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

// Calls a registered function (see Call.h) when a state has played for `Time` seconds.
struct AnimationEvent {
    float Time = 0;
    std::string Call;

    static void Describe(auto& type) {
        type.Field("Time", &AnimationEvent::Time);
        type.Field("Call", &AnimationEvent::Call);
    }
};

// One movement that an animator can play. Its times, also those of its tracks and events, are seconds at a Speed of 1.
struct AnimationState {
    float Seconds = 1;  // the length of the state
    float Speed = 1;
    bool Loop = false;
    // The state that follows at the end. Without one, the last values are held.
    std::string Next;
    // Names of triggers, and the state to which each of them leads from this state.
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

// Plays movements that a template describes: its states. It plays one state at a time.
class Animator : public Component {
public:
    std::map<std::string, AnimationState> States;  // by their names
    // The state at the start; none when empty.
    std::string First;
    // Names of triggers, and the state to which each of them leads, whatever state is playing. For the same trigger,
    // the `On` of the playing state comes first.
    std::map<std::string, std::string> On;
    // Not slowed or stopped by the time scale.
    bool Unscaled = false;
    // When this is set, all animators that begin with the same loop show the same moment of it, whenever they began.
    bool InStep = false;
    float Speed = 1;

    // Sets a trigger, which waits until a state answers to it.
    void SetTrigger(std::string_view name);
    void ResetTrigger(std::string_view name);
    void Play(std::string_view state, float fromSeconds = 0);
    const std::string& State() const { return _state; }
    // False before the first state, and after the end of a state that neither loops nor leads to another one.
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
    // The moment of the state `First` that all animators with InStep show now, in seconds.
    float CommonMoment() const;
    void FollowTriggers();
    void Bind(const AnimationState& state);
    void Show(const AnimationState& state);
    // Calls the events of the state that lie after `from`, up to and including `to`, in seconds.
    void TellEvents(const AnimationState& state, float from, float to);

    std::string _state;
    std::vector<PropertyPath> _bound;  // one for each track of the state
    std::vector<std::string> _triggers;
    float _time = 0;        // seconds since the state began
    bool _isEnded = false;  // the state has reached its end, and its last values are held
};

}  // namespace engine
