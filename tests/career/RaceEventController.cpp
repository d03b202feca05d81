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

}  // namespace
}  // namespace vexa
