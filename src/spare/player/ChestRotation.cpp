#include "spare/player/ChestRotation.h"

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "gamedata/LootTable.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "spare/player/TutorialFlags.h"

namespace vexa {

static bool HasBegun(const ChestListProgressionDTO& position) { return position.Current != 0 || position.Last != 0; }

// A pass goes once around its list, from a random start to the entry before it, which is `Last`. When that is the first
// entry, `Last` is the list's length and not 0: two zeros mean that no pass has begun.
void ChestRotation::InitializeChestRotation(const std::vector<std::string>& rotationList) {
    const int length = static_cast<int>(rotationList.size());
    ChestListProgressionDTO& position = PlayerData::Self->Progression.ChestListProgression;
    position.Current = length > 1 ? RandomNumberGenerator::GetIntValue(1, length) : 0;
    position.Last = position.Current > 1 ? position.Current - 1 : length;
}

// Goes on to the next entry; true when the pass ends with this one. The list may be longer or shorter than that with
// which the pass began: a VIP has his own.
static bool Advance(ChestListProgressionDTO& position, int length) {
    if (position.Current % length == position.Last % length) return true;
    position.Current = (position.Current + 1) % length;
    return false;
}

LootChestData ChestRotation::GetNextChestFromRotation(const std::vector<std::string>& usualList) {
    PlayerProgression& progression = PlayerData::Self->Progression;
    const std::string_view special = Constants::MODIFIER_SPECIAL_CHEST_ROTATION_MODIFIER_ID;
    const bool isSpecial = progression.HasModifier(special);
    const std::vector<std::string>& list = isSpecial                         ? GameConfig::ChestCycle.SpecialChestList
                                           : PlayerData::Self->Profile.IsVIP ? GameConfig::ChestCycle.VIPChestList
                                                                             : usualList;
    ChestListProgressionDTO& position = progression.ChestListProgression;
    if (!isSpecial && !HasBegun(position)) InitializeChestRotation(list);
    const int length = static_cast<int>(list.size());
    LootChestData chest(list.at(static_cast<std::size_t>(position.Current % length)), ChestTypes::Drop,
                        LootChestStates::Idle);
    if (!Advance(position, length)) return chest;

    if (isSpecial) {
        InitializeChestRotation(GameConfig::ChestCycle.ChestList);
        progression.RemoveModifier(special);
    } else {
        InitializeChestRotation(GameConfig::ChestCycle.SpecialChestList);
        constexpr double AnyValue = 0;  // only its presence counts
        progression.AddModifier(special, AnyValue);
    }
    return chest;
}

std::string ChestRotation::PeekNextChestIdFromRotation() {
    const ChestCycleDTO& cycle = GameConfig::ChestCycle;
    const bool inTutorial = !StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CHEST_CYCLE_COMPLETE);
    const std::vector<std::string>& list = inTutorial                        ? cycle.TutorialChestList
                                           : PlayerData::Self->Profile.IsVIP ? cycle.VIPChestList
                                                                             : cycle.ChestList;
    const auto current = static_cast<std::size_t>(PlayerData::Self->Progression.ChestListProgression.Current);
    if (current < list.size()) return list[current];
    CompleteAll();  // all tutorials: a player who has gone beyond the list knows the game
    return current < cycle.ChestList.size() ? cycle.ChestList[current] : cycle.ChestList.at(0);
}

LootChestData ChestRotation::GetNextTutorialChestFromRotation(const std::vector<std::string>& tutorialList) {
    ChestListProgressionDTO& position = PlayerData::Self->Progression.ChestListProgression;
    const int length = static_cast<int>(tutorialList.size());
    if (!HasBegun(position)) position.Last = length - 1;  // from the first entry to the last one
    const std::string& id = tutorialList.at(static_cast<std::size_t>(position.Current % length));
    LootChestData chest(id, MasterCatalog::GetChest(id).ChestType, LootChestStates::Idle);
    if (Advance(position, length)) {
        StatsManager::Instance().Complete(StatIds::TUTORIAL_CHEST_CYCLE_COMPLETE);
        InitializeChestRotation(GameConfig::ChestCycle.ChestList);
    }
    return chest;
}

}  // namespace vexa
