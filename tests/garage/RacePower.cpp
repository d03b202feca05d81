/*
 * Checks that a running challenge raises the power of its own car wherever the race power is asked
 * for, while the car's card and the player's builds keep showing the plain one. A second car
 * without a bonus serves as the comparison.
 */
#include "garage/RacePower.h"

#include "core/ports/RaceEvents.h"
#include "garage/UICard.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

// While a challenge runs, its car is 20 % stronger.
TEST_F(SignedIn, TheCarOfTheChallengeShowsHowMuchStrongerItIs) {
    struct : RaceEvents {
        double AttributeFactor(const std::string& carId) override { return carId == "v_str#2" ? 1.2 : 1; }
        // 38 hours from now, which is shown below as "1d 14h".
        std::int64_t EndsAt() const override { return TimeUtils::CurrentTime() + (24 + 14) * 3600; }
    } challenge;
    // From here on the power functions ask this challenge for the factor.
    RaceEvents::Bind(challenge);
    constexpr int Cards = InventoryCarData::CardsToUnlock;
    const auto featured = std::make_shared<InventoryCarData>("v_str#2", Cards);
    const auto other = std::make_shared<InventoryCarData>("v_str#3", Cards);
    EXPECT_GT(RacePower(featured), Player->PlayerBuilds.PowerOf(featured));
    EXPECT_EQ(RacePower(other), Player->PlayerBuilds.PowerOf(other));
    const int own = Player->PlayerBuilds.PowerOf(featured);
    // Behind the car's own power stands what the challenge lends it, in a colour tag.
    EXPECT_TRUE(PowerText(*featured, own).starts_with("Power " + std::to_string(own) + " <"));
    EXPECT_NE(PowerText(*featured, own).find("+20%"), std::string::npos);
    // The number shown is the one passed in, not one worked out from the car.
    EXPECT_EQ(PowerText(*other, 1), "Power 1");
    EXPECT_EQ(UICard::PowerOf(featured), own) << "the car's card shows its own power";
    EXPECT_EQ(LentFor(*featured), "1d 14h");
    EXPECT_EQ(LentFor(*other), "");
}

}  // namespace
}  // namespace vexa
