/*
 * A click shows the notification for the button's key, or nothing when no panel exists.
 */
#include "core/TooltipButtonScript.h"

#include "core/InGameNotificationPanel.h"
#include "engine/Call.h"

namespace vexa {

static RegisterComponent<TooltipButtonScript> registered("TooltipButtonScript");
// This name is a separate string: renaming the method leaves it unchanged.
static RegisterCall<&TooltipButtonScript::OnTooltipButtonClick> clickCall("TooltipButtonScript.Show");

void TooltipButtonScript::OnTooltipButtonClick() {
    if (auto* panel = InGameNotificationPanel::Instance()) panel->ShowTranslatedNotification(TooltipKey, ShowTime);
}

}  // namespace vexa
