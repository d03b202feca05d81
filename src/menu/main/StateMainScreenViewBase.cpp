#include "menu/main/StateMainScreenViewBase.h"

#include "core/popups/InGameNotificationPanel.h"
#include "core/popups/PopupConfirmation.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"

namespace vexa {

// A notice of one page would cover the title of the next.
static void DropNotices() {
    if (auto* notices = InGameNotificationPanel::Instance()) notices->SlideOut(0.2f);
}

void StateMainScreenViewBase::InitializeState(StateMainScreen& mainScreen) {
    _mainScreen = &mainScreen;
    _myCanvasGroup = Owner().Get<CanvasGroup>();
    ToggleCanvasInteraction(false);
    ToggleCanvas(true);  // all pages are shown until StateMainScreen opens one and hides the others
}

void StateMainScreenViewBase::OnStateActivated() {
    UIStateBase::OnStateActivated();
    ToggleCanvasInteraction(true);
    _mainScreen->EnableNavBar();
    _mainScreen->ShowBadges();
    Announce(*this);
}

void StateMainScreenViewBase::EndState() {
    UIStateBase::EndState();
    ToggleCanvasInteraction(false);
    DropNotices();
}

// `childState` has opened over this page.
void StateMainScreenViewBase::OnStateParented(StateBase& childState) {
    DropNotices();
    ToggleCanvasInteraction(false);
    ToggleCanvas(false);
    _mainScreen->DisableNavBar();
    Announce(childState);
}

void StateMainScreenViewBase::OnChildStateEnded(StateBase&) {
    ToggleCanvasInteraction(true);
    ToggleCanvas(true);
    _mainScreen->EnableNavBar();
    _mainScreen->ShowBadges();
    Announce(*this);
}

void StateMainScreenViewBase::OnBackPressed() {
    if (PageIndex != StateMainScreen::RacePage) {
        _mainScreen->OnPageChanged(StateMainScreen::RacePage);
        return;
    }
    PopupConfirmationContent question;
    question.Type = PopupConfirmations::Quit;
    question.ConfirmIsRed = true;
    question.Message = Localization::Translate("Menu/Quit");
    question.ConfirmationAction = [] { Application::Quit(); };
    question.MaskClosesPopup = false;
    ShowPopupConfirmation(std::move(question));
}

void StateMainScreenViewBase::ToggleCanvasInteraction(bool enabled) {
    if (_myCanvasGroup) _myCanvasGroup->Interactable = _myCanvasGroup->BlocksTouches = enabled;
    // The shade darkens and blurs the garage behind the page. It goes at once, while the page still glides away.
    if (Shade) Shade->SetEnabled(enabled);
}

void StateMainScreenViewBase::Announce(StateBase& state) {
    if (MenuController* menu = _mainScreen->GetMenuController())
        menu->EventManager().QueueEvent(ViewChangedEvent(&state));
}

}  // namespace vexa
