/*
 * Drives the scene's states in each kind of step, and passes a back press on only while no popup
 * is open.
 */
#include "core/flow/BaseController.h"

#include "core/flow/MainController.h"
#include "core/popups/PopUpManager.h"
#include "core/widgets/BackKey.h"

namespace vexa {

static RegisterComponent<BaseController> registered("BaseController");

EventManager& FindOrAddEventManager(Object& object, const std::string& ownerName) {
    if (auto* known = object.Get<EventManager>()) return *known;
    LogWarning("No EventManager-component on " + ownerName + ". Created one");
    return object.Add<EventManager>();
}

EventManager& BaseController::EventManager() {
    // Looked up on first use, and again if the reference has become empty.
    if (!_eventManager) _eventManager = &FindOrAddEventManager(Owner(), Name());
    return *_eventManager.Get();
}

void BaseController::Initialize(vexa::MainController& mainController) { MainController = &mainController; }

void BaseController::OnFrame() {
    UpdateState();
    const PopUpManager* popups = PopUpManager::Instance();
    // Read after UpdateState, so a change made there counts in this frame. Without a manager, no
    // popup counts as open.
    const bool isPopupOpen = popups && popups->PopupsActive;
    if (!isPopupOpen && BackKey::WentDown()) {
        // Taken before the call, so code that OnBackPressed runs finds WentDown false.
        BackKey::Take();
        OnBackPressed();
    }
}

void BaseController::OnFixedStep() { FixedUpdateState(); }

void BaseController::OnLateFrame() { LateUpdateState(); }

}  // namespace vexa
