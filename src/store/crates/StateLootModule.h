#pragma once

#include "core/flow/StateBase.h"
#include "store/LootGrants.h"

namespace vexa {

class LootDisplayModule;

// The loot screen: shows what was given, or grants what it is asked for, saves it, and then shows it. Other screens
// push it onto their stack and call one of the entries; the reveal changes nothing any more.
class StateLootModule : public StateBase {
public:
    void InitializeState(const RewardDataDTO& rewardData, std::string_view sourceType,
                         std::function<void()> onLootDropped = {});
    void InitializeState(const std::vector<RewardDataDTO>& rewardData, std::string_view sourceType);
    // Already given and saved.
    void InitializeState(const Loot& loot, std::function<void()> onLootDropped = {}) {
        Reveal(loot, std::move(onLootDropped));
    }
    // One that the player owns.
    void InitializeState(LootBoxType boxType, std::function<void()> onLootDropped = {});

    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    // The player has to take what he got.
    void OnBackPressed() override {}
    void EndState() override;
    bool WantsQuiet() const override { return true; }

private:
    void Reveal(const Loot& loot, std::function<void()> onLootDropped);
};

}  // namespace vexa
