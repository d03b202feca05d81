/*
 * Switches to a scene of its own and puts up an error popup there, whose acknowledgement quits the
 * program.
 */
#include "core/flow/StartTrouble.h"

#include "core/flow/TransitionManager.h"
#include "core/popups/PopupNotification.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"

namespace vexa {

static constexpr const char* TroubleScene = "StartTrouble";

void ShowStartTrouble(const char* title, const char* message, const std::string& reason) {
    // The lambda copies `reason` but keeps `title` and `message` as bare pointers, so those two
    // must live until it has run, as literals do.
    World::Instance().LoadScene(TroubleScene, [title, message, reason] {
        // The curtain would cover the message.
        if (TransitionManager* transition = TransitionManager::Instance()) transition->SetCanvasEnabled(false);
        PopupNotificationContent content;
        content.Type = PopupNotifications::Error;
        content.Title = Localization::Translate(title);
        content.Message = Localization::Translate(message) + (reason.empty() ? "" : "\n\n" + reason);
        content.AcknowledgementAction = &Application::Quit;
        // Without a popup there is no button to quit with, so the program ends at once.
        if (!ShowPopupNotification(std::move(content))) Application::Quit();
    });
}

}  // namespace vexa
