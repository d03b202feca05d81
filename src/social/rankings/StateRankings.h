#pragma once

#include <map>

#include "core/flow/StateWithView.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/text/Text.h"
#include "social/list/UIListScroller.h"

namespace vexa {

class LeaderboardController;
class UITeamLeaderboardItem;

enum class RankingMainType { Teams = 1, Players = 2 };
enum class Region { Global = 4, Local = 16 };
// A RankingMainType times a Region.
enum class RankingFilter { None = 0, TeamsGlobal = 4, PlayersGlobal = 8, TeamsLocal = 16, PlayersLocal = 32 };

// The best teams and players, of the world or of the player's country, and where the player himself stands.
class StateRankings : public StateWithView {
public:
    Ref<UIListScroller> inspLeaderboardList;
    Ref<ToggleGroup> Kinds;                              // its toggles have the ids Teams, Players and Everybody
    Ref<ToggleGroup> Regions;                            // its toggles have the ids Global and Local
    Ref<UITeamLeaderboardItem> inspUserLeaderboardItem;  // shows the player or his team when the list doesn't
    Ref<Text> Notice;                                    // says that the list is still loading, or that nobody is in it
    // BestView shows the best teams or players. EverybodyView takes its place when the player chooses Everybody.
    Ref<Object> BestView, EverybodyView;
    Ref<LeaderboardController> Everybody;  // the ranking of all players, opened at the player's own place

    void OnCreated() override;
    void OnStateActivated() override;
    void EndState() override;

    void SwitchFilters(RankingMainType type, Region region);

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("inspLeaderboardList", &StateRankings::inspLeaderboardList);
        type.Field("Kinds", &StateRankings::Kinds);
        type.Field("Regions", &StateRankings::Regions);
        type.Field("inspUserLeaderboardItem", &StateRankings::inspUserLeaderboardItem);
        type.Field("Notice", &StateRankings::Notice);
        type.Field("BestView", &StateRankings::BestView);
        type.Field("EverybodyView", &StateRankings::EverybodyView);
        type.Field("Everybody", &StateRankings::Everybody);
    }

private:
    void ShowChosen();
    void FetchRankings(RankingFilter filter);
    void OnFetched(int request, RankingFilter filter, UIListScroller::Items items);
    void ShowList(const UIListScroller::Items& items);
    void ShowOwnRow();
    void FetchOwnPlace();
    void FetchOwnTeam();

    int _request = 0;  // number of the newest request; answers to earlier ones are ignored
    RankingFilter _filter = RankingFilter::None;
    std::map<RankingFilter, UIListScroller::Items> _cache;  // lists that needn't be fetched again
    std::optional<TeamData> _myTeam;
};

}  // namespace vexa
