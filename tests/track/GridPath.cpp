/*
 * Checks how the cells of a track's grid, 25 metres apart, become a spline and blocks. The fixture
 * sets up a track and a path generator that knows a single block source, "road". Build() writes
 * cells into the track's data, runs the generator and hands back the resulting centre line. Other
 * tests call single steps of the generator directly, such as measuring a turn or choosing a block,
 * and the last one groups finished blocks for the loft.
 */
#include <gtest/gtest.h>

#include "track/road/TrackLoftGenerator.h"
#include "track/road/TrackPathGenerator2.h"

namespace vexa {

// Sets only the position of each segment; all else keeps its default, which is why MatchesShapes
// starts with a flat road.
static std::vector<TrackSegment> Cells(std::initializer_list<Vector3> cells) {
    std::vector<TrackSegment> segments;
    for (const Vector3 cell : cells) segments.emplace_back().GridPosition = cell;
    return segments;
}

class GridPath : public testing::Test {
protected:
    void SetUp() override {
        Object& block = Object::Create("road");
        _source = &block.Add<TrackBlockSource>();
        _source->TypeId = "road";
        _source->IsDynamic = true;
        // The generator compares segments with this shape. MatchesShapes changes it through
        // ShapeInfo().
        block.Add<TrackBlockShapeInfo>();
        _path = &Object::Create("Path").Add<TrackPathGenerator2>();
        _path->TrackBlockSources.push_back(_source);
        _track = &Object::Create("Track").Add<Track>();
        _track->RootObject = &Object::Create("Root", &_track->Owner());
    }
    void TearDown() override { World::Instance().Clear(); }

    // The result belongs to the track, so finish reading it before the next call.
    const Spline& Build(std::initializer_list<Vector3> cells, bool closed) {
        _track->Data.TrackSegmentDatas = Cells(cells);
        _track->Data.IsClosed = closed;
        _path->Execute(*_track);
        return *_track->CenterLine();
    }

    // These point to objects in the World, and are valid only until TearDown() clears it.
    TrackBlockSource* _source;
    TrackPathGenerator2* _path;
    Track* _track;
};

TEST_F(GridPath, MeasuresTurns) {
    // Turn is in degrees, and positive to the right. In the last case the road first heads along
    // x, at 90 degrees from z, and then back at -45, so it turns by -45 - 90 = -135.
    const struct {
        Vector3 Before, Here, After;
        int Turn;
    } cases[] = {
        {{0, 0, 0}, {25, 0, 0}, {50, 0, 0}, 0},     {{0, 0, 0}, {0, 0, 25}, {25, 0, 25}, 90},
        {{0, 0, 0}, {0, 0, 25}, {-25, 0, 25}, -90}, {{0, 0, 0}, {0, 0, 25}, {25, 0, 50}, 45},
        {{0, 0, 0}, {25, 0, 0}, {0, 0, 25}, -135},
    };
    for (const auto& c : cases) {
        const auto s = Cells({c.Before, c.Here, c.After});
        // The order of arguments is the segment itself, the next one, and then the one before.
        EXPECT_EQ(_path->AngleChange(s[1], &s[2], &s[0]), c.Turn);
    }
    const auto s = Cells({{0, 0, 0}, {0, 0, 25}});
    // At the ends of an open road a neighbour is missing, which is passed as null and counts as no
    // turn.
    EXPECT_EQ(_path->AngleChange(s[0], &s[1], nullptr), 0);
    EXPECT_EQ(_path->AngleChange(s[0], nullptr, nullptr), 0);
    EXPECT_EQ(TrackPathGenerator2::RoundOff(48), 50);
    EXPECT_EQ(TrackPathGenerator2::RoundOff(42), 40);
    // A half is rounded to the even number: 1.5 cells to 2, and -0.5 to 0.
    EXPECT_EQ(_path->RoundGridPosition({37.5f, 3, -12.5f}), (Vector3{50, 3, 0}));
}

TEST_F(GridPath, SharesKnotsBetweenNeighbours) {
    const Spline& open = Build({{0, 1, 0}, {25, 1, 0}, {50, 1, 0}, {75, 1, 0}}, /*closed=*/false);
    // Four cells with two knots each would make 8, but the three places where cells meet share
    // one: 8 - 3 = 5.
    ASSERT_EQ(open.Knots.size(), 5u);
    // A cell puts its knots 12 metres from its middle, and their handles 6 metres. The first two cells, with their
    // middles at 0 and 25, share this knot: the first sets InHandle, and then the second sets the rest.
    EXPECT_EQ(open.Knots[1]->InHandle, (Vector3{0 + 6, 1, 0}));
    // The first cell alone would have put this knot at 0 + 12 = 12.
    EXPECT_EQ(open.Knots[1]->Position, (Vector3{25 - 12, 1, 0}));
    EXPECT_EQ(open.Knots[1]->OutHandle, (Vector3{25 - 6, 1, 0}));
    EXPECT_EQ(_track->TrackBlocks.size(), 4u);
    // In a closed loop the last cell also shares a knot with the first, which leaves 8 - 4 = 4.
    EXPECT_EQ(Build({{0, 0, 0}, {0, 0, 25}, {25, 0, 25}, {25, 0, 0}}, /*closed=*/true).Knots.size(), 4u);
}

TEST_F(GridPath, ReplacesUnknownBlocks) {
    _track->Data.TrackSegmentDatas = Cells({{0, 0, 0}, {25, 0, 0}});
    _track->Data.TrackSegmentDatas[0].SetBlockTypeId("castle");
    _path->Execute(*_track);
    // The replacement is written into the track's own data, not just used for the block that is
    // built.
    EXPECT_EQ(_track->Data.TrackSegmentDatas[0].BlockTypeId(), "road");
}

TEST_F(GridPath, MatchesShapes) {
    auto s = Cells({{0, 0, 0}, {25, 0, 0}, {50, 0, 0}});
    EXPECT_EQ(_path->GetTrackBlockSources(s[1], &s[2], &s[0]).size(), 1u);
    s[1].SetEndTwist(1);  // a bank of -20 degrees
    EXPECT_TRUE(_path->GetTrackBlockSources(s[1], &s[2], &s[0]).empty());
    // The source fits again as soon as its shape has the same bank as the segment.
    _source->ShapeInfo()->EndTwist = -20;
    EXPECT_EQ(_path->GetTrackBlockSources(s[1], &s[2], &s[0]).size(), 1u);
}

TEST_F(GridPath, GroupsRunsOfDynamicBlocks) {
    std::vector<Ref<TrackBlock>> blocks;
    for (const char kind : std::string("ddsd")) {
        Object& object = Object::Create(std::string(1, kind));
        // Both branches give a pointer to TrackBlock, as the derived pointer converts to its base.
        blocks.push_back(kind == 'd' ? &object.Add<DynamicTrackBlock>() : &object.Add<TrackBlock>());
    }
    // Blocks with the key "none" are in no group.
    const auto groups = TrackLoftGenerator::GroupSegments(
        [](const TrackBlock& block) { return block.Name() == "d" ? "dynamic" : "none"; }, blocks);
    // The "s" ends the first run, so "ddsd" gives "dd" and "d": blocks with the same key aren't
    // joined across a gap.
    ASSERT_EQ(groups.size(), 2u);
    EXPECT_EQ(groups[0].segments.size(), 2u);
    EXPECT_EQ(groups[1].segments.size(), 1u);
}

}  // namespace vexa
