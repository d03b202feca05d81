#pragma once

#include "core/flow/StateBase.h"
#include "store/LootGrants.h"

namespace vexa {

class LootDisplayModule;

// The loot screen: shows what the player was given. Other screens open it, and then tell it by one of its two
// InitializeState what to show.
class StateLootModule : public StateBase {
public:
    // Shows what was given and saved already. Calls back when the player has seen it and the screen is closed.
    void InitializeState(const Loot& loot, std::function<void()> onLootDropped = {});
    // Opens a crate that the player owns, and shows what was in it.
    void InitializeState(LootBoxType boxType);

    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    // The player has to take what he got.
    void OnBackPressed() override {}
    void EndState() override;
    bool WantsQuiet() const override { return true; }
};

}  // namespace vexa
