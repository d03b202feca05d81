/*
 * Follows one car challenge from before its start until after its end and checks when the menu
 * opens a popup about it. The test starts the challenge, moves the server's clock to its end and
 * changes ChallengeNews::Allowed between the steps, while a helper lets frames pass and reports
 * whether news came up.
 */
#include "menu/career/ChallengeNews.h"
#include "career/events/RaceEventController.h"
#include "core/popups/PopUpManager.h"
#include "engine/ui/Image.h"
#include "menu/main/MenuController.h"
#include "player/record/RewardTracks.h"
#include "progression/PlayerProgressionManager.h"
#include "protocol/IsoDate.h"
#include "social/events/PopupCarChallengeEvent.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

TEST_F(SignedIn, NewsOfAChallengeOpenOnceWhenItBeginsAndAgainWhenItIsOver) {
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    PlayerProgressionManager::Instance().Initialize(Player->Progression, Player->RewardTracks);
    Player->Inventory.CarDatas = {std::make_shared<InventoryCarData>("v_str#3", InventoryCarData::CardsToUnlock)};
    auto build = std::make_shared<CarPartBuild>();
    build->Car = Player->Inventory.CarDatas.front();
    Player->PlayerBuilds.PlayerCarBuilds = {build};
    Instantiate("scenes/MenuScene")->GetInChildren<MenuController>()->ToMainMenu();
    ChallengeNews::Allowed = ChallengeNews::News::All;
    bool hasNextReward = false;  // in the news that opened last
    // Plays up to 3.3 seconds for the popup to come and one more for it to go. Whether a next
    // reward is shown must be read before the popup is closed; without a popup, hasNextReward
    // keeps its old value.
    const auto waitForNews = [&] {
        for (int i = 0; i < 100; ++i) World::Instance().Frame(1 / 30.0f);
        auto* popup = dynamic_cast<PopupCarChallengeEvent*>(PopUpManager::Instance()->ActivePopup());
        if (popup) {
            hasNextReward = popup->NextReward->Owner().ActiveSelf();
            popup->Deactivate();
        }
        for (int i = 0; i < 30; ++i) World::Instance().Frame(1 / 30.0f);
        return popup != nullptr;
    };
    EXPECT_FALSE(waitForNews()) << "There is no challenge yet.";
    RaceEventController& challenge = RaceEventController::Instance();
    EventDefinition event;
    event.Id = "challenge_1";
    event.Car = "v_str#2";  // the player needn't own this car
    event.EndBefore = IsoDate::Of(TimeUtils::CurrentTime() + 3600);
    challenge.StartEvent(event);
    challenge.Leaderboard.emplace();  // the news wait until it has arrived
    EXPECT_TRUE(waitForNews());
    EXPECT_TRUE(hasNextReward);
    // The same challenge has been announced already, so a second wait must bring nothing.
    EXPECT_FALSE(waitForNews());

    challenge.ActiveRaceEvent->Points = 10;  // the game drops an ended challenge without points
    // An hour on, the clock has reached EndBefore, which was set 3600 seconds ahead.
    TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + 3600);
    ChallengeNews::Allowed = ChallengeNews::News::OnlyEnd;  // as right after the day's reward
    EXPECT_TRUE(waitForNews());
    ChallengeNews::Allowed = ChallengeNews::News::All;
    EXPECT_FALSE(hasNextReward) << "After the end, no more rewards can be won.";
    challenge.ActiveRaceEvent.reset();
    ChallengeNews::Allowed = ChallengeNews::News::None;
}

}  // namespace
}  // namespace vexa
