#include "menu/team/StateTeamView.h"

#include "core/flow/StateManager.h"
#include "core/popups/PopupConfirmation.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/text/InputField.h"
#include "menu/team/StateFriendsView.h"
#include "menu/team/StateTeamBoard.h"
#include "menu/team/StateTeamInfo.h"
#include "menu/team/StateTeamSearch.h"
#include "menu/team/StateTeamSettings.h"
#include "menu/team/StateTeamSuggestions.h"
#include "menu/team/TeamOverviewPanel.h"
#include "player/record/PlayerData.h"
#include "services/NotificationManager.h"
#include "social/team/TeamMembership.h"
#include "social/team/TellTeamNews.h"

namespace vexa {

static const RegisterComponent<StateTeamView> registered("StateTeamView");
static const RegisterCall<&StateTeamView::LeaveTeam> leaves("StateTeamView.LeaveTeam");
static const RegisterCall<&StateTeamView::GoToMainView> shows("StateTeamView.GoToMainView");

void InviteToTeam(const std::string& player, ServerAPI::Callback<ServerMessageDTO> done) {
    PlayerTeamInvitationDTO invitation;
    invitation.InviterName = PlayerData::Self->Profile.Name;
    invitation.InviterTeamId = PlayerData::Self->TeamInfo.TeamId;
    invitation.InviterTeamName = PlayerData::Self->TeamInfo.TeamName;
    invitation.InvitedPlayerId = player;
    ServerAPI::TeamAPI::InvitePlayer(std::move(done), invitation);
}

void StateTeamView::OnCreated() {
    StateMainScreenViewBase::OnCreated();
    Tabs->Changed.Add([this](const Toggle* tab) {
        if (tab && HasInnerPage()) SwitchTo(PageOfTab());
    });
}

// Fetches the player's team even if he never opens this page. The team's board can count his races only when the game
// knows the team, and a former member must be told that he was sent away.
void StateTeamView::InitializeState(StateMainScreen& mainScreen) {
    StateMainScreenViewBase::InitializeState(mainScreen);
    if (TeamMembership::HasTeam() || TeamMembership::WasMember()) FetchMyTeam();
}

// A swipe brings this page into sight before it opens. So its inner page must be shown here already.
void StateTeamView::Refresh() {
    StateTeamViewBase& page = PageOfTab();
    Show(page);
    page.OnTeamRenewed();
}

void StateTeamView::OnStateActivated() {
    StateMainScreenViewBase::OnStateActivated();
    Open(PageOfTab());
    FetchMyTeam();
}

void StateTeamView::EndState() {
    if (InputField* field = InputField::Focused()) field->Unfocus();
    StateMainScreenViewBase::EndState();
}

// The base class hides a page while another one lies over it. But the inner pages need this page around them. So these
// two functions hide nothing, and only announce which page is open.
void StateTeamView::OnStateParented(StateBase& childState) { Announce(childState); }
void StateTeamView::OnChildStateEnded(StateBase&) { Announce(*this); }

bool StateTeamView::IsOpen() const { return TopPage() != nullptr; }

StateTeamViewBase* StateTeamView::TopPage() const {
    return HasInnerPage() ? dynamic_cast<StateTeamViewBase*>(StateManager->GetActiveState()) : nullptr;
}

void StateTeamView::ToggleCanvas(bool isShown) {
    StateMainScreenViewBase::ToggleCanvas(isShown);
    if (_shown) _shown->Owner().SetActive(isShown);  // out of sight it would go on working, and ask the server for news
}

void StateTeamView::Show(StateTeamViewBase& page) {
    if (_shown && _shown != &page) _shown->Owner().SetActive(false);
    _shown = &page;
    page.Owner().SetActive(true);
}

// When an inner page closes, the one below it comes into sight here, in the next frame. So when the player leaves the
// whole page, and all inner pages close at once, he goes on seeing the topmost one while it glides away.
void StateTeamView::OnFrame() {
    StateTeamViewBase* top = TopPage();
    if (top && top != _shown) Show(*top);
}

StateTeamViewBase& StateTeamView::PageOfTab() {
    const Toggle* tab = Tabs->Current();
    const std::string id = tab ? tab->Id : "Team";
    if (id == "Board") return GetChildState<StateTeamBoard>();
    if (id == "Search") return GetChildState<StateTeamSearch>();
    if (id == "Friends") return GetChildState<StateFriendsView>();
    if (id == "Settings") return GetChildState<StateTeamSettings>();
    if (TeamMembership::HasTeam()) return GetChildState<TeamOverviewPanel>();
    return GetChildState<StateTeamSuggestions>();
}

void StateTeamView::SwitchTo(StateTeamViewBase& page) {
    if (page.State == StateActive) return;  // it needn't be closed and opened again
    StateManager->EndChildStates({this});   // closes all that lies above this page
    Open(page);
}

void StateTeamView::Open(StateTeamViewBase& page) {
    if (page.State == StateActive) return;
    page.InitializeState(*this);
    StateManager->SetActiveState(&page);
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
        OnTeamChanged();  // first, because an inner page that closes takes its messages along
        const bool isTeamGone = record._id.empty();
        if (!teamBefore.empty()) TellTeamNews(isTeamGone ? "Teams/Notices/Gone" : "Teams/Notices/Removed");
        return;
    }
    if (StateTeamViewBase* page = TopPage()) page->OnTeamRenewed();
}

void StateTeamView::OnTeamChanged() {
    if (HasInnerPage()) GoToMainView();
}

void StateTeamView::GoToMainView() {
    Tabs->Select("Team");
    SwitchTo(PageOfTab());  // also when this tab was chosen already, and Select did nothing
}

void StateTeamView::LeaveTeam() {
    if (!TeamMembership::HasTeam()) return;
    PopupConfirmationContent question;
    question.ConfirmIsRed = true;
    question.Message =
        Localization::Translate("Teams/Kick/Leave") + "<br>" + Text::EscapeLine(PlayerData::Self->TeamInfo.TeamName);
    const auto& team = TeamMembership::Current();
    const bool isLastMember = team && team->TeamMembers.size() == 1;
    if (isLastMember) question.Message += "<br><br>" + Localization::Translate("Teams/Kick/Leave Last");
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
