#include "race/display/StartLamps.h"

namespace vexa {

static RegisterComponent<StartLamps> registered("StartLamps");

void StartLamps::Show(std::size_t red, bool green) {
    const std::vector<Object*>& lamps = Red->Children();
    for (std::size_t i = 0; i < lamps.size(); ++i) lamps[i]->SetActive(i < red);
    Green->SetActive(green);
}

void StartLamps::ShowRed(std::size_t lit) {
    for (StartLamps* lamps : World::Instance().FindAll<StartLamps>()) lamps->Show(lit, /*isGreen=*/false);
}

void StartLamps::ShowGreen() {
    constexpr bool isGreen = true;
    for (StartLamps* lamps : World::Instance().FindAll<StartLamps>()) lamps->Show(0, isGreen);
}

}  // namespace vexa
