#include "race/display/StartLamps.h"

namespace vexa {

static RegisterComponent<StartLamps> registered("StartLamps");

void StartLamps::Show(std::size_t lit) {
    for (StartLamps* lamps : World::Instance().FindAll<StartLamps>()) {
        const std::vector<Object*>& all = lamps->Owner().Children();
        for (std::size_t i = 0; i < all.size(); ++i) all[i]->SetActive(i < lit);
    }
}

}  // namespace vexa
