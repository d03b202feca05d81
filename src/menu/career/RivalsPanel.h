#pragma once

#include "core/UseEngine.h"

namespace engine {
class Text;
}

namespace vexa {

class UIListScroller;
class UITeamLeaderboardItem;
struct RivalsUpdateEvent;

// The player among his rivals, by trophies. The leader of all players, their king, is shown separately.
class RivalsPanel : public Component {
public:
    Ref<UIListScroller> inspRivalsLeaderboard;
    Ref<UITeamLeaderboardItem> inspRaceKingPanel;
    Ref<Text> KingTitle;

    void OnEnabled() override;

    static void Describe(auto& type) {
        type.Field("inspRivalsLeaderboard", &RivalsPanel::inspRivalsLeaderboard);
        type.Field("inspRaceKingPanel", &RivalsPanel::inspRaceKingPanel);
        type.Field("KingTitle", &RivalsPanel::KingTitle);
    }

private:
    void OnRivalsUpdated(const RivalsUpdateEvent&) { ShowRivals(); }
    void ShowRivals();
};

}  // namespace vexa
