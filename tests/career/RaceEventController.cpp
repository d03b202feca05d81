/*
 * Writes a running challenge to the preferences as JSON and lets the controller load it through
 * Initialize, once with a car that is gone and once for two players who share the device. The
 * controller is a single instance that outlives a test, so each test resets ActiveRaceEvent at its
 * end.
 */
#include "career/events/RaceEventController.h"

#include "engine/base/Preferences.h"
#include "protocol/IsoDate.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

// A challenge without a car could be neither shown nor paid, and no other challenge could begin after it.
TEST_F(SignedIn, AChallengeGoesOnWhenAnUpdateHasWithdrawnItsCar) {
    RaceEventInfo begun{.Points = 10, .Player = Player->Profile.Id};
    // The end lies an hour ahead, so the challenge is still running when Initialize loads it.
    begun.Data = {.EndBefore = IsoDate::Of(TimeUtils::CurrentTime() + 3600), .Car = "v_gone#1", .Id = "challenge_1"};
    Preferences::Set(RaceEventController::Stored, ToJson(begun).Text());
    RaceEventController& challenge = RaceEventController::Instance();
    challenge.Initialize();
    ASSERT_TRUE(challenge.ActiveRaceEvent);
    EXPECT_TRUE(challenge.IsFeaturedCar(challenge.FeaturedCar()->Id)) << "the car that is shown earns the extra points";
    challenge.ActiveRaceEvent.reset();
}

TEST_F(SignedIn, TwoPlayersOfADeviceKeepTheirOwnChallenges) {
    const std::string me = Player->Profile.Id;
    const std::string sister = "sister";
    RaceEventInfo begun{.Points = 10, .Player = sister};
    begun.Data = {.EndBefore = IsoDate::Of(TimeUtils::CurrentTime() + 3600),
                  .Car = Player->PlayerBuilds.ActiveCar().Id,
                  .Id = "challenge_1"};
    Preferences::Set(RaceEventController::Stored, ToJson(begun).Text());
    RaceEventController& challenge = RaceEventController::Instance();
    challenge.Initialize();
    EXPECT_FALSE(challenge.ActiveRaceEvent) << "the stored challenge is the sister's";

    begun.Player = me;
    challenge.ActiveRaceEvent = begun;
    challenge.Save();
    // From here on the sister is the one who plays. Her challenge was stored first, and saving
    // this player's own must not have replaced it.
    Player->Profile.Id = sister;
    challenge.Initialize();
    ASSERT_TRUE(challenge.ActiveRaceEvent);
    EXPECT_EQ(challenge.ActiveRaceEvent->Player, sister);
    challenge.ActiveRaceEvent.reset();
    Player->Profile.Id = me;
}

}  // namespace
}  // namespace vexa
