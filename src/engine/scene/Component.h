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

// A piece of behaviour on an object. A component gets only those calls that its type overrides. The overrides must be
// public, because Object::Add looks for them. Each call reaches the components in the order in which they were made.
//
// To be used in templates, a type lists its fields in `Describe`, and is registered beside its code:
// `static RegisterComponent<DriftScore> registered("DriftScore");`
class Component : public Entity {
public:
    // Called as soon as the component is on its object. A component from a template has to wait until the template's
    // whole tree is built.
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

    // The name of its object. In the log, it stands for the component.
    const std::string& Name() const;

    // Runs the routine's first part at once. The routine ends for good when the object is deactivated or destroyed.
    RoutineHandle Start(Routine routine);
    void Stop(RoutineHandle routine);
    void StopAllRoutines();
    // Runs `call` when `seconds` of game time have passed.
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
