#include "debug/sandbox/SandboxButton.h"

#include "core/flow/MainController.h"
#include "debug/sandbox/SandboxPrefabHolder.h"
#include "engine/scene/Call.h"

namespace vexa {

static RegisterComponent<SandboxButton> registered("SandboxButton");
static RegisterCall<&SandboxButton::ButtonOnClick> clicked("SandboxButton.ButtonOnClick");

void SandboxButton::SetButtonName(const std::string& name) {
    if (inspTrackNameLabel) inspTrackNameLabel->Value = name;
}

void SandboxButton::ButtonOnClick() {
    // The holder takes this button's test ground along into the sandbox scene.
    if (SandboxPrefabHolder* holder = SandboxPrefabHolder::Instance()) holder->selection = selection;
    if (MainController* main = MainController::Instance()) main->SwitchToSandboxScene();
}

}  // namespace vexa
