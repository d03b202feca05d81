/*
 * Checks helpers for debugging: objects set on the vertices of a curve, a wait for a controller's
 * state, a recorded drive made from track blocks, and a dump of game data into files. The scene
 * tests build objects in the shared World and pass time by calling Frame with a fixed step. The
 * fixture clears the World after each test, so objects don't leak into the next one.
 */
#include <gtest/gtest.h>

#include "core/flow/BaseController.h"
#include "engine/base/Files.h"
#include "engine/graphics/MeshRenderer.h"
#include "spare/debug/GameData.h"
#include "spare/debug/ImportedCurve.h"
#include "spare/debug/TestScriptHelpers.h"

namespace vexa {
namespace {

struct Tools : testing::Test {
    ~Tools() override { World::Instance().Clear(); }
};

// The test body is a plain function and can't await, so this component runs the coroutine and
// keeps its outcome in flags. They are never reset, so a second wait on the same Waiter has to be
// judged by TimedOut, as Reached is still true from the first.
class Waiter : public Component {
public:
    bool Reached = false;
    bool TimedOut = false;
    Routine Wait(StateManager* manager, StateBase* state) {
        constexpr float timeout = 0.5f;  // seconds
        try {
            // A timeout arrives as a runtime_error, which the handler below turns into a flag.
            co_await TestScriptHelpers::WaitForControllerState(manager, state, timeout);
            Reached = true;
        } catch (const std::runtime_error&) {
            TimedOut = true;
        }
    }
};

TEST_F(Tools, EachVertexOfAnImportedCurveGetsAnObject) {
    auto mesh = std::make_shared<Mesh>();
    for (int i = 0; i < 3; ++i) {
        mesh->Vertices.emplace_back();
        mesh->Vertices.back().Position = {static_cast<float>(i), 0, 0};
    }
    Object& object = Object::Create("Curve");
    object.Add<MeshRenderer>().SetMesh(mesh);
    auto& curve = object.Add<ImportedCurve>();
    for (int times = 0; times < 2; ++times) {  // the second time replaces the objects of the first
        curve.recreate = true;
        World::Instance().Frame(0.02f);
        // Still three after the second round, so the old objects are gone and not merely joined by
        // new ones.
        ASSERT_EQ(object.Children().size(), 3u);
        // Names count from one, so the child at index 2 is "pt3", at X = 2.
        EXPECT_EQ(object.Children()[2]->Name, "pt3");
        EXPECT_EQ(object.Children()[2]->LocalPosition().X, 2);
    }
}

TEST_F(Tools, WaitingForAStateEndsWhenItIsActiveOrTheTimeIsOver) {
    auto& manager = Object::Create("Controller").Add<BaseController>();
    auto& state = Object::Create("State").Add<StateBase>();
    auto& waiter = Object::Create("Waiter").Add<Waiter>();
    waiter.Start(waiter.Wait(&manager, &state));
    World::Instance().Frame(0.1f);
    EXPECT_FALSE(waiter.Reached);
    manager.SetActiveState(&state);
    World::Instance().Frame(0.1f);
    EXPECT_TRUE(waiter.Reached);
    state.EndState();
    waiter.Start(waiter.Wait(&manager, &state));
    // Eight frames of 0.1 seconds make 0.8, well past the timeout of 0.5.
    for (int i = 0; i < 8; ++i) World::Instance().Frame(0.1f);
    EXPECT_TRUE(waiter.TimedOut);
}

TEST_F(Tools, AGhostFliesFromBlockToBlock) {
    Object &first = Object::Create("A"), &second = Object::Create("B");
    second.SetPosition({3, 4, 5});
    const Data3D drive = TestScriptHelpers::CreateDriveDataFromTrack({&first, &second}, /*lapsToRecord=*/2);
    // Two blocks in two laps give four points. The last is the second block again, at 3 * 0.5 =
    // 1.5 seconds.
    ASSERT_EQ(drive.Points.size(), 4u);
    EXPECT_EQ(drive.Points[3].TimeStamp, 1.5f) << "half a second for each block";
    EXPECT_EQ(drive.Points[3].Position(), (Vector3{3, 4 + 1, 5})) << "a metre above the block";
}

TEST_F(Tools, ADumpHoldsTheRaceAndEachOpponent) {
    const std::filesystem::path before = std::filesystem::current_path();
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "skidmoor-dump";
    // Leftovers of an earlier run would let the checks below pass even if nothing were written.
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    // The dump writes relative to the working directory, so that is moved for the call and put
    // back right after it.
    std::filesystem::current_path(folder);
    GameData data{std::make_shared<PlayerData>(), {}};
    data.ActiveRace.TrackData.Id = "desert_1";
    data.ActiveRace.OpponentData->push_back(std::make_shared<OpponentData>());
    data.ActiveRace.OpponentData->back()->StartingSlot = 3;
    data.ActiveRace.OpponentData->back()->Name = "Mika";
    TestScriptHelpers::DumpGameData(data, "now");
    std::filesystem::current_path(before);
    // The file's name joins the label, the starting slot and the track's id.
    EXPECT_EQ(Files::ReadJson(folder / "TestFiles/now-Opponent-3-desert_1")["Name"].AsString(), "Mika");
    EXPECT_TRUE(Files::ReadJson(folder / "TestFiles/now-Race").IsObject());
    EXPECT_TRUE(Files::ReadJson(folder / "TestFiles/now-Player").IsObject());
}

}  // namespace
}  // namespace vexa
