/*
 * Checks the helpers that prepare a race: road meshes, outlines, markers, a boost item and the
 * routes of AI drivers. The tests that need a scene build a small tree of objects in the shared
 * World, hand it to one helper and compare what comes back. The helpers pick objects by their
 * place in that tree and by parts of their names, so the names and parents given here are input to
 * the tests.
 */
#include <gtest/gtest.h>

#include "engine/graphics/MeshRenderer.h"
#include "race/drivers/Drv_AIWaypointsContainer.h"
#include "race/drivers/OpponentCar.h"
#include "spare/race/BuildNavMeshes_RoadMesh.h"
#include "spare/race/Drv_AIBrakeZone.h"
#include "spare/race/MeshCreator.h"
#include "spare/race/TrackBoostItem.h"
#include "spare/race/Waypoints.h"
#include "track/build/GoalCheckPoint.h"
#include "track/build/Track.h"

namespace vexa {
namespace {

struct SpareRace : testing::Test {
    // The World outlives a test, so objects left in it would still be there for the next one.
    ~SpareRace() override { World::Instance().Clear(); }
};

TEST_F(SpareRace, DriversFindTheRoadByItsName) {
    Track& track = Object::Create("Track").Add<Track>();
    auto& step = Object::Create("Step").Add<BuildNavMeshes_RoadMesh>();
    EXPECT_TRUE(step.GetSources(track).empty());
    // The road is a grandchild of the track, so the search must go below the direct children and
    // accept a word inside a longer name.
    Object& road = Object::Create("Old ROAD mesh", &Object::Create("Ground", &track.Owner()));
    const auto mesh = std::make_shared<Mesh>(MeshCreator::Create({{{0, 0}, {4, 0}, {4, 4}, {0, 4}}}));
    road.Add<MeshRenderer>().SetMesh(mesh);
    road.SetPosition({7, 0, 0});
    const auto sources = step.GetSources(track);
    ASSERT_EQ(sources.size(), 1u);
    EXPECT_EQ(sources[0].Shape, mesh);
    // Place carries the road's position, so it takes the origin to (7, 0, 0).
    EXPECT_EQ(sources[0].Place.Point({}), (Vector3{7, 0, 0}));
}

TEST_F(SpareRace, OutlinesThatOverlapBecomeOne) {
    const MeshCreator::Outline left = {{0, 0}, {60, 0}, {60, 10}, {0, 10}},
                               right = {{40, 0}, {90, 0}, {90, 10}, {40, 10}};
    EXPECT_TRUE(MeshCreator::CreateSimplifiedShapes({}).empty());
    const auto one = MeshCreator::CreateSimplifiedShapes({left, right});
    ASSERT_EQ(one.size(), 1u);
    // The outlines share the strip from x = 40 to 60, so their union is 90 wide, not 60 + 50 =
    // 110.
    EXPECT_EQ(MeshCreator::Create(one).GetBounds().Size(), (Vector3{90, 10, 0}));
}

TEST_F(SpareRace, MarkersHaveTheirUsualValuesAtFirst) {
    EXPECT_EQ(Object::Create("Zone").Add<Drv_AIBrakeZone>().targetSpeed, 50);
    EXPECT_TRUE(Object::Create("Zones").Add<Drv_AIBrakeZonesContainer>().brakeZones.empty());
}

TEST_F(SpareRace, ABoostItemIsACollectableItem) {
    EXPECT_TRUE(dynamic_cast<TrackCollectableItem*>(&Object::Create("Boost").Add<TrackBoostItem>()));
}

TEST_F(SpareRace, ARouteLeadsFromCheckpointToCheckpoint) {
    constexpr bool wayPointsOnly = true, othersOnly = false;
    Object& way = Object::Create("Way");
    Object::Create("wpt 1", &way).SetPosition({1, 0, 0});
    Object::Create("tree", &way).SetPosition({2, 0, 0});
    Object::Create("old wpt", &way).SetPosition({3, 0, 0});
    // The word counts anywhere in a name, and the points keep the order of the children.
    EXPECT_EQ(PointsFromTransform(way, wayPointsOnly), (std::vector<Vector3>{{1, 0, 0}, {3, 0, 0}}));
    EXPECT_EQ(PointsFromTransform(way, othersOnly), (std::vector<Vector3>{{2, 0, 0}}));

    Track& track = Object::Create("Track").Add<Track>();
    track.Goal = &Object::Create("Goal").Add<GoalCheckPoint>();
    for (const float x : {10.0f, 20.0f}) {
        track.Goal->CheckPoints.push_back(&Object::Create("Gate").Add<LapCheckPoint>());
        track.Goal->CheckPoints.back()->Owner().SetPosition({x, 7, 1});
    }
    auto& driver = Object::Create("Driver").Add<Drv_AICarController>();
    const auto& route = BuildWaypointContainer(driver, track, /*height=*/2);
    // The height replaces the gates' own y of 7, while x and z stay.
    EXPECT_EQ(route.waypointsPositions(), (std::vector<Vector3>{{10, 2, 1}, {20, 2, 1}}));
    EXPECT_EQ(driver.waypointsContainer.Get(), &route);
}

}  // namespace
}  // namespace vexa
