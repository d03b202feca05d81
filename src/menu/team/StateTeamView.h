#pragma once

#include <stdexcept>

#include "backend/ServerAPI.h"
#include "engine/ui/Toggle.h"
#include "menu/main/StateMainScreenViewBase.h"
#include "menu/team/StateTeamViewBase.h"
#include "social/list/TeamData.h"

namespace vexa {

// The team page of the main menu. Each of its tabs opens an inner page, which lies above this page in the stack.
class StateTeamView : public StateMainScreenViewBase {
public:
    Ref<ToggleGroup> Tabs;  // the ids of its toggles are Team, Board, Search, Friends and Settings

    void OnCreated() override;
    void InitializeState(StateMainScreen& mainScreen) override;
    void Refresh() override;
    void OnStateActivated() override;
    void EndState() override;
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    void ToggleCanvas(bool isShown) override;
    void OnFrame() override;
    bool IsOpen() const override;
    // To be called when a screen that isn't the team's opens over an inner page, and when it closes again.
    void OnCovered(StateBase& screen) { StateMainScreenViewBase::OnStateParented(screen); }
    void OnUncovered(StateBase& screen) { StateMainScreenViewBase::OnChildStateEnded(screen); }

    // Asks the server for the player's team. If a team has taken him in meanwhile, the game learns of it here.
    void FetchMyTeam();
    // To be called when the player has come into a team or left his. If the page is open, it goes to the tab "Team".
    void OnTeamChanged();
    // Asks the player whether he is sure, and then takes him out of his team.
    void LeaveTeam();

    // Chooses the tab "Team" and opens its page. That is the overview of the player's team, or a list of teams to join.
    void GoToMainView();
    void GoToStateTeamInfo(const TeamData& team);
    // Opens an inner page over the current one, which is there again when the new one closes.
    void Open(StateTeamViewBase& page);
    // Only makes an inner page visible, and hides the one that was. Open and SwitchTo are the functions that open
    // pages.
    void Show(StateTeamViewBase& page);
    template <class T>
    T& GetChildState() {
        if (T* page = Owner().GetInChildren<T>(InactiveToo)) return *page;
        throw std::logic_error("The team page has no such page in it");
    }

    static void Describe(auto& type) {
        StateMainScreenViewBase::Describe(type);
        type.Field("Tabs", &StateTeamView::Tabs);
    }

private:
    // True while an inner page lies over this page. When a screen that isn't the team's covers both, this stays true,
    // but IsOpen is false.
    bool HasInnerPage() const { return State == StateParented; }
    // The inner page that lies on top of everything else; null when there is none.
    StateTeamViewBase* TopPage() const;
    // The inner page of the chosen tab.
    StateTeamViewBase& PageOfTab();
    void SwitchTo(StateTeamViewBase& page);  // closes all inner pages, and opens `page`
    void OnFetched(const TeamDTO& team);

    Ref<StateTeamViewBase> _shown;  // the inner page in sight; OnFrame replaces it when TopPage changes
};

// Invites somebody to the player's team. If he has asked to join before, he is a member at once.
void InviteToTeam(const std::string& player, ServerAPI::Callback<ServerMessageDTO> done);

}  // namespace vexa
