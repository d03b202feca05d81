/*
 * Lets a scene call by the name "TooltipButtonScript.Show" put the component's own text into the
 * notification panel; without a panel, the click does nothing.
 */
#include "core/popups/TooltipButtonScript.h"

#include "core/popups/InGameNotificationPanel.h"
#include "engine/scene/Call.h"

namespace vexa {

static RegisterComponent<TooltipButtonScript> registered("TooltipButtonScript");
static RegisterCall<&TooltipButtonScript::OnTooltipButtonClick> clickCall("TooltipButtonScript.Show");

void TooltipButtonScript::OnTooltipButtonClick() {
    if (auto* panel = InGameNotificationPanel::Instance()) panel->ShowTranslatedNotification(TooltipKey, ShowTime);
}

}  // namespace vexa
