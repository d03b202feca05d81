/*
 * Moves between the pages of the menu, and keeps the bar's selection, the scroll position, the
 * controller's stack of states and the canvases in step. OnPageChanged is the way in for the bar's
 * buttons and for other code: it starts the glide, puts the page's state above this screen and
 * locks the buttons for a moment. When a drag begins, the hidden canvases are switched on and
 * refreshed over several frames, and when the glide ends, OnPageChangeCompleted hides the pages
 * that aren't shown. InitializeState has to run before all this, as it collects the pages and
 * finds the bar and the scroll component.
 */
#include "menu/main/StateMainScreen.h"

#include <algorithm>

#include "core/widgets/NotificationIndicator.h"
#include "engine/base/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "garage/GarageNews.h"
#include "menu/main/MainScreenNavigationPanel.h"
#include "menu/main/MainScreenScrollSnap.h"
#include "menu/main/MainScreenTopPanel.h"
#include "menu/main/MenuController.h"
#include "progression/days/DailyObjectiveManager.h"
#include "store/StoreManager.h"

namespace vexa {

static const RegisterComponent<MainScreenChildStateButton> registeredButton("MainScreenChildStateButton");
static const RegisterComponent<StateMainScreen> registered("StateMainScreen");

void StateMainScreen::InitializeState(MenuController& menuController) {
    _menuController = &menuController;
    // The pages are gathered once. A later return to the main menu calls this method again, and
    // would otherwise list each page twice.
    if (_childStates.empty())
        for (StateMainScreenViewBase* page : Owner().GetAllInChildren<StateMainScreenViewBase>())
            _childStates.push_back(page);
    // The object tree may hold the pages in another order, but the scroll component gets them from
    // left to right.
    std::ranges::sort(_childStates, {}, [](const auto& page) { return page->PageIndex; });
    _mainScreenScrollSnap = Owner().Get<MainScreenScrollSnap>();
    _mainScreenScrollSnap->Initialize(*this, _childStates);

    Object& navBar = inspMainScreenNavBar->Owner();
    _navBar = navBar.Get<MainScreenNavigationPanel>();
    for (auto* button : navBar.GetAllInChildren<MainScreenChildStateButton>()) {
        auto* control = button->Owner().Get<Button>();
        // This method can run again on the same buttons, so the handler is replaced. An added one
        // would answer a single press several times.
        control->Clicked.Replace([this, button] { OnChildStateSelectButtonPressed(*button); });
    }
    _navBar->InitNavBarPageSelection(PageCount, RacePage);

    for (const auto& page : _childStates) page->InitializeState(*this);
    inspTopPanel->Initialize(*this);
    // Removing first keeps one subscription for this screen, however often it is initialized.
    DailyObjectiveManager::OnObjectiveCompletionAmountChanged.RemoveOwner(this);
    DailyObjectiveManager::OnObjectiveCompletionAmountChanged.Add(this, [this] { ShowBadges(); });
}

void StateMainScreen::OnStateActivated() {
    const StateMainScreenViewBase* racePage = OnPageChanged(RacePage);
    // OnPageChanged lets the page glide into sight. SetPage ends the glide, and shows the page at once.
    if (racePage) _mainScreenScrollSnap->SetPage(*racePage);
}

void StateMainScreen::EndState() {
    StateBase::EndState();
    // This can cut off a running cooldown and leave _navigationOnCooldown true. The next
    // successful OnPageChanged, such as the one in OnStateActivated, starts a new cooldown that
    // clears it.
    StopAllRoutines();
}

static constexpr float PageChangeCooldown = 0.2f;  // seconds

// The cooldown isn't checked here but in the button handler, so code can change the page even
// while the buttons are locked.
StateMainScreenViewBase* StateMainScreen::OnPageChanged(int pageIndex) {
    const auto found =
        std::ranges::find_if(_childStates, [=](const auto& page) { return page->PageIndex == pageIndex; });
    if (found == _childStates.end()) {
        _navigationOnCooldown = false;  // nothing changes, so the buttons may be pressed again at once
        return nullptr;
    }
    StateMainScreenViewBase& page = **found;
    _navBar->SetPageSelection(pageIndex);
    _mainScreenScrollSnap->LerpToPage(page);
    SetActiveChildState(page);
    Stop(_cooldown);  // the last page change would unlock the buttons too early
    // With page changes at 0 s and 0.15 s, the buttons unlock at 0.35 s. The first cooldown alone
    // would have unlocked them at 0.2 s.
    _cooldown = Start(NavigationCooldown(PageChangeCooldown));
    return &page;
}

bool StateMainScreen::IsPageOpen() const {
    return std::ranges::any_of(_childStates, [](const auto& page) { return page->IsOpen(); });
}

bool StateMainScreen::IsPageOpen(int pageIndex) const {
    return std::ranges::any_of(_childStates,
                               [=](const auto& page) { return page->PageIndex == pageIndex && page->IsOpen(); });
}

void StateMainScreen::OnMainScreenMovementStart() {
    std::vector<Ref<StateMainScreenViewBase>> coming;
    for (const auto& page : _childStates) {
        // A page that is already visible keeps its content and isn't refreshed.
        if (page->CanvasEnabled()) continue;
        page->ToggleCanvas(true);
        coming.push_back(page);
    }
    // The canvases are all on by now, and their content follows. Of four coming pages, the last is
    // refreshed three frames after the first.
    Start(RefreshPages(std::move(coming)));
}

// Refreshes one page in each frame. If all pages were refreshed in one frame, the player's swipe would stutter.
Routine StateMainScreen::RefreshPages(std::vector<Ref<StateMainScreenViewBase>> pages) {
    for (const auto& page : pages) {
        // Between two frames a page may have vanished or been hidden by OnPageChangeCompleted. It
        // is then skipped, though its frame is still waited for.
        if (page && page->CanvasEnabled()) page->Refresh();
        co_await NextFrame();
    }
}

// Only the shown page keeps its canvas.
void StateMainScreen::OnPageChangeCompleted(int pageIndex) {
    for (const auto& page : _childStates)
        if (page->PageIndex != pageIndex && page->CanvasEnabled()) page->ToggleCanvas(false);
    // A page shows only a few of its badges at once. This chooses them for the page that has just opened.
    NotificationIndicator::ShowThoseInTurn();
}

void StateMainScreen::SetActiveChildState(StateMainScreenViewBase& page) {
    // Choosing the open page again would end and restart it. When something lies over that page,
    // the active state differs, so the lines below clear it away.
    if (_menuController->GetActiveState() == &page) return;
    _menuController->EndChildStates({this});  // ends all that lies above the main screen
    _menuController->SetActiveState(&page);
}

Routine StateMainScreen::NavigationCooldown(float cooldown) {
    _navigationOnCooldown = true;
    co_await Seconds(cooldown);
    _navigationOnCooldown = false;
}

void StateMainScreen::OnChildStateSelectButtonPressed(const MainScreenChildStateButton& button) {
    // A press that fails these tests is dropped, not kept for later.
    const bool showsPages = State == StateParented;  // the open page lies above this screen
    if (showsPages && !_navigationOnCooldown) OnPageChanged(button.State->PageIndex);
}

void StateMainScreen::OnClickButtonTrackEditor() {
    // The open page and what lies over it are ended before the scene changes.
    _menuController->EndChildStates({this});
    _menuController->StartTrackEditor();
}

// The counts are read anew on each call, so it may be called at any time after a change. Buttons
// of pages without a branch here keep their badge as it is.
void StateMainScreen::ShowBadges() {
    for (auto* button : inspMainScreenNavBar->Owner().GetAllInChildren<MainScreenChildStateButton>()) {
        if (!button->Badge) continue;
        const int page = button->State->PageIndex;
        if (page == ShopPage) {
            const bool hasGift = StoreManager::Instance().FreeProductCount() > 0;
            button->Badge->Initialize(hasGift ? Localization::Translate("General/Buttons/Free") : "");
        } else if (page == GaragePage) {
            const bool hasPlayerSeenAll = !GarageNews::IsNew();
            button->Badge->SetKnown(hasPlayerSeenAll);
            button->Badge->Initialize(GarageNews::Count());
        } else if (page == ObjectivesPage) {
            button->Badge->Initialize(DailyObjectiveManager::ClaimableCount());
        }
    }
}

// Pages switch the bar off while another state lies over them, and on again when that state ends.
void StateMainScreen::EnableNavBar() { inspMainScreenNavBar->SetEnabled(true); }
void StateMainScreen::DisableNavBar() { inspMainScreenNavBar->SetEnabled(false); }

}  // namespace vexa
