#include "store/crates/StateLootModule.h"

#include "core/flow/StateManager.h"
#include "store/crates/LootDisplayModule.h"

namespace vexa {

static const RegisterComponent<StateLootModule> registered("StateLootModule");

// Opens a crate of the player. If that fails, he keeps the crate, and the loot is empty: then the screen ends at once.
static Loot OpenIfPossible(LootBoxType boxType) {
    try {
        return OpenOwnedChest(boxType);
    } catch (const std::exception& error) {
        LogError(std::string("Nothing to open: ") + error.what());
        return {};
    }
}

void StateLootModule::InitializeState(LootBoxType boxType) { InitializeState(OpenIfPossible(boxType)); }

void StateLootModule::InitializeState(const Loot& loot, std::function<void()> onLootDropped) {
    Owner().SetActive(true);
    Owner().Get<LootDisplayModule>()->DisplayLoot(loot, [this, onLootDropped = std::move(onLootDropped)] {
        EndState();
        if (onLootDropped) onLootDropped();
    });
}

// Hidden while another state lies over this one.
void StateLootModule::OnStateParented(StateBase&) { Owner().SetActive(false); }
void StateLootModule::OnChildStateEnded(StateBase&) { Owner().SetActive(true); }

void StateLootModule::EndState() {
    StateBase::EndState();
    Owner().SetActive(false);
}

}  // namespace vexa
