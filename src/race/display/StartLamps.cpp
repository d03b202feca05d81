/*
 * Switches the lamps of every StartLamps in the world together, so callers need no reference to
 * one.
 */
#include "race/display/StartLamps.h"

namespace vexa {

static RegisterComponent<StartLamps> registered("StartLamps");

void StartLamps::Show(std::size_t red, bool isGreen) {
    const std::vector<Object*>& lamps = Red->Children();
    // Lights the first `red` children and darkens the others: 2 lights lamps 0 and 1, and 0 lights
    // none.
    for (std::size_t i = 0; i < lamps.size(); ++i) lamps[i]->SetActive(i < red);
    Green->SetActive(isGreen);
}

void StartLamps::ShowRed(std::size_t lit) {
    for (StartLamps* lamps : World::Instance().FindAll<StartLamps>()) lamps->Show(lit, /*isGreen=*/false);
}

void StartLamps::ShowGreen() {
    for (StartLamps* lamps : World::Instance().FindAll<StartLamps>()) lamps->Show(0, /*isGreen=*/true);
}

}  // namespace vexa
