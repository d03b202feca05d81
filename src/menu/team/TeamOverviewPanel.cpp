/*
 * Shows the player's team with its header, its chat and a list in which requests to join stand
 * above the members. The buttons in the list don't change the local record: they ask the server
 * and then have the team page fetch the team. The new record comes back through OnTeamRenewed, and
 * Refresh builds the rows from it. KeepUpToDate asks for the same fetch at intervals while the
 * member list is in sight.
 */
#include "menu/team/TeamOverviewPanel.h"

#include "backend/ServerAPI.h"
#include "core/popups/PopupConfirmation.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "menu/team/StateTeamView.h"
#include "player/record/PlayerData.h"
#include "social/list/TeamRules.h"
#include "social/team/TeamChatPanel.h"
#include "social/team/TeamHeader.h"
#include "social/team/TeamMembership.h"
#include "social/team/TellTeamNews.h"

namespace vexa {

static const RegisterComponent<TeamOverviewPanel> registered("TeamOverviewPanel");
static const RegisterCall<&TeamOverviewPanel::OnTeamViewClicked> views("TeamOverviewPanel.OnTeamViewClicked");

void TeamOverviewPanel::OnCreated() {
    StateTeamViewBase::OnCreated();
    inspTeamMembersList->OnKick = [this](const TeamMemberData& member) { OnKickButtonClick(member); };
    inspTeamMembersList->OnPromote = [this](const TeamMemberData& member) { OnPromoteDemoteButtonClick(member); };
    ChatPanel->MembersChanged.Add([this] { TeamView().FetchMyTeam(); });
    inspTabsGroup->Changed.Add([this](const Toggle* tab) {
        // The tab is null when none is chosen; then the members are shown.
        const bool showsChat = tab && tab->Id == "Chat";
        inspChatContainer->SetActive(showsChat);
        inspTeamMemberContainer->SetActive(!showsChat);
    });
}

void TeamOverviewPanel::OnStateActivated() {
    StateTeamViewBase::OnStateActivated();
    Refresh();
}

Routine TeamOverviewPanel::KeepUpToDate() {
    while (true) {
        // The wait comes first: when the team page opens, it fetches the team itself.
        co_await RealSeconds(1);
        // With an interval of 10 seconds and a renewal at second 100, the first check at or after
        // second 110 finds the list outdated.
        const bool isOutdated = Time::UnscaledNow() - _renewed >= static_cast<double>(ChatPanel->SecondsBetweenPolls);
        // While the chat hides the members nothing is fetched. Once they are back in sight, an
        // outdated list is noticed at the next check, about a second later at most.
        if (!isOutdated || !inspTeamMemberContainer->IsActive()) continue;
        // Set before the answer arrives, or a slow server would be asked again every second.
        _renewed = Time::UnscaledNow();
        TeamView().FetchMyTeam();
    }
}

void TeamOverviewPanel::OnTeamRenewed() {
    // A renewal that something else has asked for also restarts the interval, which saves a
    // needless fetch.
    _renewed = Time::UnscaledNow();
    Refresh();
}

void TeamOverviewPanel::Refresh() {
    const std::shared_ptr<TeamData>& team = TeamMembership::Current();
    Header->Owner().SetActive(team != nullptr);
    if (!team) {
        inspTeamMembersList->SetItems(UIListScroller::Items());  // an empty list
        return;
    }
    Header->Show(*team);
    ChatPanel->SetTeam(team);
    UIListScroller::Items rows = RequestRows(*team);
    // The list numbers its rows from FirstPosition on. The first member, below the requests to join, gets number 1.
    inspTeamMembersList->FirstPosition = 1 - static_cast<int>(rows.size());
    for (const TeamMemberData& member : MemberRows(*team, PlayerData::Self->Profile.Id))
        rows.push_back(std::make_shared<TeamMemberData>(member));
    inspTeamMembersList->Update(std::move(rows));  // unlike SetItems, this leaves a row open that the player has opened
}

void TeamOverviewPanel::OnTeamViewClicked() {
    if (const auto& team = TeamMembership::Current()) TeamView().GoToStateTeamInfo(*team);
}

// The rows with requests to join, which stand above the members. Only a leader or an admin of the team gets them.
UIListScroller::Items TeamOverviewPanel::RequestRows(const TeamData& team) {
    if (!Leads(team, PlayerData::Self->Profile.Id)) return {};
    // Both buttons of a row share this handler. It fetches the team after a refusal too, so that a
    // request which no longer stands disappears from the list.
    const auto answered = [self = Ref<TeamOverviewPanel>(this)](const Result<ServerMessageDTO>& result) {
        if (!result.Data.IsDone()) TellTeamNews("Teams/Notices/Declined");
        if (self && TeamMembership::HasTeam()) self->TeamView().FetchMyTeam();
    };
    UIListScroller::Items rows;
    for (const TeamMemberRequestDTO& request : team.TeamMemberRequests) {
        auto row = std::make_shared<PlayerChoiceData>();
        row->Id = request.RequesterId;
        row->Name = request.RequesterName;
        row->Trophies = request.RequesterTrophies;
        row->Note = Localization::Translate("Teams/Requests/Wants to Join");
        // The player has asked to join, so an invitation makes him a member at once.
        row->Yes = {"Teams/Requests/Accept", [=, id = request.RequesterId] { InviteToTeam(id, answered); }};
        // The id and the handler are copied into the action, because the request belongs to a
        // record that may be replaced before the button is pressed.
        row->No = {"Teams/Requests/Decline", [=, id = request.RequesterId] {
                       ServerAPI::TeamAPI::DeclinePlayer(answered, PlayerData::Self->TeamInfo.TeamId, id);
                   }};
        rows.push_back(std::move(row));
    }
    return rows;
}

void TeamOverviewPanel::OnKickButtonClick(const TeamMemberData& member) {
    PopupConfirmationContent question;
    question.ConfirmIsRed = true;
    question.Message = Localization::Translate("Teams/Kick/Kick player") + "<br>" + Text::EscapeLine(member.Name);
    // The id and name are copied, since the list may be rebuilt while the question is open, and
    // `member` is only a reference.
    question.ConfirmationAction = [self = Ref<TeamOverviewPanel>(this), id = member.Id, name = member.Name] {
        ServerAPI::TeamAPI::KickMember(
            [self](const auto& result) {
                if (!result.Data.IsDone()) TellTeamNews("Teams/Notices/Declined");
                if (self && TeamMembership::HasTeam()) self->TeamView().FetchMyTeam();
            },
            PlayerData::Self->TeamInfo.TeamId, id, name, ChatEventType::KICK);
    };
    ShowPopupConfirmation(std::move(question));
}

// Works as a switch and asks no question first: an admin becomes a member, and anyone else becomes
// an admin.
void TeamOverviewPanel::OnPromoteDemoteButtonClick(const TeamMemberData& member) {
    TeamMemberDTO changed;
    changed.MemberId = member.Id;
    changed.MemberRole = member.MemberRole == TeamRoles::Admin ? TeamRoles::Member : TeamRoles::Admin;
    // The entry that is sent carries the donations along with the role, so they are filled in with
    // their present value.
    changed.MemberDonations = member.MemberDonations;
    ServerAPI::TeamAPI::UpdateMember(
        [self = Ref<TeamOverviewPanel>(this)](const auto& result) {
            // The answer lists the team's members; it is empty when the change was declined.
            if (result.Data.empty()) TellTeamNews("Teams/Notices/Declined");
            if (self && TeamMembership::HasTeam()) self->TeamView().FetchMyTeam();
        },
        PlayerData::Self->TeamInfo.TeamId, changed);
}

}  // namespace vexa
