#include "engine/ui/motion/Animator.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Log.h"
#include "engine/base/Time.h"
#include "engine/scene/Call.h"
#include "engine/scene/Template.h"

namespace engine {

static RegisterComponent<Animator> registered("Animator");

// TellEvents leaves out an event that lies exactly at `from`. To call that event, too, TellEvents gets a `from` that is
// this many seconds earlier.
static constexpr float Instant = 0.0001f;

void Animator::OnEnabled() {
    if (First.empty()) return;
    if (InStep)
        Play(First, CommonMoment());  // each time: while this animator was disabled, the others have gone on
    else if (_state.empty())
        Play(First);
}

// Animators that play in step take their moment from the clock alone. So all of them show the same moment.
float Animator::CommonMoment() const {
    const auto state = States.find(First);
    if (state == States.end() || state->second.Seconds <= 0) return 0;
    const double now = Unscaled ? Time::UnscaledNow() : Time::Now();
    return static_cast<float>(std::fmod(now * Speed * state->second.Speed, state->second.Seconds));
}

void Animator::SetTrigger(std::string_view name) {
    if (std::find(_triggers.begin(), _triggers.end(), name) == _triggers.end()) _triggers.emplace_back(name);
}

void Animator::ResetTrigger(std::string_view name) { std::erase(_triggers, name); }

bool Animator::IsPlaying() const { return !_state.empty() && !_isEnded; }

void Animator::Play(std::string_view name, float fromSeconds) {
    const auto state = States.find(std::string(name));
    if (state == States.end()) {
        LogError(Name() + ": no animation is called \"" + std::string(name) + "\"");
        return;
    }
    _state = state->first;
    _time = fromSeconds;
    _isEnded = false;
    Bind(state->second);
    Show(state->second);
    TellEvents(state->second, fromSeconds - Instant, fromSeconds);
}

void Animator::Bind(const AnimationState& state) {
    _bound.clear();
    for (const AnimationTrack& track : state.Tracks) {
        PropertyPath path;
        if (Object* target = Owner().Find(track.Path))
            path.Bind(*target, track.Property);
        else
            LogError(Name() + ": nothing to animate stands at \"" + track.Path + "\"");
        _bound.push_back(std::move(path));
    }
}

void Animator::FollowTriggers() {
    for (const std::string& trigger : std::vector(_triggers)) {  // a copy: ResetTrigger changes the list
        const auto state = States.find(_state);
        // A rule of the present state for this trigger comes before the rule for all states.
        const std::map<std::string, std::string>* sources[] = {state == States.end() ? nullptr : &state->second.On,
                                                               &On};
        for (const auto* source : sources) {
            if (!source) continue;
            const auto next = source->find(trigger);
            if (next == source->end()) continue;
            ResetTrigger(trigger);
            Play(next->second);
            break;
        }
    }
}

void Animator::Show(const AnimationState& state) {
    for (std::size_t i = 0; i < std::min(_bound.size(), state.Tracks.size()); ++i)
        if (!state.Tracks[i].Values.Keys.empty()) _bound[i].Set(state.Tracks[i].Values.At(_time));
}

void Animator::TellEvents(const AnimationState& state, float from, float to) {
    const Ref<Object> owner = &Owner();
    for (const AnimationEvent& event : state.Events) {
        if (!owner) return;  // the call before has destroyed the object
        if (event.Time > from && event.Time <= to) Call(*owner, event.Call);
    }
}

void Animator::OnFrame() {
    FollowTriggers();
    const auto found = States.find(_state);
    if (found == States.end() || _isEnded) return;
    const AnimationState& state = found->second;
    const float before = _time;
    const float reached = before + (Unscaled ? Time::UnscaledDelta() : Time::Delta()) * Speed * state.Speed;
    const bool isAtEnd = reached >= state.Seconds, startsOver = isAtEnd && state.Loop;
    _isEnded = isAtEnd && !state.Loop;
    const float playedUntil = std::min(reached, state.Seconds);
    if (startsOver)
        _time = state.Seconds > 0 ? std::fmod(reached, state.Seconds) : 0;
    else
        _time = playedUntil;
    Show(state);

    // Each call may destroy this animator or send it to another state.
    const std::string name = _state, next = state.Next;
    const Ref<Animator> self = this;
    TellEvents(state, before, playedUntil);
    if (self && startsOver && _state == name) TellEvents(state, -Instant, _time);
    if (self && _isEnded && _state == name && !next.empty()) Play(next);
}

}  // namespace engine
