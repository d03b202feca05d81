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
    Ref<ToggleGroup> Tabs;  // the ids of its toggles are Team, Board, Search, Friends and Settings

    void OnCreated() override;
    void OnStart() override;
    void OnStateActivated() override;
    void EndState() override;

    // Asks the server for the player's team. If a team has taken him in meanwhile, the game learns of it here.
    void FetchMyTeam();
    // To be called when the player has come into a team or left his. If the screen is open, it goes to the tab "Team".
    void OnTeamChanged();
    // Asks the player whether he is sure, and then takes him out of his team.
    void LeaveTeam();

    // Chooses the tab "Team" and opens its page. That is the overview of the player's team, or a list of teams to join.
    void GoToTeamTab();
    void GoToStateTeamInfo(const TeamData& team);
    template <class T>
    void GoToChildState() {
        SwitchTo(GetChildState<T>());
    }
    // Opens a page over the current one. The back key closes it again.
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
    // True while the player is on the team screen: one of its pages then always lies over it.
    bool HasOpenPage() const { return State == StateParented; }
    // Opens the page of the tab "Team", without choosing the tab.
    void GoToMainView();
    void SwitchTo(StateTeamViewBase& page);  // closes all open pages, and opens `page`
    void OnTabChosen(const Toggle* tab);
    void OnFetched(const TeamDTO& team);
};

// Invites somebody to the player's team. If he has asked to join before, he is a member at once.
void InviteToTeam(const std::string& player, ServerAPI::Callback<ServerMessageDTO> done);

// Shows a short notice at the edge of the screen. `term` is the name of its text.
void TellTeamNews(const char* term);

}  // namespace vexa
