/*
 * Checks the meshes of spectators and flags, first on a single grandstand and then along a whole
 * track. The first test compares what is stored in Uv.X with the known steps and poles. The second
 * gathers the lowest corners of the legs and the corners of the shadows from the track's scenery,
 * and compares both with the height of the ground. Both go through the indices of each part, so a
 * vertex that several triangles share is checked several times.
 */
#include <gtest/gtest.h>

#include <array>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "track/build/Track.h"
#include "track/build/TrackBuilder.h"
#include "track/land/Ground.h"
#include "track/records/LoadTrack.h"
#include "track/scenery/SceneryModel.h"

namespace vexa {
namespace {

// Shaders move people by the height above their feet, and flags by the distance from their pole. Uv.X holds this height
// or distance.
TEST(Crowd, PeopleAndFlagsKnowWhatHoldsThem) {
    auto& theme = Object::Create("Theme").Add<TrackBuilder>();
    FromJson(Files::ReadJson(Files::Content() / "themes/Forest.json")["components"]["TrackBuilder"], theme);
    const Mesh& stand = *SceneryModel::Get("grandstand", theme).Shape;
    // From grandstand.json, in metres: the heights at which people stand, and the places of the flags' poles.
    constexpr std::array<float, 4> Steps{1.05f, 2.05f, 3.05f, 4.05f}, Poles{-12, -4, 4, 12};
    const auto distanceToNearest = [](float value, const std::array<float, 4>& places) {
        float least = 1000;
        for (const float place : places) least = std::min(least, std::abs(value - place));
        return least;
    };
    std::size_t people = 0, flags = 0;
    for (const MeshPart& part : stand.Parts) {
        // First and Count describe a range of Indices, not of Vertices.
        for (std::uint32_t i = part.First; i < part.First + part.Count; ++i) {
            const Vertex& vertex = stand.Vertices[stand.Indices[i]];
            if (part.Material == "crowd") {
                ++people;
                // Taking the height above the feet from the vertex's own height must leave a step:
                // a point at 2.75 m with 1.7 in Uv.X stands on the step at 1.05 m.
                ASSERT_LT(distanceToNearest(vertex.Position.Y - vertex.Uv.X, Steps), 0.01f);
            } else if (part.Material == "flag") {
                ++flags;
                // The nearest pole counts, on either side: a point at Z = 5.5 is 1.5 m from the
                // pole at 4. As the poles are 8 m apart, this works only for flags that reach no
                // further than 4 m.
                ASSERT_NEAR(distanceToNearest(vertex.Position.Z, Poles), vertex.Uv.X, 0.01f);
            }
        }
    }
    // Without these two checks, a stand that has no such materials would pass with nothing
    // compared.
    EXPECT_GT(people, 0u);
    EXPECT_GT(flags, 0u);
    theme.Owner().DestroyNow();
}

TEST(Crowd, NobodyBesideAHillyRoadHangsInTheAirOrLacksAShadow) {
    Application::SetHeadless(true);
    Track* track = LoadTrack("forest_3", ObjectMode::Play);
    ASSERT_TRUE(track);
    const Ground& ground = Ground::Of(*track);
    std::vector<Vector3> soles, shades;
    for (MeshRenderer* shown : track->RootObject->Find("Scenery")->GetAllInChildren<MeshRenderer>())
        for (const MeshPart& part : shown->GetMesh()->Parts)
            for (std::uint32_t i = part.First; i < part.First + part.Count; ++i) {
                // The position is used without the place of its renderer, so the checks below need
                // scenery meshes whose vertices are already in the track's coordinates.
                const Vertex& vertex = shown->GetMesh()->Vertices[shown->GetMesh()->Indices[i]];
                // Legs reach about 0.4 m into the ground, so that nobody hangs in the air on a slope.
                if (part.Material == "crowd" && vertex.Uv.X < -0.3f) soles.push_back(vertex.Position);
                if (part.Material == "foot-shade") shades.push_back(vertex.Position);
            }
    EXPECT_GT(soles.size(), 1000u);
    for (const Vector3 sole : soles) {
        EXPECT_LT(sole.Y, ground.BuiltHeight(sole.X, sole.Z)) << sole.X << ", " << sole.Z;
        // Measures only along the ground, since the heights of the shadows are checked on their
        // own below. If there are no shadows at all, any_of finds none and the check fails for
        // each sole.
        const auto isNear = [&](Vector3 corner) { return std::hypot(corner.X - sole.X, corner.Z - sole.Z) < 1.8f; };
        EXPECT_TRUE(std::ranges::any_of(shades, isNear)) << sole.X << ", " << sole.Z;
    }
    for (const Vector3 corner : shades) EXPECT_NEAR(corner.Y, ground.BuiltHeight(corner.X, corner.Z), 0.01f);
    // Takes away the loaded track, so that later tests don't meet its objects.
    World::Instance().Clear();
    Physics::Reset();
}

}  // namespace
}  // namespace vexa
