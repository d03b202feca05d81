/*
 * Counts a league's cups, either all or those within the player's rank, and draws a few random
 * opponents from the standings of RivalsManager. ForgetRivals removes the rivals from memory and
 * then their saved entry from the preferences.
 */
#include "spare/career/CupHolder.h"

#include <algorithm>

#include "career/CupPool.h"
#include "career/RivalsManager.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"

namespace vexa {

int GetLeagueCupsAmount(const std::string& leagueId) { return static_cast<int>(CupPool::CupsOf(leagueId).size()); }

int GetUnlockedLeagueCupsAmount(const std::string& leagueId) {
    return static_cast<int>(std::ranges::count_if(CupPool::CupsOf(leagueId), [](const CupConfigDTO& cup) {
        return cup.RankRequirement <= PlayerData::Self->Progression.Rank;
    }));
}

std::vector<PlayerItemData> GetLocalAIOpponents() {
    constexpr std::size_t MostRivals = 3;
    std::vector<PlayerItemData> rivals = RivalsManager::Instance().Standings();
    // The player goes out before the cut, so he can't take one of the three places.
    std::erase_if(rivals, [](const auto& rival) { return rival.Id == PlayerData::Self->Profile.Id; });
    Random::Shared().Shuffle(rivals);
    // Shuffling came first, so chance decides who stays. The smaller number matters because resize
    // would fill up a short list with blank rivals: two stay two.
    rivals.resize(std::min(rivals.size(), MostRivals));
    return rivals;
}

void ForgetRivals() {
    // The manager holds the rivals in memory. The next call of Instance makes a new one, without them.
    RivalsManager::Instance().Owner().DestroyNow();
    Preferences::Delete(RivalsManager::PREFS_RIVAL_JSON);
}

}  // namespace vexa
