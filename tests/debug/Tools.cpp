#include <fmt/format.h>
#include <gtest/gtest.h>

#include "core/flow/BaseController.h"
#include "core/values/DebugDraw.h"
#include "debug/GameData.h"
#include "debug/TestScriptHelpers.h"
#include "debug/tuning/ImportedCurve.h"
#include "debug/tuning/InGameTuneCar.h"
#include "engine/base/Files.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/graphics/effects/DebugLines.h"
#include "track/build/SegmentInfo.h"
#include "track/build/Track.h"

using namespace vexa;

namespace {

struct Tools : testing::Test {
    ~Tools() override { World::Instance().Clear(); }
};

class Waiter : public Component {
public:
    bool Reached = false;
    bool TimedOut = false;
    Routine Wait(StateManager* manager, StateBase* state) {
        try {
            co_await TestScriptHelpers::WaitForControllerState(manager, state, 0.5f);
            Reached = true;
        } catch (const std::runtime_error&) {
            TimedOut = true;
        }
    }
};

}  // namespace

TEST_F(Tools, EachVertexGetsItsNumber) {
    auto mesh = std::make_shared<Mesh>();
    for (int i = 0; i < 3; ++i) {
        mesh->Vertices.emplace_back();
        mesh->Vertices.back().Position = {static_cast<float>(i), 0, 0};
    }
    Object& object = Object::Create("Curve");
    object.Add<MeshRenderer>().SetMesh(mesh);
    auto& curve = object.Add<ImportedCurve>();
    for (int times = 0; times < 2; ++times) {
        curve.recreate = true;
        World::Instance().Frame(0.02f);
        ASSERT_EQ(object.Children().size(), 3u);
        EXPECT_EQ(object.Children()[2]->Name, "pt3");
        EXPECT_EQ(object.Children()[2]->LocalPosition().X, 2);
    }
}

TEST_F(Tools, LinesLastOneFrameAndOnlyWhileShown) {
    DebugDraw::DrawLine({}, {1, 0, 0}, {});
    EXPECT_EQ(DebugLines::Count(), 0);
    DebugLines::AreShown = true;
    DebugDraw::DrawLine({}, {1, 0, 0}, {});
    EXPECT_EQ(DebugLines::Count(), 5);
    EXPECT_THROW(DebugDraw::DrawCross({}, {}, 1, 2), std::invalid_argument);
    World::Instance().Frame(0.02f);
    EXPECT_EQ(DebugLines::Count(), 0);
    DebugLines::AreShown = false;
}

TEST_F(Tools, WaitingForAStateEnds) {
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
    for (int i = 0; i < 8; ++i) World::Instance().Frame(0.1f);
    EXPECT_TRUE(waiter.TimedOut);
}

TEST_F(Tools, ASegmentTellsItsPlace) {
    auto& track = Object::Create("Track").Add<Track>();
    EXPECT_EQ(SegmentInfoInfo(track, nullptr, "Here"), (std::vector<std::string>{"Here", "segment null"}));
    track.TrackSegments().resize(2);
    TrackSegment& second = track.TrackSegments()[1];
    second.FromDirection = SegmentDirections::DownLeft;
    EXPECT_EQ(SegmentInfoInfo(track, &second, "Here"),
              (std::vector<std::string>{"Here", "From : DownLeft", "To   : None", "Index: 1"}));
}

TEST_F(Tools, SlidersWriteWhatTheyTune) {
    float gravity = -9;
    Object& list = Object::Create("List");
    TuningRow::Fill(list, {{"World", -30, 0, [&] { return gravity; }, [&](float value) { gravity = value; },
                            [](float value) { return fmt::format("Gravity: {:g}", value); }}});
    const TuningRow& row = *list.GetInChildren<TuningRow>();
    EXPECT_EQ(row.Number->Value, "Gravity: -9");
    row.Slider->Set(-20);
    EXPECT_EQ(gravity, -20);
    EXPECT_EQ(row.Number->Value, "Gravity: -20");

    auto& part = *Instantiate("widgets/race/tuning-part")->Get<InGameTuneCar>();
    part.inspCarPartType = CarPartType::Gearbox;
    part.Manufacturer->Slider->Set(2.7f);
    EXPECT_EQ(part.GetPartData().PartQuality, PartQuality::Steel);
    EXPECT_EQ(part.Manufacturer->Number->Value, "Steel");
    EXPECT_EQ(part.GetPartData().CarPartType, CarPartType::Gearbox);
}

TEST_F(Tools, BlocksBecomeADrive) {
    Object &first = Object::Create("A"), &second = Object::Create("B");
    second.SetPosition({3, 4, 5});
    const Data3D drive = TestScriptHelpers::CreateDriveDataFromTrack({&first, &second}, 2);
    ASSERT_EQ(drive.Points.size(), 4u);
    EXPECT_EQ(drive.Points[3].TimeStamp, 1.5f);
    EXPECT_EQ(drive.Points[3].Position(), (Vector3{3, 5, 5}));
}

TEST_F(Tools, ADumpHoldsTheRaceAndEachOpponent) {
    const std::filesystem::path before = std::filesystem::current_path();
    const std::filesystem::path folder = std::filesystem::temp_directory_path() / "skidmoor-dump";
    std::filesystem::remove_all(folder);
    std::filesystem::create_directories(folder);
    std::filesystem::current_path(folder);
    GameData data{std::make_shared<PlayerData>(), {}};
    data.ActiveRace.TrackData.Id = "desert_1";
    data.ActiveRace.OpponentData->push_back(std::make_shared<OpponentData>());
    data.ActiveRace.OpponentData->back()->StartingSlot = 3;
    data.ActiveRace.OpponentData->back()->Name = "Mika";
    TestScriptHelpers::DumpGameData(data, "now");
    std::filesystem::current_path(before);
    EXPECT_EQ(Files::ReadJson(folder / "TestFiles/now-Opponent-3-desert_1")["Name"].AsString(), "Mika");
    EXPECT_TRUE(Files::ReadJson(folder / "TestFiles/now-Race").IsObject());
    EXPECT_TRUE(Files::ReadJson(folder / "TestFiles/now-Player").IsObject());
}
