#include <fmt/format.h>
#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Collider.h"
#include "engine/physics/Physics.h"
#include "track/build/Track.h"
#include "track/land/Ground.h"
#include "track/records/LoadTrack.h"

namespace vexa {
namespace {

constexpr float NoLand = -500;

// The height of the land, which consists of several pieces, or NoLand where there is none.
float LandAt(const std::vector<MeshCollider*>& land, Vector3 at) {
    constexpr float High = 500;
    float height = NoLand;
    for (MeshCollider* piece : land)
        if (const RayHit hit = Physics::Ray(*piece, at + Vector3::Up * High, -Vector3::Up, 2 * High))
            height = std::max(height, hit.Point.Y);
    return height;
}

// The solid shapes that stop cars at trees and rocks begin a little below the ground.
TEST(Standing, NoTreeOrRockBesideTheRoadHangsInTheAir) {
    Application::SetHeadless(true);
    for (const std::string& file : Files::List("tracks")) {
        Track* track = LoadTrack(file.substr(file.find('/') + 1), ObjectMode::Play);
        ASSERT_TRUE(track) << file;
        std::vector<MeshCollider*> land;
        for (MeshCollider* collider : track->RootObject->GetAllInChildren<MeshCollider>())
            if (collider->Owner().Name == "Land") land.push_back(collider);
        const Object* solid = track->RootObject->Find("Scenery/Solid scenery");
        ASSERT_TRUE(solid) << file;
        const Mesh& feet = *solid->Get<MeshCollider>()->Source;
        // Each face has four corners. The first one is at the foot.
        int standing = 0;
        for (std::size_t i = 0; i < feet.Vertices.size(); i += 4) {
            const Vector3 foot = feet.Vertices[i].Position;
            const float ground = LandAt(land, foot);
            if (ground == NoLand) continue;
            ++standing;
            EXPECT_LT(foot.Y, ground) << file << " at " << foot.X << ", " << foot.Z;
        }
        EXPECT_GT(standing, 100) << file;
        World::Instance().Clear();
        Physics::Reset();
    }
}

// A bridge has its own railing. The posts that stand beside other roads would hang in the air behind it.
TEST(Standing, NoPostShowsBehindARailing) {
    Application::SetHeadless(true);
    for (const char* name : {"forest_5", "forest_6", "desert_3", "desert_5", "desert_8"}) {
        Track* track = LoadTrack(name, ObjectMode::Play);
        ASSERT_TRUE(track) << name;
        std::vector<SplineFrame> bridges;
        for (const RoadMap::Cut& cut : Ground::Of(*track).Road().Cuts())
            if (cut.Gap > 0) bridges.push_back(cut.Frame);  // the road has air below it here
        EXPECT_FALSE(bridges.empty()) << name;
        int posts = 0;
        for (const MeshRenderer* shown : track->RootObject->Find("Scenery")->GetAllInChildren<MeshRenderer>())
            for (const Vertex& vertex : shown->GetMesh()->Vertices)
                posts += std::ranges::any_of(bridges, [&](const SplineFrame& bridge) {
                    const Vector3 way = vertex.Position - bridge.Position;
                    const float along = std::abs(Dot(way, bridge.Forward)), aside = std::abs(Dot(way, bridge.Right));
                    const float above = Dot(way, bridge.Up);
                    // Posts stand 12 metres from the middle of the road.
                    return along < 4 && aside > 11 && aside < 12.5f && above > 0 && above < 2;
                });
        EXPECT_EQ(posts, 0) << name;
        World::Instance().Clear();
        Physics::Reset();
    }
}

}  // namespace
}  // namespace vexa
