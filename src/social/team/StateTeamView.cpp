#include "social/team/StateTeamView.h"

#include "core/flow/StateManager.h"
#include "core/popups/InGameNotificationPanel.h"
#include "core/popups/PopupConfirmation.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/InputField.h"
#include "player/record/PlayerData.h"
#include "services/NotificationManager.h"
#include "social/team/StateFriendsView.h"
#include "social/team/StateTeamBoard.h"
#include "social/team/StateTeamInfo.h"
#include "social/team/StateTeamSearch.h"
#include "social/team/StateTeamSettings.h"
#include "social/team/StateTeamSuggestions.h"
#include "social/team/TeamMembership.h"
#include "social/team/TeamOverviewPanel.h"

namespace vexa {

static const RegisterComponent<StateTeamView> registered("StateTeamView");
static const RegisterCall<&StateTeamView::LeaveTeam> leaves("StateTeamView.LeaveTeam");
static const RegisterCall<&StateTeamView::GoToTeamTab> shows("StateTeamView.GoToTeamTab");

void TellTeamNews(const char* term) {
    if (auto* notices = InGameNotificationPanel::Instance()) notices->ShowTranslatedNotification(term);
}

void InviteToTeam(const std::string& player, ServerAPI::Callback<ServerMessageDTO> done) {
    PlayerTeamInvitationDTO invitation;
    invitation.InviterName = PlayerData::Self->Profile.Name;
    invitation.InviterTeamId = PlayerData::Self->TeamInfo.TeamId;
    invitation.InviterTeamName = PlayerData::Self->TeamInfo.TeamName;
    invitation.InvitedPlayerId = player;
    ServerAPI::TeamAPI::InvitePlayer(std::move(done), invitation);
}

void StateTeamView::OnCreated() {
    StateWithView::OnCreated();
    Tabs->Changed.Add([this](const Toggle* tab) { OnTabChosen(tab); });
}

// Fetches the player's team even if he never opens this screen. The team's board can count his races only when the game
// knows the team, and a former member must be told that he was sent away.
void StateTeamView::OnStart() {
    if (TeamMembership::HasTeam() || TeamMembership::WasMember()) FetchMyTeam();
}

void StateTeamView::OnStateActivated() {
    StateWithView::OnStateActivated();
    // OnTabChosen only leads from one open page to another. So the team's page is opened first.
    GoToMainView();
    OnTabChosen(Tabs->Current());  // the tab that was open last
    FetchMyTeam();
}

void StateTeamView::EndState() {
    if (InputField* field = InputField::Focused()) field->Unfocus();
    StateWithView::EndState();
}

void StateTeamView::OnTabChosen(const Toggle* tab) {
    if (!tab || !HasOpenPage()) return;
    if (tab->Id == "Team") GoToMainView();
    if (tab->Id == "Board") GoToChildState<StateTeamBoard>();
    if (tab->Id == "Search") GoToChildState<StateTeamSearch>();
    if (tab->Id == "Friends") GoToChildState<StateFriendsView>();
    if (tab->Id == "Settings") GoToChildState<StateTeamSettings>();
}

void StateTeamView::SwitchTo(StateTeamViewBase& page) {
    if (page.State == StateActive) return;  // it needn't be closed and opened again
    StateManager->EndChildStates({this});   // closes all pages that lie above this screen
    Open(page);
}

void StateTeamView::Open(StateTeamViewBase& page) {
    if (page.State == StateActive) return;
    page.InitializeState(*this);
    StateManager->SetActiveState(&page);
}

void StateTeamView::GoToMainView() {
    if (TeamMembership::HasTeam())
        GoToChildState<TeamOverviewPanel>();
    else
        GoToChildState<StateTeamSuggestions>();
}

void StateTeamView::GoToStateTeamInfo(const TeamData& team) {
    auto& page = GetChildState<StateTeamInfo>();
    page.Show(team);
    Open(page);
}

void StateTeamView::FetchMyTeam() {
    // The id is empty while the player has no team. Then the server answers with the team that has taken him in
    // meanwhile, if there is one.
    const std::string id = PlayerData::Self->TeamInfo.TeamId;
    ServerAPI::TeamAPI::GetTeam(
        [self = Ref<StateTeamView>(this), id](const Result<TeamDTO>& result) {
            // The player may have another team by now.
            if (self && PlayerData::Self && PlayerData::Self->TeamInfo.TeamId == id) self->OnFetched(result.Data);
        },
        id);
}

void StateTeamView::OnFetched(const TeamDTO& record) {
    const std::string teamBefore = PlayerData::Self->TeamInfo.TeamId;
    const bool wasMember = TeamMembership::WasMember();
    TeamMembership::Renew(record);
    // The login has already taken the team from a player who was sent away while his game was closed.
    const bool wasSentAwayBeforeLogin = teamBefore.empty() && wasMember && !TeamMembership::HasTeam();
    if (wasSentAwayBeforeLogin) NotificationManager::ShowNews(Localization::Translate("Teams/Notices/Sent Away"));
    const bool hasChanged = PlayerData::Self->TeamInfo.TeamId != teamBefore;
    if (hasChanged) {
        const bool isTeamGone = record._id.empty();
        if (!teamBefore.empty()) TellTeamNews(isTeamGone ? "Teams/Notices/Gone" : "Teams/Notices/Removed");
        return OnTeamChanged();
    }
    for (auto* page : ViewRoot->GetAllInChildren<StateTeamViewBase>(InactiveToo))
        if (page->State == StateActive) page->OnTeamRenewed();
}

void StateTeamView::OnTeamChanged() {
    if (HasOpenPage()) GoToTeamTab();
}

void StateTeamView::GoToTeamTab() {
    Tabs->Select("Team");
    GoToMainView();  // also when this tab was chosen already, and Select did nothing
}

void StateTeamView::LeaveTeam() {
    if (!TeamMembership::HasTeam()) return;
    PopupConfirmationContent question;
    question.Message =
        Localization::Translate("Teams/Kick/Leave") + "<br>" + Text::EscapeLine(PlayerData::Self->TeamInfo.TeamName);
    question.ConfirmationAction = [self = Ref<StateTeamView>(this), id = PlayerData::Self->TeamInfo.TeamId] {
        const PlayerProfile& me = PlayerData::Self->Profile;
        // A player leaves by sending himself away. The server refuses that only when he is no member any more: so he
        // has no team after any answer.
        ServerAPI::TeamAPI::KickMember(
            [self, id](const auto&) {
                if (PlayerData::Self->TeamInfo.TeamId != id) return;
                TeamMembership::Leave(/*kicked=*/false);
                if (self) self->OnTeamChanged();
            },
            id, me.Id, me.Name, ChatEventType::LEAVE);
    };
    ShowPopupConfirmation(std::move(question));
}

}  // namespace vexa
