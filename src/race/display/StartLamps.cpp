#include "race/display/StartLamps.h"

namespace vexa {

static RegisterComponent<StartLamps> registered("StartLamps");

void StartLamps::GoOut() {
    for (StartLamps* lamps : World::Instance().FindAll<StartLamps>()) lamps->Owner().SetActive(false);
}

}  // namespace vexa
