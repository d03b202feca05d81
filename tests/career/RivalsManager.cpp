#include "career/RivalsManager.h"

#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "protocol/TrackProgressions.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

TEST_F(SignedIn, ANewDayAlonePassesNoRivals) {
    Random::Shared() = Random(3);
    Preferences::Delete(RivalsManager::PREFS_RIVAL_JSON);
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    // Near the end of a stretch of the career, new rivals may stand behind the player.
    Player->Progression.CareerTrophies = Player->RewardTracks->CareerTrack.Config.UnlockRequirements.back() - 10;
    RivalsManager& rivals = RivalsManager::Instance();
    EXPECT_TRUE(rivals.TakePassed().empty());
    // Each day, some rivals leave the stretch, and others join the player there.
    for (int day = 1; day <= 60; ++day) {
        TimeUtils::SaveServerTime(TimeUtils::CurrentTime() + TimeUtils::DAY_AS_SECONDS);
        EXPECT_TRUE(rivals.TakePassed().empty()) << "on day " << day;
    }
    Player->Progression.CareerTrophies = rivals.Standings().front().Trophies + 1;
    EXPECT_FALSE(rivals.TakePassed().empty());
}

}  // namespace
}  // namespace vexa
