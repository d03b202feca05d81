#pragma once

#include "core/flow/StateBase.h"
#include "store/LootGrants.h"

namespace vexa {

class LootDisplayModule;

// The loot screen: shows what was given, or opens a crate of the player's first. Other screens push it onto their stack
// and call one InitializeState; what is shown is saved already.
class StateLootModule : public StateBase {
public:
    // Shows what was given and saved already.
    void InitializeState(const Loot& loot, std::function<void()> onLootDropped = {});
    // Opens a crate that the player owns.
    void InitializeState(LootBoxType boxType);

    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    // The player has to take what he got.
    void OnBackPressed() override {}
    void EndState() override;
    bool WantsQuiet() const override { return true; }
};

}  // namespace vexa
