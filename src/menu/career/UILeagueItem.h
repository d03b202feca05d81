#pragma once

#include "core/UseEngine.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

struct RacingLeague;
class DailyRewardTrackController;
class LocalizedButton;

// A league's card: how the player stands there, in which car, and the crate that waits. The card of a closed league
// tells what opens it.
class UILeagueItem : public Component {
public:
    Ref<Image> Ground, inspLeagueIcon, inspPlayerRankIcon, inspLeagueProgressBarFill;
    Ref<Text> inspLeagueName;
    Ref<Text> Meaning;  // says which trophies Progress counts: those won in this league, or all of the player's
    Ref<Text> Progress;
    Ref<Image> Car;
    Ref<Text> CarName;
    Ref<Text> Promise;  // what a closed league will bring
    Ref<Image> CrateIcon;
    Ref<Text> Crate;
    Ref<DailyRewardTrackController> Medals;  // today's medals in this league, and the car cards that they earn
    Ref<LocalizedButton> Choose;
    std::vector<std::string> RankIcons;  // sprites, one for each rank

    void SetLeagueInfo(const RacingLeague& league, std::function<void()> onChosen);

    static void Describe(auto& type) {
        type.Field("Ground", &UILeagueItem::Ground);
        type.Field("inspLeagueIcon", &UILeagueItem::inspLeagueIcon);
        type.Field("inspPlayerRankIcon", &UILeagueItem::inspPlayerRankIcon);
        type.Field("inspLeagueProgressBarFill", &UILeagueItem::inspLeagueProgressBarFill);
        type.Field("inspLeagueName", &UILeagueItem::inspLeagueName);
        type.Field("Meaning", &UILeagueItem::Meaning);
        type.Field("Progress", &UILeagueItem::Progress);
        type.Field("Car", &UILeagueItem::Car);
        type.Field("CarName", &UILeagueItem::CarName);
        type.Field("Promise", &UILeagueItem::Promise);
        type.Field("CrateIcon", &UILeagueItem::CrateIcon);
        type.Field("Crate", &UILeagueItem::Crate);
        type.Field("Medals", &UILeagueItem::Medals);
        type.Field("Choose", &UILeagueItem::Choose);
        type.Field("RankIcons", &UILeagueItem::RankIcons);
    }

private:
    void ShowStanding(const RacingLeague& league);  // calls one of the next two
    void ShowRank(const RacingLeague& league);      // for an open league: the player's rank, and the way to the next
    void ShowWayTo(const RacingLeague& league);     // for a closed league: how far the player is from opening it
    void ShowBar(bool on);
    void FillBar(int trophies, int goal);
    void ShowCar(const RacingLeague& league);
    void ShowCarToCome(const RacingLeague& league);  // for a league in which the player has no car yet
    void ShowCrate(const RacingLeague& league);
    void ShowButton(const RacingLeague& league);
};

}  // namespace vexa
