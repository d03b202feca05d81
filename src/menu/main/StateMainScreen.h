#pragma once

#include <stdexcept>

#include "menu/main/StateMainScreenViewBase.h"

namespace vexa {

class MainScreenNavigationPanel;
class MainScreenScrollSnap;
class MainScreenTopPanel;
class MenuController;
class NotificationIndicator;

// Marks a navigation button with the page that it opens.
class MainScreenChildStateButton : public Component {
public:
    Ref<StateMainScreenViewBase> State;
    Ref<NotificationIndicator> Badge;

    static void Describe(auto& type) {
        type.Field("State", &MainScreenChildStateButton::State);
        type.Field("Badge", &MainScreenChildStateButton::Badge);
    }
};

// The main menu: pages side by side, a bar to choose one, and the top panel over all of them.
class StateMainScreen : public StateBase {
public:
    // The pages from the left to the right, as their buttons stand on the bar.
    static constexpr int ShopPage = 0;
    static constexpr int GaragePage = 1;
    static constexpr int RacePage = 2;
    static constexpr int TeamPage = 3;
    static constexpr int ObjectivesPage = 4;
    static constexpr int PageCount = 5;

    Ref<MainScreenTopPanel> inspTopPanel;
    Ref<Canvas> inspMainScreenNavBar;

    void InitializeState(MenuController& menuController);
    void OnStateActivated() override;
    void EndState() override;

    // Opens the page, and glides to it. Returns null when there is no such page. Then the page that is open stays open.
    StateMainScreenViewBase* OnPageChanged(int pageIndex);
    template <class T>
    void GoToChildState() {
        OnPageChanged(GetChildState<T>().PageIndex);
    }
    template <class T>
    T& GetChildState() {
        for (const auto& page : _childStates)
            if (T* found = dynamic_cast<T*>(page.Get())) return *found;
        throw std::logic_error("The main screen has no such page");
    }
    // Called when a finger begins to drag the pages: all pages show until the finger has chosen one.
    void OnMainScreenMovementStart();
    // Called when the glide to the page has ended.
    void OnPageChangeCompleted(int pageIndex);
    // True when one of the pages is open and nothing lies over it.
    bool IsPageOpen() const;
    // True when the page with that index is open and nothing lies over it.
    bool IsPageOpen(int pageIndex) const;
    void OnChildStateSelectButtonPressed(const MainScreenChildStateButton& button);
    void OnClickButtonTrackEditor();

    // Shows on each navigation button how much waits behind it.
    void ShowBadges();
    void EnableNavBar();
    void DisableNavBar();
    // True locks the navigation buttons: they do nothing until they are unlocked. Nothing calls it yet.
    void ToggleNavigationLock(bool toggle) { _navigationOnCooldown = toggle; }
    // Locks the navigation buttons for that many seconds.
    Routine NavigationCooldown(float cooldown);
    MenuController* GetMenuController() const { return _menuController; }

    static void Describe(auto& type) {
        StateBase::Describe(type);
        type.Field("inspTopPanel", &StateMainScreen::inspTopPanel);
        type.Field("inspMainScreenNavBar", &StateMainScreen::inspMainScreenNavBar);
    }

private:
    void SetActiveChildState(StateMainScreenViewBase& page);
    Routine RefreshPages(std::vector<Ref<StateMainScreenViewBase>> pages);  // one page in each frame

    Ref<MenuController> _menuController;
    Ref<MainScreenNavigationPanel> _navBar;
    Ref<MainScreenScrollSnap> _mainScreenScrollSnap;
    std::vector<Ref<StateMainScreenViewBase>> _childStates;
    bool _navigationOnCooldown = false;
    RoutineHandle _cooldown;  // unlocks the navigation buttons some moments after a page change
};

}  // namespace vexa
