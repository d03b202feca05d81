#include <gtest/gtest.h>

#include <array>

#include "engine/base/Files.h"
#include "track/build/TrackBuilder.h"
#include "track/scenery/SceneryModel.h"

namespace vexa {
namespace {

// Shaders move people by the height above their feet, and flags by the distance from their pole.
TEST(Crowd, PeopleAndFlagsKnowWhatHoldsThem) {
    auto& theme = Object::Create("Theme").Add<TrackBuilder>();
    theme.IsSeen = true;
    FromJson(Files::ReadJson(Files::Content() / "themes/Forest.json")["components"]["TrackBuilder"], theme);
    const Mesh& stand = *SceneryModel::Get("grandstand", theme).Shape;
    const auto nearest = [](float value, const std::array<float, 4>& places) {
        float least = 1000;
        for (const float place : places) least = std::min(least, std::abs(value - place));
        return least;
    };
    std::size_t people = 0, flags = 0;
    for (const MeshPart& part : stand.Parts) {
        for (std::uint32_t i = part.First; i < part.First + part.Count; ++i) {
            const Vertex& vertex = stand.Vertices[stand.Indices[i]];
            if (part.Material == "crowd") {
                ++people;
                ASSERT_LT(nearest(vertex.Position.Y - vertex.Uv.X, {1.05f, 2.05f, 3.05f, 4.05f}), 0.01f);
            } else if (part.Material == "flag") {
                ++flags;
                ASSERT_NEAR(nearest(vertex.Position.Z, {-12, -4, 4, 12}), vertex.Uv.X, 0.01f);
            }
        }
    }
    EXPECT_GT(people, 0u);
    EXPECT_GT(flags, 0u);
    theme.Owner().DestroyNow();
}

}  // namespace
}  // namespace vexa
