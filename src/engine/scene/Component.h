#pragma once

#include <cstdint>
#include <functional>
#include <string>

#include "engine/base/Ref.h"
#include "engine/scene/Routine.h"

namespace engine {

class Object;
class Collider;
struct Contact;

// A piece of behaviour on an object. A component overrides the calls that it wants, as public members, and gets only
// those. Components get a call in the order in which they were made.
//
// A type that templates name lists its fields in `Describe` and registers beside its code:
// `static RegisterComponent<DriftScore> registered("DriftScore");`
class Component : public Entity {
public:
    // As soon as the component is on its object (from a template: when the template's whole tree is built).
    virtual void OnCreated() {}
    // Each time the component becomes active; the first time right after OnCreated, if it is active then.
    virtual void OnEnabled() {}
    virtual void OnDisabled() {}
    // Once, before the component's first frame.
    virtual void OnStart() {}
    // Takes what has come from the net, before the frame's steps.
    virtual void OnReceive() {}
    virtual void OnFixedStep() {}
    virtual void OnFrame() {}
    virtual void OnLateFrame() {}
    virtual void OnDestroyed() {}

    virtual void OnTriggerEntered(Collider&) {}
    virtual void OnCollisionStarted(const Contact&) {}
    // The application went to the background (true) or came back.
    virtual void OnPaused(bool) {}
    // The window has got the keyboard (true) or lost it.
    virtual void OnFocused(bool) {}

    Object& Owner() const { return *_owner; }
    bool Enabled() const { return _enabled; }
    void SetEnabled(bool enabled);
    // Enabled, on an object that is active together with all its parents.
    bool IsActive() const;

    // The object's name: what log lines call this component.
    const std::string& Name() const;

    // Runs the routine's first part at once. The routine ends for good when the object is deactivated or destroyed.
    RoutineHandle Start(Routine routine);
    void Stop(RoutineHandle routine);
    void StopAllRoutines();
    // Calls back after so many seconds of game time.
    RoutineHandle After(float seconds, std::function<void()> call);

    static void Describe(auto&) {}

protected:
    Component() = default;

private:
    friend class Object;
    friend class World;
    friend class CreationBatch;
    // Calls OnCreated and, when the component is active, OnEnabled.
    void Create();
    // Calls OnEnabled or OnDisabled if the component has become active or inactive since the last time.
    void UpdateRunning();

    Object* _owner = nullptr;  // null only until the component stands on its object
    std::uint32_t _hooks = 0;  // which calls the type overrides
    bool _enabled = true;
    bool _running = false;  // OnEnabled was called last, not OnDisabled
    bool _started = false;
    bool _created = false;
};

}  // namespace engine
