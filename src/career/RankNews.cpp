#include "career/RankNews.h"

#include <algorithm>

#include "career/CupPool.h"
#include "career/Leagues.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "engine/base/Localization.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

// The open leagues that have a new cup at this rank. Closed ones are left out: the player can't race there yet.
static std::string LeaguesWithNewCup(int rank) {
    std::string names;
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
        const auto& cups = CupPool::CupsOf(league.Id);
        if (!Leagues::IsOpen(league) || std::ranges::find(cups, rank, &CupConfigDTO::RankRequirement) == cups.end())
            continue;
        names += (names.empty() ? "" : ", ") + league.Name();
    }
    return names;
}

std::string NewsOfRank(int rank) {
    std::string news = Localization::Translate("Career/Rank/Rivals");
    if (const std::string leagues = LeaguesWithNewCup(rank); !leagues.empty())
        news += "\n" + Localization::Translate("Career/Rank/Cup", leagues);
    if (const int gain = 100 * Gval::RoadCoinFactorAt(rank) / Gval::RoadCoinFactorAt(rank - 1) - 100; gain > 0)
        news += "\n" + Localization::Translate("Career/Rank/Coins", ToPercentFormat(gain));
    return news;
}

}  // namespace vexa
