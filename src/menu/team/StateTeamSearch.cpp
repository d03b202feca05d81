/*
 * Looks up teams by the typed name and lists them, with a label that shows a hint, the loading
 * text or the lack of results while the list is empty. Each visit starts blank. Both a new search
 * and leaving the page raise `_search`, so only the answer to the latest search of the current
 * visit is shown.
 */
#include "menu/team/StateTeamSearch.h"

#include "backend/ServerAPI.h"
#include "core/values/InputValidation.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "menu/team/StateTeamView.h"

namespace vexa {

static const RegisterComponent<StateTeamSearch> registered("StateTeamSearch");
static const RegisterCall<&StateTeamSearch::OnSearchButtonClicked> searches("StateTeamSearch.Search");

static constexpr int MostFound = 20;

void StateTeamSearch::OnCreated() {
    StateTeamViewBase::OnCreated();
    inspTeamSearchScroller->OnTeamClicked = [this](const TeamData& team) { TeamView().GoToStateTeamInfo(team); };
    inspTeamSearchInputField->Submitted.Add([this](const std::string&) { OnSearchButtonClicked(); });
}

void StateTeamSearch::OnStateActivated() {
    StateTeamViewBase::OnStateActivated();
    inspTeamSearchInputField->Set("");
    inspTeamSearchScroller->SetItems(UIListScroller::Items());
    inspNoResultsLabel->Value = Localization::Translate("Teams/Search Team/Hint");
}

void StateTeamSearch::EndState() {
    ++_search;  // an answer that is still to come is ignored
    StateTeamViewBase::EndState();
}

void StateTeamSearch::OnSearchButtonClicked() {
    // The cleaned text is what counts: if nothing is left of it, no search starts and the earlier
    // results stay.
    const std::string name = InputValidation::sanitizedInput(inspTeamSearchInputField->Value);
    if (name.empty()) return;
    inspTeamSearchScroller->SetItems(UIListScroller::Items());
    inspNoResultsLabel->Value = Localization::Translate("Teams/Notices/Loading");
    TeamSearchFilter filter;
    filter.Type = TeamSearchTypes::TeamName;
    filter.Limit = MostFound;
    filter.TeamName = name;
    ServerAPI::TeamAPI::Find(
        [self = Ref<StateTeamSearch>(this), search = ++_search](const Result<TeamWrapperDTO>& result) {
            // If search 2 starts before search 1 is answered, the first answer carries 1 while
            // `_search` is 2, and it is dropped. Otherwise a slow answer could replace newer
            // results.
            if (!self || self->_search != search) return;
            const std::vector<TeamData> teams(result.Data.Teams.begin(), result.Data.Teams.end());
            self->inspTeamSearchScroller->SetItems(teams);
            self->inspNoResultsLabel->Value =
                teams.empty() ? Localization::Translate("Teams/Search Team/No Teams Found") : "";
        },
        filter);
}

}  // namespace vexa
