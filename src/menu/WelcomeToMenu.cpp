#include "menu/WelcomeToMenu.h"

#include <utility>

#include "career/CupManager.h"
#include "career/RacePay.h"
#include "career/events/EventTickets.h"
#include "core/popups/PopUpManager.h"
#include "menu/career/ChallengeNews.h"
#include "menu/career/StateRaceView.h"
#include "menu/days/LoginRewardTrackController.h"
#include "player/record/StatsManager.h"
#include "progression/PlayerProgressionManager.h"
#include "relay/session/ServerHelper.h"
#include "services/PopupRateApp.h"
#include "services/accounts/AccountLink.h"
#include "store/HotOfferController.h"

namespace vexa {

// Whether the day's reward and an offer may still open. Each opens at most once after the game has started, and not at
// all for a player who hadn't finished the tutorials by then.
static bool dayRewardMayOpen = false, offerMayOpen = false;

// Only one offer a day opens by itself: the shop's, or the one for the challenge's car.
static bool MakeOffer() {
    if (ChallengeNews::WasOfferedToday() || !offerMayOpen) return false;
    offerMayOpen = false;
    auto* offers = HotOfferController::Instance();
    const bool isShown = offers && offers->CheckForQueuedOffer();  // shows a new offer, if there is one
    if (isShown) ChallengeNews::NoteOffer();
    return isShown;
}

static void PresentNews(bool knowsTheGame) {
    PlayerProgressionManager::Instance().TriggerPendingProgressionUpdates();
    AccountLink::AskInMenu();  // which garage the player wants, if a login has found a second one
    if (!knowsTheGame) return;
    // After the day's reward, most other news wait until the player comes back from a race. Only the end of a challenge
    // can't wait: until its reward is claimed, his races bring no points in the next one.
    const bool hasRewardOpened = std::exchange(dayRewardMayOpen, false) && LoginRewardTrackController::OpenIfDue();
    ChallengeNews::Allowed = hasRewardOpened ? ChallengeNews::News::OnlyEnd : ChallengeNews::News::All;
    if (hasRewardOpened) return;
    // The challenge may offer its car only when nothing else has opened. That is known at the end of this function.
    ChallengeNews::MayOffer = false;
    const PopUpManager* popups = PopUpManager::Instance();
    if (!popups || popups->PopupsActive) return;
    if (RateAppManager::CheckAppRatingStatus()) return;  // it asks for a rating now
    if (MakeOffer()) return;
    ChallengeNews::MayOffer = true;
}

void WelcomeToMenu(bool first) {
    StateRaceView* page = StateRaceView::Instance();
    if (page) page->ShowWinnings();
    CupManager::Instance().CupFinished = false;  // only the transition to the menu reads it
    RacePay::PayOwed();
    EventTickets::GiveBack();         // the ticket of a race that never began
    relay::ServerHelper::Instance();  // made here, it measures the relays while the player looks round
    const bool knowsTheGame = StatsManager::Instance().IsCompleted(StatIds::ALL_TUTORIALS_COMPLETE);
    if (first) {
        dayRewardMayOpen = offerMayOpen = knowsTheGame;
    } else if (const auto& last = CupManager::Instance().LastReward) {
        const bool isWon = last->Place == 0;
        RateAppManager::NoteRace(isWon);  // a rating is asked for only after a win
    }
    if (page) page->WhenFree([knowsTheGame] { PresentNews(knowsTheGame); });
}

}  // namespace vexa
