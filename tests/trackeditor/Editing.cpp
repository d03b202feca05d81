/*
 * Tests edits of a track, from single steps of the road up to long random runs. A Workshop applies
 * the editor's rules directly, while a Gardener works through the opened editor; both offer the
 * track, its history, a Record text for comparing states and a Fault text that is empty when
 * nothing is wrong. The random tests take each change back and redo it, comparing records each
 * time. MakeLoop supplies closed tracks to the Gardener's run and to the race at the end. The
 * world is shared, so it is cleared between tests and between scenes.
 */
#include <gtest/gtest.h>

#include <cstdlib>
#include <map>

#include "reports/RaceRun.h"
#include "tests/trackeditor/Gardener.h"
#include "tests/trackeditor/Workshop.h"
#include "track/build/ObjectOnTrack.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/rules/SegmentEdits.h"

namespace vexa {

// Long runs: EDITS=10000 LOOPS=100 build/test-trackeditor
static int Wanted(const char* name, int otherwise) {
    const char* value = std::getenv(name);
    // Text that is no number gives 0 through atoi, and the loops that use it then run no round at
    // all.
    return value ? std::atoi(value) : otherwise;
}

// Some tests change a track in a Workshop: by the editor's rules, but without its screen. In the others, a Gardener
// opens the whole editor and works with a finger, as a player does.
class Editing : public testing::Test {
protected:
    void TearDown() override { World::Instance().Clear(); }
};

TEST_F(Editing, ExtendsByTheRules) {
    Workshop shop;
    const auto reason = [&] { return shop.Rules().Reasons().back(); };
    // Steps are counted in cells from the road's end, x to the side and z ahead. A zero step leads
    // to the same cell, one back turns round on the road, and two ahead skip a cell.
    EXPECT_FALSE(shop.Extend(0, 0));
    EXPECT_EQ(reason(), "fromNode is same as toNode");
    EXPECT_FALSE(shop.Extend(0, -1));
    EXPECT_EQ(reason(), "Angle not in allowed angles: 180 deg");
    EXPECT_FALSE(shop.Extend(0, 2));
    EXPECT_EQ(reason(), "fromNode not connected to toNode");
    // Round to the left and back to the start, which is entered from the side.
    for (const auto& [x, z] : {std::pair{-1, 0}, {-1, 0}, {0, -1}, {0, -1}, {0, -1}, {1, 0}})
        EXPECT_TRUE(shop.Extend(x, z));
    EXPECT_FALSE(shop.Track().Closed());
    // Together the seven steps lead 0 cells sideways and 3 back, which is the first of a new
    // track's four cells.
    EXPECT_TRUE(shop.Extend(1, 0));
    EXPECT_EQ(reason(), "Closing track OK");
    EXPECT_TRUE(shop.Track().Closed());
    EXPECT_FALSE(shop.Extend(0, 1));
    EXPECT_EQ(shop.Fault(), "");
}

TEST_F(Editing, BridgesOverItselfAndStaysSoAfterRedo) {
    Workshop shop;
    // With the road's end at (0, 0), these steps pass (0, 2) and (2, 2) and reach (1, 0). One more
    // to the left comes back to (0, 0), where the road already runs north.
    for (const auto& [x, z] : {std::pair{0, 1}, {0, 1}, {1, 0}, {1, 0}, {0, -1}, {0, -1}, {-1, 0}})
        ASSERT_TRUE(shop.Extend(x, z)) << shop.Rules().Reasons().back();
    // This step crosses the road.
    ASSERT_TRUE(shop.Extend(-1, 0)) << shop.Rules().Reasons().back();
    const auto& segments = shop.Track().TrackSegments();
    constexpr float bridgeHeight = 6;  // metres
    EXPECT_EQ(segments.back().EndElevation(), bridgeHeight);
    // The segment before the bridge climbs, so its end is raised as well. The edit thus changes an
    // older segment besides adding one, and undo must restore both.
    EXPECT_EQ(segments[segments.size() - 2].EndElevation(), bridgeHeight);
    ASSERT_TRUE(shop.Extend(-1, 0));
    const std::string drawn = shop.Record();
    shop.History().Undo(2);
    shop.History().Redo(2);
    EXPECT_EQ(shop.Record(), drawn);
    // Without the bridge nothing is left of its ramp.
    shop.Shorten();
    shop.Shorten();
    EXPECT_EQ(segments.back().EndElevation(), 0);
}

TEST_F(Editing, PassesBelowARaisedRoadWhicheverWayItRuns) {
    using Steps = std::vector<std::pair<int, int>>;
    struct Case {
        Steps Road;  // from the end of a new track; the third and the fourth step are lifted
        Steps Back;  // the last step passes below them
    };
    // The road north passes (0, 3) and (0, 4) with its third and fourth step. Going back from (0,
    // 7) by way of (2, 7) and (2, 4) ends at (0, 4), below the fourth. The road east is crossed at
    // (3, 1) in the same way.
    const Steps north(7, {0, 1}), east{{0, 1}, {1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}, {1, 0}};
    const Case cases[] = {
        {north, {{1, 0}, {1, 0}, {0, -1}, {0, -1}, {0, -1}, {-1, 0}, {-1, 0}}},
        {north, {{-1, 0}, {-1, 0}, {0, -1}, {0, -1}, {0, -1}, {1, 0}, {1, 0}}},
        {east, {{0, 1}, {0, 1}, {-1, 0}, {-1, 0}, {-1, 0}, {0, -1}, {0, -1}}},
        {east, {{0, -1}, {0, -1}, {-1, 0}, {-1, 0}, {-1, 0}, {0, 1}, {0, 1}}},
    };
    for (const auto& [road, back] : cases) {
        Workshop shop;
        for (const auto& [x, z] : road) ASSERT_TRUE(shop.Extend(x, z)) << shop.Rules().Reasons().back();
        const auto& segments = shop.Track().TrackSegments();
        const std::vector<std::string> lifted{segments[6].Id, segments[7].Id};  // a new track has four segments
        const SegmentEdits edits(shop.Track());
        ASSERT_TRUE(ChangeTrack(shop.Track(), shop.History(), "lift",
                                [&](TrackData&) { return edits.ChangeElevationBy(lifted, RoadRules::LiftStep); }));
        for (const auto& [x, z] : back) EXPECT_TRUE(shop.Extend(x, z)) << shop.Rules().Reasons().back();
        EXPECT_EQ(segments.back().EndElevation(), 0);
        EXPECT_EQ(shop.Fault(), "");
        // TearDown comes once, after the whole test, so each case clears the world for the next.
        World::Instance().Clear();
    }
}

TEST_F(Editing, BuildsNoBridgeOverTheStart) {
    Workshop shop;
    for (const auto& [x, z] : {std::pair{-1, 0}, {-1, 0}, {0, -1}, {0, -1}, {1, 0}}) ASSERT_TRUE(shop.Extend(x, z));
    EXPECT_FALSE(shop.Extend(1, 0));
    EXPECT_EQ(shop.Rules().Reasons().back(), "A bridge over the start");
}

TEST_F(Editing, KeepsTheStartAndWhatStandsOnTheRoad) {
    Workshop shop;
    const SegmentEdits edits(shop.Track());
    // More calls than there are segments to take: two go, and the remaining calls must leave the
    // start and the line alone.
    for (int i = 0; i < 9; ++i) shop.Shorten();
    EXPECT_EQ(shop.Track().TrackSegments().size(), 2u);
    const std::vector<std::string> all{"start", "line"};
    EXPECT_TRUE(edits.Deletable(all).empty());
    EXPECT_TRUE(edits.Liftable(all, RoadRules::LiftStep).empty());

    // The line stays in its place when the road is closed and opened.
    for (const auto& [x, z] : {std::pair{0, 1}, {0, 1}, {-1, 0}, {0, -1}, {0, -1}, {0, -1}})
        ASSERT_TRUE(shop.Extend(x, z));
    // Looked up afresh on each call, since an edit may put another object in its place.
    const auto line = [&] { return shop.Track().ObjectsOnTrack.front()->Owner().Position(); };
    const Vector3 before = line();
    ASSERT_TRUE(shop.Extend(1, 0));
    ASSERT_TRUE(shop.Track().Closed());
    EXPECT_LT(Distance(line(), before), 0.5f);
    ChangeTrack(shop.Track(), shop.History(), "", [&](TrackData&) { return edits.SetClosed(false); });
    EXPECT_LT(Distance(line(), before), 0.5f);
}

TEST_F(Editing, DeletesAThingAgainAfterEarlierStepsWereUndone) {
    Workshop shop;
    ObjectOnTrackData banner;
    banner.TypeId = "banner";
    ASSERT_TRUE(shop.Extend(0, 1));
    ChangeTrack(shop.Track(), shop.History(), "Insert Object", [&](TrackData& data) {
        data.TrackObjects.push_back(banner);
        return true;
    });
    // The command gets the banner's data, not the object on the track. Undoing three steps takes
    // that object away and redoing makes another, so the command has to find it anew.
    shop.History().ExecuteAndStoreCommand(std::make_shared<CommandDeleteObject>(shop.Track(), banner));
    const std::string end = shop.Record();
    shop.History().Undo(3);
    EXPECT_FALSE(shop.History().IsUndoAvailable());
    shop.History().Redo(3);
    EXPECT_EQ(shop.Record(), end);
    EXPECT_EQ(shop.History().UndoDescription, "Delete object");
}

TEST_F(Editing, ARoadThroughAWoodClearsItsWay) {
    Workshop shop;
    ChangeTrack(shop.Track(), shop.History(), "Insert Object", [&](TrackData& data) {
        // The road's next cell is 60 metres wide, with its middle at x 0 and z 180.
        for (const float x : {0.0f, 40.0f}) {
            ObjectOnTrackData tree;
            tree.TypeId = "pine";
            tree.ObjectSnapMode = ObjectSnapMode::SnapToGrid;
            tree.Position = Vector3{x, 0, 180};
            data.TrackObjects.push_back(tree);
        }
        return true;
    });
    // The cell spans x from -30 to 30. The tree at 0 stands in it and goes, the one at 40 stays.
    // Road and tree belong to one step, so a single undo brings the tree back.
    ASSERT_TRUE(shop.Extend(0, 1));
    EXPECT_EQ(shop.Track().Data.TrackObjects.size(), 2u) << "the line, and the tree beside the road";
    shop.History().Undo(1);
    EXPECT_EQ(shop.Track().Data.TrackObjects.size(), 3u);
}

TEST_F(Editing, HistoryStartsAnewOnceItIsLongerThanItsLimit) {
    Workshop shop;
    CommandHistory& history = shop.History();
    history._commandHistoryLimit = 3;
    const auto step = [&](const char* name) {
        ChangeTrack(shop.Track(), history, name, [](TrackData&) { return true; });
    };
    for (const char* name : {"a", "b", "c"}) step(name);
    history.Undo(2);
    // Undo leaves only a done, and a new step drops the undone b and c, so the list holds a and d.
    step("d");
    EXPECT_EQ(history.CommandList.size(), 2u);
    EXPECT_EQ(history.UndoDescription, "d");
    EXPECT_EQ(history.RedoDescription, "");
    for (const char* name : {"e", "f"}) step(name);
    EXPECT_EQ(history.CommandList.size(), 4u);
    // The length is compared before a step is added: f finds 3 steps, still fits and makes 4,
    // while g finds 4, more than the limit, and starts a list of its own.
    step("g");
    EXPECT_EQ(history.CommandList.size(), 1u);
}

TEST_F(Editing, NoEditMakesABadTrackAndEachCanBeTakenBack) {
    Workshop shop;
    Random random(7);
    const int edits = Wanted("EDITS", 250);
    std::string before = shop.Record();
    for (int i = 0; i < edits; ++i) {
        const std::string what = shop.EditAtRandom(random);
        ASSERT_EQ(shop.Fault(), "") << i << " " << what;
        const std::string after = shop.Record();
        // An edit may be refused and change nothing. Undoing then could take back an earlier one.
        if (after != before) {
            shop.History().Undo(1);
            ASSERT_EQ(shop.Record(), before) << i << " " << what;
            shop.History().Redo(1);
            ASSERT_EQ(shop.Record(), after) << i << " " << what;
        }
        // Reloading replaces the track's contents while the history stays, so the undo steps that
        // follow show whether commands still work on a track that was built anew.
        if (i % 20 == 0) shop.Track().LoadTrackData(*ReadTrackData(after));
        ASSERT_EQ(shop.Record(), after) << i << " " << what;
        before = after;
        World::Instance().Frame(0.02f);
    }
    const std::string end = shop.Record();
    // Far more than the 250 edits of a usual run, so both calls must simply stop when no step is
    // left.
    shop.History().Undo(2000);
    shop.History().Redo(2000);
    EXPECT_EQ(shop.Record(), end);
}

TEST_F(Editing, TheRoadFollowsAFinger) {
    // Cells are 60 metres wide, so the row at z 120 ends at 150 and a finger at 149 is still in
    // it. In the last case the finger turns at x 130, in the cell at 120, and returns to 58, in
    // the cell at 60; the road gives the farther cell back.
    const struct {
        const char* What;
        std::vector<Vector3> Finger;  // from the road's end on
        std::vector<Vector3> Road;    // the cells that it adds
    } cases[] = {
        {"along a row", {{0, 0, 120}, {180, 0, 120}}, {{60, 0, 120}, {120, 0, 120}, {180, 0, 120}}},
        {"along the border of two rows", {{0, 0, 120}, {0, 0, 149}, {130, 0, 149}}, {{60, 0, 120}, {120, 0, 120}}},
        {"aslant", {{0, 0, 120}, {60, 0, 180}, {120, 0, 180}}, {{60, 0, 180}, {120, 0, 180}}},
        {"there and back", {{0, 0, 120}, {130, 0, 120}, {58, 0, 120}}, {{60, 0, 120}}},
    };
    const TrackData start = Workshop().Track().Data;
    for (const auto& drawn : cases) {
        World::Instance().Clear();
        Gardener gardener(start);
        gardener.DrawRoad(drawn.Finger);
        const auto& cells = gardener.Track().TrackSegments();
        ASSERT_EQ(cells.size(), start.TrackSegmentDatas.size() + drawn.Road.size()) << drawn.What;
        for (std::size_t i = 0; i < drawn.Road.size(); ++i)
            EXPECT_LT(Distance<Vector3>(cells[start.TrackSegmentDatas.size() + i].GridPosition, drawn.Road[i]), 1)
                << drawn.What;
    }
}

// A loop with bridges, ramps and banks.
static TrackData MakeLoop(Random& random) {
    while (true) {
        Workshop shop;
        // A draw that fails is thrown away with its world. The random numbers go on from where
        // they were, so the next try differs.
        if (!shop.DrawLoop(random, random.Range(6, 30))) {
            World::Instance().Clear();
            continue;
        }
        const SegmentEdits edits(shop.Track());
        constexpr float banked = 1;  // 0 would be level
        for (int i = 0; i < 12; ++i) {
            const std::string id = random.Pick(shop.Track().TrackSegments()).Id;
            ChangeTrack(shop.Track(), shop.History(), "", [&](TrackData&) {
                if (i == 0) return edits.SetElement({id}, "ice");
                // Of the twelve rounds, number 0 lays ice, 3, 6 and 9 bank a segment, and the
                // other eight lift one.
                return i % 3 ? edits.ChangeElevationBy({id}, RoadRules::LiftStep) : edits.SetTwist({id}, banked);
            });
        }
        // ASSERT can't be used in a function that returns a value, so a fault here is noted and
        // the function goes on.
        EXPECT_EQ(shop.Fault(), "");
        const TrackData loop = shop.Track().Data;
        World::Instance().Clear();
        return loop;
    }
}

TEST_F(Editing, ThingsStandWhereTheyMayAndEachStepCanBeTakenBack) {
    Random random(5);
    Gardener gardener(MakeLoop(random));
    std::map<std::string, int> made;
    std::string before = gardener.Record();
    for (int i = 0, edits = Wanted("EDITS", 250); i < edits; ++i) {
        const std::string what = gardener.EditAtRandom(random);
        ASSERT_EQ(gardener.Fault(), "") << i << " " << what;
        const std::string after = gardener.Record();
        if (after != before) {
            ++made[what];
            gardener.History().Undo(1);
            ASSERT_EQ(gardener.Record(), before) << i << " " << what;
            gardener.History().Redo(1);
            ASSERT_EQ(gardener.Record(), after) << i << " " << what;
        }
        if (i % 20 == 0) gardener.Track().LoadTrackData(*ReadTrackData(after));
        ASSERT_EQ(gardener.Record(), after) << i << " " << what;
        before = after;
    }
    // Without these counts the loop would also pass if the touches changed nothing. They need
    // enough edits, so a very small EDITS fails here.
    EXPECT_GT(made["move"], 5);
    EXPECT_GT(made["remove"], 5);
    EXPECT_GT(made["change place"], 3);  // takes the whole track to another land
    // Plants are counted by the button's name. With move, remove and change place taken off, more
    // than 10 kinds means that at least 8 different things were planted.
    EXPECT_GT(made.size(), 10u);
}

TEST_F(Editing, AllCarsFinishOnAnyLoopWithoutFaults) {
    Random random(3);
    for (int loop = 0, loops = Wanted("LOOPS", 2); loop < loops; ++loop) {
        RaceRunSettings settings;
        {
            Gardener gardener(MakeLoop(random));
            for (int i = 0; i < 12; ++i) gardener.EditAtRandom(random);
            settings.Record = gardener.Track().Data;
            World::Instance().Clear();
        }
        const RaceRunResult race = RunRace(settings);
        ASSERT_EQ(race.Problem, "");
        std::string events;
        for (const std::string& event : race.Events) events += event + "\n";
        for (const RaceRunCar& car : race.Cars)
            ASSERT_EQ(std::ssize(car.Laps), settings.Laps)
                << car.Name << " stood " << car.Stalled << " of " << race.SimulatedSeconds << " s\n"
                << events.substr(0, 4000) << WriteTrackData(*settings.Record);
        // A fault noted in MakeLoop doesn't end the test by itself, so the remaining loops are
        // skipped here.
        if (HasFailure()) return;
    }
}

}  // namespace vexa
