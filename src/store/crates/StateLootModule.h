#pragma once

#include "core/flow/StateBase.h"
#include "store/LootGrants.h"

namespace vexa {

// The loot screen: shows what the player was given. The code that opens it then calls one of the two InitializeState
// functions, to say what the screen shows.
class StateLootModule : public StateBase {
public:
    // Shows things that the player already has, and that are saved. Calls `onLootDropped` when he has seen them and the
    // screen is closed.
    void InitializeState(const Loot& loot, std::function<void()> onLootDropped = {});
    // Opens a crate that the player owns, and shows what was in it.
    void InitializeState(LootBoxType boxType);

    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    // The player has to take what he got.
    void OnBackPressed() override {}
    void EndState() override;
    // Messages to the player wait while this screen is open.
    bool WantsQuiet() const override { return true; }
};

}  // namespace vexa
