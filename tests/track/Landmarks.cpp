#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/physics/Physics.h"
#include "track/build/Track.h"
#include "track/land/Ground.h"
#include "track/records/LoadTrack.h"
#include "track/scenery/SceneryPiece.h"

namespace vexa {
namespace {

// A track's layout places landmarks without regard to its mountains. On a steep slope, half of one could sink in.
TEST(Landmarks, NoneIsSunkIntoAMountainOnAShippedTrack) {
    constexpr float Deepest = 4;  // metres
    Application::SetHeadless(true);
    for (const std::string& file : Files::List("tracks")) {
        Track* track = LoadTrack(file.substr(file.find('/') + 1), ObjectMode::Play);
        ASSERT_TRUE(track) << file;
        for (const SceneryPiece* piece : track->RootObject->GetAllInChildren<SceneryPiece>()) {
            if (!piece->StandsOnGround) continue;
            const Vector3 at = piece->Owner().Position();
            EXPECT_LT(Ground::Of(*track).SmoothHeight(at.X, at.Z) - at.Y, Deepest)
                << file << ": " << piece->Model << " at " << at.X << ", " << at.Z;
        }
        World::Instance().Clear();
        Physics::Reset();
    }
}

}  // namespace
}  // namespace vexa
