#pragma once

#include "backend/second/Backend.h"
#include "core/widgets/ItemDataBaseModel.h"
#include "engine/ui/text/Text.h"

namespace vexa {

class UIListScroller;
class UITeamLeaderboardItem;

// Shows a list of players that the second backend keeps. Either it is the ranking of all players by trophies, or a
// highscore list.
class LeaderboardController : public Component {
public:
    Ref<UIListScroller> List;
    Ref<UITeamLeaderboardItem> CurrentPlayer;  // the player's own row beside the list; may be missing
    Ref<Text> LoadingIndicator;
    bool isRankLeaderboard = true;
    std::string LeaderboardName = "myLeaderboard", Filter;  // which highscore list; a ranking needs neither
    int PageSize = 100;

    // Loads `count` rows. In a highscore list, `start` is the number of rows to skip at the top. In a ranking, a
    // `start` of 0 loads the rows around the player, and a higher one loads rows that many places further down.
    void Fetch(int start, int count);
    void SetGlobal(bool isGlobal);  // false: only the player's country
    void Show(const LeaderboardResponse& page);
    // The rows for a list of players. In a ranking they show trophies and teams, else scores.
    static std::vector<std::shared_ptr<ItemDataBaseModel>> RowsOf(const LeaderboardResponse& page, bool isRanking);

    void OnEnabled() override;
    void OnFrame() override;

    static void Describe(auto& type) {
        using L = LeaderboardController;
        type.Field("List", &L::List);
        type.Field("CurrentPlayer", &L::CurrentPlayer);
        type.Field("LoadingIndicator", &L::LoadingIndicator);
        type.Field("isRankLeaderboard", &L::isRankLeaderboard);
        type.Field("LeaderboardName", &L::LeaderboardName);
        type.Field("Filter", &L::Filter);
        type.Field("PageSize", &L::PageSize);
    }

private:
    // Shows a notice, such as that the list is loading. `term` is the notice's name in the translations; null hides it.
    void ShowNotice(const char* term);

    bool _isLocal = false;   // only the player's country
    bool _hasAsked = false;  // while it is false, OnFrame waits for the login and then requests the list
    int _request = 0;        // number of the last request: only its answer counts
};

}  // namespace vexa
