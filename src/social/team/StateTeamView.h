#pragma once

#include <stdexcept>

#include "backend/ServerAPI.h"
#include "core/flow/StateWithView.h"
#include "engine/ui/Toggle.h"
#include "social/list/TeamData.h"
#include "social/team/StateTeamViewBase.h"

namespace vexa {

// The team screen. Each tab opens a page, which lies above this screen in the stack.
class StateTeamView : public StateWithView {
public:
    Ref<ToggleGroup> Tabs;  // by their ids: Team, Board, Search, Friends, Settings

    void OnCreated() override;
    void OnStart() override;
    void OnStateActivated() override;
    void EndState() override;

    // Also for a player without a team: somebody may have taken him in.
    void FetchMyTeam();
    // To be called when the player has come into a team or left his. If the screen is open, it goes to the first tab.
    void OnTeamChanged();
    // Asks the player, and then leaves his team.
    void LeaveTeam();

    // Chooses the first tab: the overview of the own team, or teams to join.
    void GoToTeamTab();
    void GoToStateTeamInfo(const TeamData& team);
    template <class T>
    void GoToChildState() {
        SwitchTo(GetChildState<T>());
    }
    // Opens a page over the current one, which the back key brings back.
    void Open(StateTeamViewBase& page);
    template <class T>
    T& GetChildState() {
        if (T* page = ViewRoot->GetInChildren<T>(InactiveToo)) return *page;
        throw std::logic_error("The team screen has no such page");
    }

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("Tabs", &StateTeamView::Tabs);
    }

private:
    // Opens the first tab's page.
    void GoToMainView();
    void SwitchTo(StateTeamViewBase& page);  // in place of all open pages
    void OnTabChosen(const Toggle* tab);
    void OnFetched(const TeamDTO& team);
};

// Invites somebody to the player's team. If he has asked to join before, he is a member at once.
void InviteToTeam(const std::string& player, ServerAPI::Callback<ServerMessageDTO> done);

// Shows a short notice at the edge of the screen. `term` is the name of its text.
void TellTeamNews(const char* term);

}  // namespace vexa
