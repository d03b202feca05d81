#pragma once

#include "core/flow/EventManager.h"
#include "core/flow/StateManager.h"

namespace vexa {

class MainController;

// Root of a scene: owns its stack of states, drives the active one and hands it the back key. Each scene
// has exactly one, and the main controller initialises it after the load.
class BaseController : public StateManager {
public:
    Ref<vexa::MainController> MainController;

    // The scene's event bus.
    vexa::EventManager& EventManager();

    // Does the slow part of Initialize's work in advance, while a curtain covers the screen. The work is spread over
    // many frames, so that the curtain goes on moving. When nobody can see the curtain, this isn't called, and
    // Initialize does all the work.
    virtual Routine Prepare(vexa::MainController&) { co_return; }
    // Starts the scene. Overrides call this one first.
    virtual void Initialize(vexa::MainController& mainController);

    void OnFrame() override;
    void OnFixedStep() override;
    void OnLateFrame() override;

private:
    Ref<vexa::EventManager> _eventManager;
};

// The event bus on that object. When it has none, one is added, with a warning that names the owner.
EventManager& FindOrAddEventManager(Object& object, const std::string& ownerName);

}  // namespace vexa
