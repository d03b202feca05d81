/*
 * Shows the standings of the player and his rivals in two parts: the first row has a panel of its
 * own, the others form a list that scrolls to the player. They are filled when the panel is
 * enabled and again at each update of the rivals.
 */
#include "menu/career/RivalsPanel.h"

#include <algorithm>

#include "career/RivalsManager.h"
#include "engine/ui/text/Text.h"
#include "player/record/PlayerData.h"
#include "social/list/UIListScroller.h"
#include "social/list/UITeamLeaderboardItem.h"

namespace vexa {

static const RegisterComponent<RivalsPanel> registered("RivalsPanel");

void RivalsPanel::OnEnabled() {
    if (!PlayerData::Self) return;
    RivalsManager::Instance().Events().AddListener(this, &RivalsPanel::OnRivalsUpdated);
    ShowRivals();
}

void RivalsPanel::ShowRivals() {
    std::vector<PlayerItemData> rows = RivalsManager::Instance().Standings();
    if (rows.empty()) return;
    inspRaceKingPanel->OnCreation(rows.front(), 1);
    const bool playerLeads = rows.front().Id == PlayerData::Self->Profile.Id;
    // One text is said to the player, the other about a rival.
    KingTitle->Term = playerLeads ? "Career/Rivals/Leader" : "Career/Rivals/King";
    rows.erase(rows.begin());
    inspRivalsLeaderboard->FirstPosition = 2;  // the leader isn't in the list: inspRaceKingPanel shows him
    inspRivalsLeaderboard->SetItems(rows);
    // Searched after the leader has been erased, so that the index fits the list: 1 for a player
    // in third place. A leading player isn't found, and nothing scrolls.
    const auto player = std::ranges::find(rows, PlayerData::Self->Profile.Id, &PlayerItemData::Id);
    if (player != rows.end()) inspRivalsLeaderboard->ScrollTo(static_cast<int>(player - rows.begin()));
}

}  // namespace vexa
