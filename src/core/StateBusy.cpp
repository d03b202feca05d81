/*
 * Writes the busy text into its label, or does nothing without a label.
 */
#include "core/StateBusy.h"

#include "engine/ui/Text.h"

namespace vexa {

static RegisterComponent<StateBusy> registered("StateBusy");

void StateBusy::SetText(std::string_view busyText) {
    if (BusyText) BusyText->Value = busyText;
}

}  // namespace vexa
