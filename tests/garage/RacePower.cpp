#include "garage/RacePower.h"

#include "core/ports/RaceEvents.h"
#include "tests/player/Goods.h"

namespace vexa {
namespace {

TEST_F(SignedIn, TheCarOfTheChallengeShowsWhatItIsLent) {
    struct : RaceEvents {
        double AttributeFactor(const std::string& carId) override { return carId == "v_str#2" ? 1.2 : 1; }
        std::int64_t EndsAt() const override { return TimeUtils::CurrentTime() + (24 + 14) * 3600; }
    } challenge;
    RaceEvents::Bind(challenge);
    const auto featured = std::make_shared<InventoryCarData>("v_str#2", 10);
    const auto other = std::make_shared<InventoryCarData>("v_str#3", 10);
    EXPECT_GT(RacePower(featured), Player->PlayerBuilds.PowerOf(featured));
    EXPECT_EQ(RacePower(other), Player->PlayerBuilds.PowerOf(other));
    EXPECT_NE(RacePowerText(*featured, 1).find("+20%"), std::string::npos);
    EXPECT_EQ(RacePowerText(*other, 1).find("%"), std::string::npos);
    EXPECT_EQ(LentFor(*featured), "1d 14h");
    EXPECT_EQ(LentFor(*other), "");
}

}  // namespace
}  // namespace vexa
