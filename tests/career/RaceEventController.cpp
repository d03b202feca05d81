#include "career/events/RaceEventController.h"

#include "engine/base/Preferences.h"
#include "protocol/IsoDate.h"
#include "tests/player/Goods.h"

namespace vexa {
namespace {

// Without a car it could be neither shown nor paid, and none would follow it.
TEST_F(SignedIn, AChallengeGoesOnWhenAnUpdateHasWithdrawnItsCar) {
    RaceEventInfo begun{.Points = 10, .Player = Player->Profile.Id};
    begun.Data = {.EndBefore = IsoDate::Of(TimeUtils::CurrentTime() + 3600), .Car = "v_gone#1", .Id = "challenge_1"};
    Preferences::Set(RaceEventController::Stored, ToJson(begun).Text());
    RaceEventController& challenge = RaceEventController::Instance();
    challenge.Initialize();
    ASSERT_TRUE(challenge.ActiveRaceEvent);
    EXPECT_TRUE(challenge.IsFeaturedCar(challenge.FeaturedCar()->Id));
    challenge.ActiveRaceEvent.reset();
    Preferences::Delete(RaceEventController::Stored);
}

TEST_F(SignedIn, AChallengeWaitsForItsPlayerWhileAnotherHasHisOwn) {
    const std::string me = Player->Profile.Id;
    RaceEventInfo begun{.Points = 10, .Player = "somebody else"};
    begun.Data = {.EndBefore = IsoDate::Of(TimeUtils::CurrentTime() + 3600),
                  .Car = Player->PlayerBuilds.ActiveCar().Id,
                  .Id = "challenge_1"};
    Preferences::Set(RaceEventController::Stored, ToJson(begun).Text());
    RaceEventController& challenge = RaceEventController::Instance();
    challenge.Initialize();
    EXPECT_FALSE(challenge.ActiveRaceEvent);
    begun.Player = me;
    challenge.ActiveRaceEvent = begun;
    challenge.Save();
    Player->Profile.Id = "somebody else";
    challenge.Initialize();
    ASSERT_TRUE(challenge.ActiveRaceEvent);
    EXPECT_EQ(challenge.ActiveRaceEvent->Player, "somebody else");
    challenge.ActiveRaceEvent.reset();
    Player->Profile.Id = me;
}

}  // namespace
}  // namespace vexa
