#pragma once

#include "engine/ui/Toggle.h"
#include "menu/team/StateTeamViewBase.h"
#include "social/list/UIListScroller.h"

namespace vexa {

class TeamChatPanel;
class TeamHeader;

// Shows the player's own team. One tab lists the members, and lets a player who leads the team promote or remove them.
// The other tab is the team's chat.
class TeamOverviewPanel : public StateTeamViewBase {
public:
    Ref<TeamHeader> Header;
    Ref<UIListScroller> inspTeamMembersList;
    Ref<Object> inspChatContainer, inspTeamMemberContainer;
    Ref<ToggleGroup> inspTabsGroup;  // the tabs have the ids "Members" and "Chat"
    Ref<TeamChatPanel> ChatPanel;

    void OnCreated() override;
    void OnEnabled() override { Start(KeepUpToDate()); }
    void OnStateActivated() override;
    void OnTeamRenewed() override;
    // Opens the team's page as others see it.
    void OnTeamViewClicked();

    static void Describe(auto& type) {
        using P = TeamOverviewPanel;
        StateTeamViewBase::Describe(type);
        type.Field("Header", &P::Header);
        type.Field("inspTeamMembersList", &P::inspTeamMembersList);
        type.Field("inspChatContainer", &P::inspChatContainer);
        type.Field("inspTeamMemberContainer", &P::inspTeamMemberContainer);
        type.Field("inspTabsGroup", &P::inspTabsGroup);
        type.Field("ChatPanel", &P::ChatPanel);
    }

private:
    // Asks the server for the team now and then while the list of members is in sight. The other tab needn't ask: the
    // chat's own news tell who has come or gone.
    Routine KeepUpToDate();
    void Refresh();
    UIListScroller::Items RequestRows(const TeamData& team);  // players who ask to join, with buttons to answer
    void OnKickButtonClick(const TeamMemberData& member);
    void OnPromoteDemoteButtonClick(const TeamMemberData& member);

    double _renewed = 0;  // when the team last arrived, or KeepUpToDate last asked for it
};

}  // namespace vexa
