/*
 * Hands over rewards and then reveals them on the loot display. The InitializeState overloads
 * differ in where the loot and the chest icon come from, and all end in Reveal. The loot is given
 * or opened before the display starts, so the display only shows what has already been granted.
 * When it is done, its callback ends the state.
 */
#include "store/StateLootModule.h"

#include <algorithm>

#include "core/flow/StateManager.h"
#include "gamedata/MasterCatalog.h"
#include "store/LootDisplayModule.h"

namespace vexa {

static const RegisterComponent<StateLootModule> registered("StateLootModule");

void StateLootModule::InitializeState(const RewardDataDTO& rewardData, std::string_view sourceType,
                                      std::function<void()> onLootDropped) {
    // Only a chest's Id is looked up among the chests; other rewards get an empty icon.
    const Sprite icon =
        rewardData.RewardType == RewardType::Chest ? MasterCatalog::GetChest(rewardData.Id).Icon : Sprite();
    Reveal(GiveRewards({rewardData}, sourceType), icon, std::move(onLootDropped));
}

void StateLootModule::InitializeState(const std::vector<RewardDataDTO>& rewardData, std::string_view sourceType) {
    // With several chests in the list, the first one lends its icon.
    const auto chest = std::ranges::find(rewardData, RewardType::Chest, &RewardDataDTO::RewardType);
    const Sprite icon = chest == rewardData.end() ? Sprite() : MasterCatalog::GetChest(chest->Id).Icon;
    Reveal(GiveRewards(rewardData, sourceType), icon, {});
}

void StateLootModule::InitializeState(const ChestAssetData& chestAsset) {
    Reveal(OpenChest(chestAsset), chestAsset.Icon, {});
}

void StateLootModule::InitializeState(LootBoxType boxType, std::function<void()> onLootDropped) {
    // Any type besides Silver and Gold gets the icon of fcDaily.
    const char* chest = boxType == LootBoxType::Silver ? "dcSilver"
                        : boxType == LootBoxType::Gold ? "dcGold"
                                                       : "fcDaily";
    Reveal(OpenOwnedChest(boxType), MasterCatalog::GetChest(chest).Icon, std::move(onLootDropped));
}

void StateLootModule::Reveal(const Loot& loot, const Sprite& chestIcon, std::function<void()> onLootDropped) {
    Owner().SetActive(true);
    // The state ends before onLootDropped runs. If that callback starts another reveal here, a
    // later EndState would hide it again. The callback holds a plain this, so the module must
    // outlive the display.
    Owner().Get<LootDisplayModule>()->DisplayLoot(loot, chestIcon, [this, onLootDropped = std::move(onLootDropped)] {
        EndState();
        if (onLootDropped) onLootDropped();
    });
}

void StateLootModule::OnStateParented(StateBase&) { Owner().SetActive(false); }
void StateLootModule::OnChildStateEnded(StateBase&) { Owner().SetActive(true); }

void StateLootModule::EndState() {
    StateBase::EndState();
    Owner().SetActive(false);
}

}  // namespace vexa
