/*
 * Puts the given words into the busy screen's text, if one is set.
 */
#include "spare/core/StateBusy.h"

#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<StateBusy> registered("StateBusy");

void StateBusy::SetText(std::string_view busyText) {
    if (BusyText) BusyText->Value = busyText;
}

}  // namespace vexa
