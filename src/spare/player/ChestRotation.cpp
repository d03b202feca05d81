#include "spare/player/ChestRotation.h"

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "gamedata/LootTable.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "spare/player/TutorialFlags.h"

namespace vexa {

// The player's place in a list of crates. `Current` is the index of the next crate, and `Last` that of the crate that
// ends the pass. Before the first pass, both are 0.
using ListPlace = ChestListProgressionDTO;

static bool HasBegun(const ListPlace& place) { return place.Current != 0 || place.Last != 0; }

void ChestRotation::InitializeChestRotation(const std::vector<std::string>& rotationList) {
    const int length = static_cast<int>(rotationList.size());
    ListPlace& place = PlayerData::Self->Progression.ChestListProgression;
    // Any crate but the list's first: GetIntValue returns an index below `length`.
    place.Current = length > 1 ? RandomNumberGenerator::GetIntValue(1, length) : 0;
    // The pass goes once around the list. So it ends with the crate before the one with which it begins.
    const int last = place.Current - 1;
    // The list's first crate is written as `length` instead of 0. Otherwise both indices would be 0 when the pass comes
    // to that crate, and it would look as if no pass had begun.
    const bool endsWithFirstOfList = last <= 0;
    place.Last = endsWithFirstOfList ? length : last;
}

// An index beyond the end of the list counts on from its start. InitializeChestRotation may write `length`. And a VIP's
// pass may have begun with the usual list, which may be longer than the VIPs' list.
static bool IsAtLast(const ListPlace& place, int length) { return place.Current % length == place.Last % length; }

static void GoOn(ListPlace& place, int length) { place.Current = (place.Current + 1) % length; }

LootChestData ChestRotation::GetNextChestFromRotation(const std::vector<std::string>& usualList) {
    const ChestCycleDTO& cycle = GameConfig::ChestCycle;
    PlayerProgression& progression = PlayerData::Self->Progression;
    const std::string_view special = Constants::MODIFIER_SPECIAL_CHEST_ROTATION_MODIFIER_ID;
    const bool isSpecialPass = progression.HasModifier(special);
    const std::vector<std::string>& ownList = PlayerData::Self->Profile.IsVIP ? cycle.VIPChestList : usualList;
    const std::vector<std::string>& list = isSpecialPass ? cycle.SpecialChestList : ownList;

    ListPlace& place = progression.ChestListProgression;
    if (!isSpecialPass && !HasBegun(place)) InitializeChestRotation(list);
    const int length = static_cast<int>(list.size());
    const std::string& id = list.at(static_cast<std::size_t>(place.Current % length));
    LootChestData chest(id, ChestTypes::Drop, LootChestStates::Idle);
    if (!IsAtLast(place, length)) {
        GoOn(place, length);
    } else if (isSpecialPass) {
        InitializeChestRotation(cycle.ChestList);  // even for a VIP: see IsAtLast
        progression.RemoveModifier(special);
    } else {
        InitializeChestRotation(cycle.SpecialChestList);
        constexpr double AnyValue = 0;  // only its presence counts
        progression.AddModifier(special, AnyValue);
    }
    return chest;
}

// Known to be wrong in a special pass, since it never looks at the special list.
std::string ChestRotation::PeekNextChestIdFromRotation() {
    const ChestCycleDTO& cycle = GameConfig::ChestCycle;
    const bool isInTutorial = !StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CHEST_CYCLE_COMPLETE);
    const std::vector<std::string>& ownList = PlayerData::Self->Profile.IsVIP ? cycle.VIPChestList : cycle.ChestList;
    const std::vector<std::string>& list = isInTutorial ? cycle.TutorialChestList : ownList;
    const auto current = static_cast<std::size_t>(PlayerData::Self->Progression.ChestListProgression.Current);
    if (current < list.size()) return list[current];
    // The player has come this far in a longer list. So he knows the game, and all tutorials count as completed.
    CompleteAll();
    return current < cycle.ChestList.size() ? cycle.ChestList[current] : cycle.ChestList.at(0);
}

LootChestData ChestRotation::GetNextTutorialChestFromRotation(const std::vector<std::string>& tutorialList) {
    ListPlace& place = PlayerData::Self->Progression.ChestListProgression;
    const int length = static_cast<int>(tutorialList.size());
    if (!HasBegun(place)) place.Last = length - 1;  // from the first crate to the last one
    const std::string& id = tutorialList.at(static_cast<std::size_t>(place.Current % length));
    LootChestData chest(id, MasterCatalog::GetChest(id).ChestType, LootChestStates::Idle);
    if (IsAtLast(place, length)) {
        StatsManager::Instance().Complete(StatIds::TUTORIAL_CHEST_CYCLE_COMPLETE);
        InitializeChestRotation(GameConfig::ChestCycle.ChestList);
    } else {
        GoOn(place, length);
    }
    return chest;
}

}  // namespace vexa
