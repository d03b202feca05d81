/*
 * Checks where there is ground and which way leads across it, on small roads made by hand. Find
 * turns a position into an index, or -1 off the ground. FirstCorner takes two such indexes with
 * their positions and gives the next point to head for. NavAgent does its steering on a mesh that
 * was handed to NavMesh::Add.
 */
#include "engine/shapes/NavMesh.h"

#include <gtest/gtest.h>

#include "engine/scene/Object.h"
#include "engine/scene/World.h"

using namespace engine;

// An L: from the origin 40 m ahead, then 40 m to the right, 10 m wide.
static std::shared_ptr<NavMesh> Corner() {
    auto road = std::make_shared<Mesh>();
    road->Begin("road");
    road->Quad({-5, 0, 0}, {-5, 0, 30}, {5, 0, 30}, {5, 0, 0});
    road->Quad({-5, 0, 30}, {-5, 0, 40}, {5, 0, 40}, {5, 0, 30});
    road->Quad({5, 0, 30}, {5, 0, 40}, {45, 0, 40}, {45, 0, 30});
    road->Quad({-5, 0, 40}, {-5, 9, 40}, {5, 9, 40}, {5, 0, 40});  // a wall is no ground
    return NavMesh::Build({{.Shape = road}}, /*bounds=*/{}, /*settings=*/{});
}

TEST(NavMesh, TheWayTurnsAtTheInnerCorner) {
    const auto mesh = Corner();
    const Vector3 from{0, 0.3f, 5};
    const int start = mesh->Find(from);
    ASSERT_GE(start, 0);
    NavMesh::Chain chain;
    Vector3 corner;
    // The straight line would leave the road at x = 5 after less than 4 m, so the way has to bend
    // around the inner corner.
    ASSERT_TRUE(mesh->FirstCorner(start, from, mesh->Find({40, 0, 35}), {40, 0, 35}, chain, corner));
    EXPECT_EQ(corner, (Vector3{5, 0, 30}));
    ASSERT_TRUE(mesh->FirstCorner(start, from, mesh->Find({0, 0, 38}), {0, 0, 38}, chain, corner));
    // With nothing in the way, the corner is the destination itself.
    EXPECT_EQ(corner, (Vector3{0, 0, 38}));
    const Vector3 inTheBend{2, 0, 33};
    ASSERT_TRUE(
        mesh->FirstCorner(mesh->Find(inTheBend), inTheBend, mesh->Find({40, 0, 35}), {40, 0, 35}, chain, corner));
    EXPECT_EQ(corner, (Vector3{40, 0, 35}));
}

TEST(NavMesh, KnowsWhatIsOffTheGround) {
    const auto mesh = Corner();
    EXPECT_EQ(mesh->Find({0, 5, 5}), -1);
    // This point lies between the two arms of the L.
    EXPECT_EQ(mesh->Find({20, 0, 5}), -1);
    NavMesh::Chain chain;
    Vector3 corner;
    // The destination's index is -1 here, and FirstCorner has to answer that with false.
    EXPECT_FALSE(
        mesh->FirstCorner(mesh->Find({0, 0, 5}), {0, 0, 5}, mesh->Find({20, 0, 5}), {20, 0, 5}, chain, corner));
}

TEST(NavMesh, ABridgeIsNotTheRoadBelowIt) {
    const auto roads = std::make_shared<Mesh>();
    for (const float y : {0.0f, 6.0f}) roads->Quad({-5, y, 0}, {-5, y, 10}, {5, y, 10}, {5, y, 0});
    // Climb reaches from one road to the other, so the nearer road has to count.
    const auto mesh = NavMesh::Build({{.Shape = roads}}, /*bounds=*/{}, {.Climb = 6});
    const int below = mesh->Find({1, -1, 5}), above = mesh->Find({1, 7, 5});
    ASSERT_GE(below, 0);
    ASSERT_GE(above, 0);
    // At a height of 1 the lower road is 1 m away and the upper one 5 m, both within Climb.
    EXPECT_EQ(mesh->Find({1, 1, 5}), below);
    EXPECT_EQ(mesh->Find({1, 6, 5}), above);
}

TEST(NavMesh, AnAgentOffTheGroundWalksBackToIt) {
    const auto mesh = Corner();
    NavMesh::Add(mesh);
    Object& walker = Object::Create("Walker");
    auto& agent = walker.Add<NavAgent>();
    agent.Destination = {0, 0, 38};
    walker.SetPosition({0, 0, 5});
    EXPECT_NEAR(agent.DesiredVelocity().X, 0, 1e-3f);

    // Beside the road, going on straight ahead would never bring the walker back.
    walker.SetPosition({9, 0, 5});
    EXPECT_FALSE(agent.IsOnNavMesh());
    EXPECT_LT(agent.DesiredVelocity().X, -0.5f);
    EXPECT_GT(agent.DesiredVelocity().Z, 0.5f);
    // The added mesh is shared beyond this test, so it has to be taken out again.
    NavMesh::Remove(mesh);
    World::Instance().Clear();
}
