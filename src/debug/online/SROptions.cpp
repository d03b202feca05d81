/*
 * Passes the developers' buttons on to `Stats`, either by flipping a flag that it reads in its
 * next frame or by calling its debug methods; without a `Stats`, a button does nothing.
 */
#include "debug/online/SROptions.h"

#include "debug/online/Stats.h"
#include "engine/scene/Call.h"

namespace vexa {

static RegisterComponent<SROptions> registered("SROptions");
static RegisterCall<&SROptions::ToggleInfo> info("SROptions.ToggleInfo");
static RegisterCall<&SROptions::ToggleLog> log("SROptions.ToggleLog");
static RegisterCall<&SROptions::DropLink> drop("SROptions.DropLink");
static RegisterCall<&SROptions::FailLink> fail("SROptions.FailLink");

// `Stats` is the developers' panel about the link to the relay.
void SROptions::ToggleInfo() {
    if (Stats* stats = Stats::Instance()) stats->IsInfoActive = !stats->IsInfoActive;
}
void SROptions::ToggleLog() {
    // While the panel is hidden, this has no visible effect yet: `Stats` applies it once the panel
    // is shown.
    if (Stats* stats = Stats::Instance()) stats->IsLogActive = !stats->IsLogActive;
}
void SROptions::DropLink() {
    if (Stats* stats = Stats::Instance()) stats->DebugDisconnect();
}
void SROptions::FailLink() {
    if (Stats* stats = Stats::Instance()) stats->DebugConnectionFailed();
}

}  // namespace vexa
