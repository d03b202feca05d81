#pragma once

#include "engine/ui/Toggle.h"
#include "social/list/UIListScroller.h"
#include "social/team/StateTeamViewBase.h"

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
    void OnStateActivated() override;
    void OnTeamRenewed() override { Refresh(); }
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
    void Refresh();
    UIListScroller::Items RequestRows(const TeamData& team);  // players who ask to join, with buttons to answer
    void OnKickButtonClick(const TeamMemberData& member);
    void OnPromoteDemoteButtonClick(const TeamMemberData& member);
};

}  // namespace vexa
