#pragma once

#include "core/flow/EventManager.h"
#include "core/values/TheOne.h"
#include "player/record/Wallet.h"
#include "spare/services/PopUpUnlockNotification.h"

namespace vexa {

// Everything that a league gives at once.
struct RewardData {
    std::string LeagueName;
    UnlockData Unlocks;
    std::vector<Currency> Currencies;
    std::vector<LootChestData> LootBoxes;

    RewardData() = default;
    explicit RewardData(std::vector<Currency> currencies) : Currencies(std::move(currencies)) {}
};

// The scene's own event bus for rewards.
class RewardManager : public Component {
public:
    // Null when no scene holds one.
    static RewardManager* Instance() { return FindTheOne<RewardManager>(); }

    vexa::EventManager& EventManager() {
        if (!_eventManager) _eventManager = &Owner().Add<vexa::EventManager>();
        return *_eventManager.Get();
    }

private:
    Ref<vexa::EventManager> _eventManager;
};

}  // namespace vexa
