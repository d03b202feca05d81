/*
 * Closes a pre-race panel by handing its race to OnPanelClose.
 */
#include "race/flow/PreRacePanelBase.h"

#include "core/values/OrvelDebug.h"
#include "engine/scene/Call.h"

namespace vexa {

// A call through this member pointer is virtual, so a derived panel's override runs.
static RegisterCall<&PreRacePanelBase::ButtonCloseClicked> closes("PreRacePanel.ButtonCloseClicked");

void PreRacePanelBase::ButtonCloseClicked() {
    if (OnPanelClose)
        OnPanelClose(_race);
    else
        OrvelDebug::Log("PanelCloseAction not assigned");
}

}  // namespace vexa
