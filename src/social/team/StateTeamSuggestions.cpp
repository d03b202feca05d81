/*
 * Suggests up to `Suggested` teams each time the page opens. A click on a row leads to that team's
 * page, and the button leads to the page that founds a new one.
 */
#include "social/team/StateTeamSuggestions.h"

#include <algorithm>

#include "backend/ServerAPI.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "social/team/StateTeamCreation.h"
#include "social/team/StateTeamView.h"

namespace vexa {

static const RegisterComponent<StateTeamSuggestions> registered("StateTeamSuggestions");
static const RegisterCall<&StateTeamSuggestions::OnCreateTeamClicked> opensCreation("StateTeamSuggestions.Create");

static constexpr int Suggested = 20;

void StateTeamSuggestions::OnCreated() {
    StateTeamViewBase::OnCreated();
    SuggestedTeamsScroller->OnTeamClicked = [this](const TeamData& team) { TeamView().GoToStateTeamInfo(team); };
}

void StateTeamSuggestions::OnStateActivated() {
    StateTeamViewBase::OnStateActivated();
    // Rows that are already there stay visible until the answer replaces them, so only an empty
    // list needs the notice.
    Notice->Value = SuggestedTeamsScroller->Data().empty() ? Localization::Translate("Teams/Notices/Loading") : "";
    TeamSearchFilter filter;
    filter.Type = TeamSearchTypes::OpenForMe;
    filter.Limit = Suggested;
    ServerAPI::TeamAPI::Find(
        [self = Ref<StateTeamSuggestions>(this), visit = ++_visit](const Result<TeamWrapperDTO>& result) {
            // If visit 1 ends before its answer comes, EndState has raised `_visit` to 2 and the
            // answer is dropped.
            if (!self || self->_visit != visit) return;
            std::vector<TeamData> teams(result.Data.Teams.begin(), result.Data.Teams.end());
            // Most trophies first; teams with equal trophies keep the server's order.
            std::ranges::stable_sort(teams, std::greater(), &TeamData::TeamTrophies);
            self->SuggestedTeamsScroller->SetItems(teams);
            self->Notice->Value = teams.empty() ? Localization::Translate("Teams/Search Team/No Teams Found") : "";
        },
        filter);
}

void StateTeamSuggestions::EndState() {
    ++_visit;
    StateTeamViewBase::EndState();
}

// Open, unlike GoToChildState, leaves this page open beneath the new one, so the back key returns
// here.
void StateTeamSuggestions::OnCreateTeamClicked() { TeamView().Open(TeamView().GetChildState<StateTeamCreation>()); }

}  // namespace vexa
