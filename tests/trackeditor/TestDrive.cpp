#include <gtest/gtest.h>

#include "app/Boot.h"
#include "core/flow/MainController.h"
#include "core/popups/InGameNotificationPanel.h"
#include "engine/base/Application.h"
#include "engine/base/Localization.h"
#include "engine/base/Random.h"
#include "engine/scene/Make.h"
#include "engine/ui/CanvasGroup.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "race/drivers/Drv_AIWaypointsContainer.h"
#include "race/drivers/RivalPace.h"
#include "race/flow/RaceController.h"
#include "reports/GuestRace.h"
#include "tests/trackeditor/Workshop.h"
#include "track/land/ThemeManager.h"
#include "trackeditor/show/TrackTestResultPanel.h"

namespace vexa {
namespace {

// A round track. A new road leads up by three cells. From there, each digit leads it on by a cell, in a direction as on
// a number pad.
constexpr const char* Ring = "96632221447";

// Drives on tracks that the player has drawn.
struct TestDrive : testing::Test {
    TestDrive() {
        Application::SetHeadless(true);
        Time::DriveByHand(1'700'000'000);
        Random::Shared() = Random(5);
        ConnectRooms();
        GuestRace::SignIn();
    }
    ~TestDrive() override {
        World::Instance().Clear();
        PlayerData::Self.reset();
    }
    static TrackData Draw(std::string_view way) {
        Workshop shop;
        EXPECT_TRUE(shop.Draw(way) && shop.Track().Closed());
        TrackData track = shop.Track().Data;
        World::Instance().Clear();
        return track;
    }
    static Track& Build(const TrackData& track) {
        TrackBuilder& builder = *ThemeManager::Instance().InstantiateBuilderFor(track, ObjectMode::Play);
        builder.IsSeen = false;
        return *Track::CreateTrack(track, builder);
    }
    static bool RunUntil(const std::function<bool()>& condition, float seconds) {
        for (float t = 0; t < seconds && !condition(); t += GuestRace::Frame) World::Instance().Frame(GuestRace::Frame);
        return condition();
    }
};

TEST_F(TestDrive, EveryLandHasAWayForRivals) {
    TrackData track = Draw(Ring);
    for (const TrackAssetData& known : MasterCatalog::AllTracks()) {
        track.EnvironmentData.TrackEnvironmentTypeId = known.Data().EnvironmentData.TrackEnvironmentTypeId;
        const auto* way = Build(track).Owner().GetInChildren<Drv_AIWaypointsContainer>(InactiveToo);
        EXPECT_TRUE(way && way->waypoints.size() > 20) << track.EnvironmentData.TrackEnvironmentTypeId;
        World::Instance().Clear();
    }
}

TEST_F(TestDrive, RivalsAreSlowerWhereTheRoadBends) {
    TrackData bends = Draw("979631313131478");
    const float onBends = RivalPace::ForBendsOf(Build(bends)), onRing = RivalPace::ForBendsOf(Build(Draw(Ring)));
    // These factors on the rivals' pace should differ clearly, but by less than a fifth.
    EXPECT_LT(onBends, onRing - 0.08f);
    EXPECT_GT(onBends, onRing - 0.2f);
    SetProperty(bends, "rivalPace", 1.03f);
    EXPECT_FLOAT_EQ(RivalPace::ForBendsOf(Build(bends)), 1.03f) << "the game's own tracks say it themselves";
}

// The last driver is told that the others have finished. His own race ends here because his time is up.
TEST_F(TestDrive, TheNoticeToTheLastDriverLeavesWhenHisRaceEnds) {
    Make("widgets/notice").Persist();
    GuestRace::GoToEditorTrack(Draw(Ring));
    ASSERT_TRUE(GuestRace::WaitForGrid());
    GuestRace::PressStart();
    const auto* notices = InGameNotificationPanel::Instance();
    const auto isTold = [&] { return notices->Owner().Get<CanvasGroup>()->Alpha > 0; };
    ASSERT_TRUE(RunUntil(isTold, 120)) << "the others have finished";
    const auto& controller = *World::Instance().FindFirst<RaceController>();
    controller.StateRace->RaceTimer->TimeLimit = controller.StateRace->RaceTimer->RaceTime;
    ASSERT_TRUE(RunUntil(GuestRace::IsOver, 1));
    EXPECT_FALSE(RunUntil(isTold, 3)) << "the notice is gone, and doesn't come back";
    EXPECT_EQ(World::Instance().FindFirst<TrackTestResultPanel>()->InspPlayerTimeDisplay->Value,
              Localization::Translate("Race/Online/Not Home"));
}

}  // namespace
}  // namespace vexa
