/*
 * Registers the component and its three methods under fixed names, through which the curtain's
 * animation reaches them; a changed string here breaks that link.
 */
#include "core/flow/TransitionAnimationEvents.h"

#include "engine/scene/Call.h"

namespace vexa {

using Events = TransitionAnimationEvents;
static RegisterComponent<Events> registered("TransitionAnimationEvents");
static RegisterCall<&Events::OnExpandComplete> expandCall("TransitionAnimationEvents.OnExpandComplete");
static RegisterCall<&Events::OnCloseComplete> closeCall("TransitionAnimationEvents.OnCloseComplete");
static RegisterCall<&Events::ShowLoadingMask> maskCall("TransitionAnimationEvents.ShowLoadingMask");

}  // namespace vexa
