/*
 * Shows one team and lets a player without a team join it or ask to. Show has to be called before
 * the page opens, because activation draws the cached team and uses its id to fetch the full
 * record, which then replaces the cached one and is drawn again. The answer to that fetch counts
 * only during the visit that asked for it. Answers to joining are handled even after the player
 * has left, since they change his membership and not just this page.
 */
#include "menu/team/StateTeamInfo.h"

#include "backend/ServerAPI.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "menu/team/StateTeamView.h"
#include "player/record/PlayerData.h"
#include "social/list/TeamRules.h"
#include "social/team/TeamHeader.h"
#include "social/team/TeamMembership.h"
#include "social/team/TellTeamNews.h"

namespace vexa {

static const RegisterComponent<StateTeamInfo> registered("StateTeamInfo");
static const RegisterCall<&StateTeamInfo::OnJoinTeamButtonClicked> joins("StateTeamInfo.Join");
static const RegisterCall<&StateTeamInfo::Back> closesInfo("StateTeamInfo.Back");

void StateTeamInfo::Show(const TeamData& team) { _cachedTeam = team; }

void StateTeamInfo::OnStateActivated() {
    StateTeamViewBase::OnStateActivated();
    inspJoinButton->Interactable = true;
    inspTeamMemberList->SetItems(UIListScroller::Items());  // removes the members of the last team
    Refresh();
    FetchTeam();
}

void StateTeamInfo::EndState() {
    ++_visit;  // an answer that comes later is ignored
    StateTeamViewBase::EndState();
}

void StateTeamInfo::Refresh() {
    Header->Show(_cachedTeam);
    // Joining needs a player without a team and leaving needs one with a team, so the two buttons
    // are never shown together.
    const bool mayJoin =
        !TeamMembership::HasTeam() && CanJoin(_cachedTeam, PlayerData::Self->Progression.CareerTrophies);
    inspJoinButton->Owner().SetActive(mayJoin);
    inspLeaveButton->Owner().SetActive(TeamMembership::HasTeam() &&
                                       _cachedTeam.Id == PlayerData::Self->TeamInfo.TeamId);
    const bool mustAsk = _cachedTeam.TeamSetup.AccessLevel == TeamAccess::Request;
    inspJoinButton->SetLocalizedText(
        Localization::Translate(mustAsk ? "Teams/Buttons/Ask to Join" : "Teams/Buttons/Join Team"));
    // The chosen team may come without its members. The rows are then left as they are, which is
    // why activation empties the list before it calls this.
    if (!_cachedTeam.TeamMembersExpanded.empty()) inspTeamMemberList->SetItems(MemberRows(_cachedTeam));
}

void StateTeamInfo::FetchTeam() {
    ServerAPI::TeamAPI::GetTeam(
        [self = Ref<StateTeamInfo>(this), visit = _visit](const Result<TeamDTO>& result) {
            // A fetch from visit 0 carries 0. Leaving makes `_visit` 1, so a late answer is
            // dropped even if the page is open again with another team.
            if (!self || self->_visit != visit) return;  // the player has left the page meanwhile
            if (result.Data._id.empty()) return TellTeamNews("Teams/Notices/Gone");
            self->_cachedTeam = TeamData(result.Data);
            // Also sets the buttons anew, as the access level or the required trophies may differ
            // from the cached ones.
            self->Refresh();
        },
        _cachedTeam.Id);
}

void StateTeamInfo::OnJoinTeamButtonClicked() {
    if (TeamMembership::HasTeam() || !inspJoinButton->Interactable) return;
    inspJoinButton->Interactable = false;  // a second tap would ask twice; the next visit enables the button again
    const PlayerData& me = *PlayerData::Self;
    // After a request the button stays disabled, whatever the answer. After a failed attempt to
    // join directly it is enabled again.
    if (_cachedTeam.TeamSetup.AccessLevel == TeamAccess::Request) {
        ServerAPI::TeamAPI::RequestMembership(
            [view = Ref<StateTeamView>(&TeamView())](const auto& result) {
                TellTeamNews(result.Data.IsDone() ? "Teams/Notices/Asked" : "Teams/Notices/Closed");
                if (view) view->FetchMyTeam();  // if the team had invited him, he is a member now
            },
            me.Profile.Id, me.Profile.Name, me.Progression.CareerTrophies, _cachedTeam.Id);
        return;
    }
    ServerAPI::TeamAPI::Join(
        [view = Ref<StateTeamView>(&TeamView()), self = Ref<StateTeamInfo>(this)](const Result<TeamDTO>& result) {
            if (result.Data._id.empty()) {
                TellTeamNews("Teams/Notices/Closed");
                if (self) self->inspJoinButton->Interactable = true;
                return;
            }
            // The membership is set first, so that the view finds the new team when it is told of
            // the change.
            TeamMembership::Join(result.Data);
            if (view) view->OnTeamChanged();
        },
        _cachedTeam.Id, me.Profile.Id, me.Profile.Name);
}

}  // namespace vexa
