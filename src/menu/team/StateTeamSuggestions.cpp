/*
 * Asks the server for teams that the player can join and lists them, with buttons that lead to
 * creating a team and to the team he viewed last. Each opening of the page takes a new visit
 * number, and an answer is used only while that number is still current. The other pages are
 * opened through the team page and lie over this one, so the button for the last team is brought
 * up to date when one of them closes.
 */
#include "menu/team/StateTeamSuggestions.h"

#include "backend/ServerAPI.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "menu/team/StateTeamCreation.h"
#include "menu/team/StateTeamInfo.h"
#include "menu/team/StateTeamView.h"

namespace vexa {

static const RegisterComponent<StateTeamSuggestions> registered("StateTeamSuggestions");
static const RegisterCall<&StateTeamSuggestions::OnCreateTeamClicked> opensCreation("StateTeamSuggestions.Create");
static const RegisterCall<&StateTeamSuggestions::OnTeamViewClicked> returns("StateTeamSuggestions.LastTeam");

static constexpr int Suggested = 20;

void StateTeamSuggestions::OnCreated() {
    StateTeamViewBase::OnCreated();
    SuggestedTeamsScroller->OnTeamClicked = [this](const TeamData& team) { TeamView().GoToStateTeamInfo(team); };
}

void StateTeamSuggestions::OnStateActivated() {
    StateTeamViewBase::OnStateActivated();
    OfferLastTeam();
    // Teams from an earlier visit stay in the list until the answer comes, so the loading notice
    // is needed only when there are none.
    Notice->Value = SuggestedTeamsScroller->Data().empty() ? Localization::Translate("Teams/Notices/Loading") : "";
    TeamSearchFilter filter;
    filter.Type = TeamSearchTypes::OpenForMe;
    filter.Limit = Suggested;
    ServerAPI::TeamAPI::Find(
        [self = Ref<StateTeamSuggestions>(this), visit = ++_visit](const Result<TeamWrapperDTO>& result) {
            // If the first visit has number 1, closing the page makes it 2 and opening it again
            // makes it 3. A late answer to visit 1 is then dropped.
            if (!self || self->_visit != visit) return;
            // The server has sorted the teams: first those that have invited the player, then the strongest.
            const std::vector<TeamData> teams(result.Data.Teams.begin(), result.Data.Teams.end());
            self->SuggestedTeamsScroller->SetItems(teams);
            self->Notice->Value = teams.empty() ? Localization::Translate("Teams/Search Team/No Teams Found") : "";
        },
        filter);
}

void StateTeamSuggestions::OnChildStateEnded(StateBase& childState) {
    StateTeamViewBase::OnChildStateEnded(childState);
    // The player may have looked at another team on the page that has just closed.
    OfferLastTeam();
}

// Offers a way back to the team that the player has looked at last.
void StateTeamSuggestions::OfferLastTeam() {
    const std::string& name = TeamView().GetChildState<StateTeamInfo>().Shown().TeamName;
    // The name is empty as long as no team has been shown, and then there is nothing to go back
    // to.
    LastTeam->Owner().SetActive(!name.empty());
    LastTeam->SetLocalizedText(Localization::Translate("Teams/Buttons/Last Team", Text::EscapeLine(name)));
}

void StateTeamSuggestions::EndState() {
    ++_visit;  // an answer that comes later is ignored
    StateTeamViewBase::EndState();
}

void StateTeamSuggestions::OnCreateTeamClicked() { TeamView().Open(TeamView().GetChildState<StateTeamCreation>()); }

// Opens the page without giving it a team, unlike GoToStateTeamInfo, so it still shows the last
// one.
void StateTeamSuggestions::OnTeamViewClicked() { TeamView().Open(TeamView().GetChildState<StateTeamInfo>()); }

}  // namespace vexa
