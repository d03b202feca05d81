/*
 * Turns changes of a component's state into calls of its hooks, and hands its routines to the
 * RoutineRunner. Create and SetEnabled both end in UpdateRunning, which compares the state that
 * should hold with _running and calls a hook only when they differ. The hooks run inside Guarded,
 * so a std::exception from OnCreated doesn't keep OnEnabled from being called.
 */
#include "engine/scene/Component.h"

#include "engine/base/Log.h"
#include "engine/scene/Guarded.h"
#include "engine/scene/Object.h"
#include "engine/scene/RoutineRunner.h"
#include "engine/scene/World.h"

namespace engine {

void Component::SetEnabled(bool enabled) {
    _enabled = enabled;
    UpdateRunning();
}

bool Component::IsActive() const { return _enabled && _owner && _owner->IsActive(); }

const std::string& Component::Name() const { return _owner->Name; }

void Component::Create() {
    _created = true;
    Guarded(*this, [](Component& self) { self.OnCreated(); });
    UpdateRunning();
}

void Component::UpdateRunning() {
    const bool running = _created && IsActive();
    if (running == _running) return;
    // Set before the hook runs, because the hook may switch the component again. If OnEnabled
    // disables it, the nested call finds true here, runs OnDisabled and leaves false, so the
    // component isn't queued for OnStart below.
    _running = running;
    Guarded(*this, [running](Component& self) { running ? self.OnEnabled() : self.OnDisabled(); });
    if (_running && !_started) World::Instance()._new.push_back(this);  // World::StartNew will call its OnStart
}

RoutineHandle Component::Start(Routine routine) {
    if (!_owner->IsActive() || _owner->_destroyed) {
        LogWarning(Name() + ": a routine can't start on an inactive or destroyed object");
        return {};
    }
    return RoutineRunner::Instance().Start(*this, std::move(routine));
}

void Component::Stop(RoutineHandle routine) { RoutineRunner::Instance().Stop(routine); }

void Component::StopAllRoutines() { RoutineRunner::Instance().StopAll(*this); }

// The parameters are taken by value because the coroutine's frame must own them while it waits.
static Routine CallAfter(float seconds, std::function<void()> call) {
    co_await Seconds(seconds);
    call();
}

RoutineHandle Component::After(float seconds, std::function<void()> call) {
    return Start(CallAfter(seconds, std::move(call)));
}

}  // namespace engine
