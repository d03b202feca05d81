#include <fmt/format.h>
#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "reports/TrackReport.h"
#include "track/build/Track.h"
#include "track/land/ThemeManager.h"
#include "track/records/LoadTrack.h"
#include "vehicle/body/CarModels.h"

namespace vexa {
namespace {

constexpr float Edge = 4.2f;      // metres from the kerb to the outermost lane, close to the fence
constexpr int Lanes = 11;         // to each side of the middle
constexpr float Headroom = 2.5f;  // metres
// Metres by which wheels may roll above and below the road that is shown. Wheels sink into kerbs, which aren't solid.
constexpr float Highest = 0.07f, Lowest = -0.17f;

// Lets rays for the layer LayerIgnoreRays find the road that is shown. All other rays pass through it.
void MakeShownRoadSolid(Track& track) {
    for (MeshRenderer* shown : track.RootObject->GetAllInChildren<MeshRenderer>()) {
        if (shown->Owner().Name != "Road piece") continue;
        shown->Owner().SetLayer(LayerIgnoreRays);
        shown->Owner().Add<MeshCollider>().SetMesh(shown->GetMesh());
    }
}

// Ramps may stand on the road: drivers see them, and drive over them.
bool IsRamp(const RayHit& hit) { return hit.Hit->GetSurface() == &Surface::Named("Wood"); }

std::string FaultBetween(const SplineFrame& from, const SplineFrame& to, float aside) {
    const Vector3 here = from.Position + from.Right * aside, next = to.Position + to.Right * aside;
    const Vector3 roof = here + from.Up * Headroom;
    const RayHit felt = Physics::Ray(roof, -from.Up, 2 * Headroom);
    const RayHit shown = Physics::Ray(roof, -from.Up, 2 * Headroom, 1u << LayerIgnoreRays);
    if (!felt || !shown) return "no ground";
    const float height = shown.Distance - felt.Distance;
    if (!IsRamp(felt) && (height > Highest || height < Lowest))
        return fmt::format("{} lies at {:.2f} m", felt.Hit->Owner().Name, height);
    for (const Vector3 start : {felt.Point + from.Up * 0.3f, roof}) {
        const RayHit hit = Physics::Ray(start, next - here, Distance(here, next));
        if (hit && !IsRamp(hit)) return hit.Hit->Owner().Name + " stands in the way";
    }
    return "";
}

// A line for each place between the fences where a car would meet something else than the road that its driver sees.
std::string FaultsOf(Track& track) {
    MakeShownRoadSolid(track);
    const Spline& center = *track.CenterLine();
    std::string faults;
    for (float metres = 0; metres < center.Length(); ++metres) {
        const SplineFrame from = center.FrameAt(metres / center.Length());
        const SplineFrame to = center.FrameAt((metres + 1) / center.Length());
        for (int lane = -Lanes; lane <= Lanes; ++lane) {
            const float aside = (track.RoadWidth / 2 + Edge) * static_cast<float>(lane) / Lanes;
            const std::string fault = FaultBetween(from, to, aside);
            if (!fault.empty()) faults += fmt::format("{} m, {:.1f} m to the right: {}\n", metres, aside, fault);
        }
    }
    return faults;
}

const CarValues& Cortege() {
    static CarValues car;
    if (car.File.empty()) {
        car.File = "cortege";
        FromJson(Files::ReadJson(Files::Content() / "cars/cortege.json"), car);
    }
    return car;
}

void Launch(TestDrive& drive, const SplineFrame& road, float aside, float metresASecond) {
    Body& body = drive.Car().rigid();
    body.Teleport(road.Position + road.Right * aside + road.Up * CarModels::RideHeight(Cortege()),
                  Quaternion::LookRotation(road.Forward, road.Up));
    body.SetVelocity(road.Forward * metresASecond);
    body.SetAngularVelocity({});
}

class FreeRoad : public testing::Test {
protected:
    void SetUp() override { Application::SetHeadless(true); }
    void TearDown() override {
        World::Instance().Clear();
        Physics::Reset();
    }
};

TEST_F(FreeRoad, NothingUnseenStandsOrBulgesOnAShippedTrack) {
    for (const std::string& file : Files::List("tracks")) {
        Track* track = LoadTrack(file.substr(file.find('/') + 1), ObjectMode::Play);
        ASSERT_TRUE(track) << file;
        const std::string faults = FaultsOf(*track);
        EXPECT_TRUE(faults.empty()) << file << "\n" << faults;
        TearDown();
    }
}

// The road crosses itself as in the editor: on its second way through a cell, it takes the lowest bridge that there is.
TEST_F(FreeRoad, NothingUnseenStandsOrBulgesAtAPlayersOwnCrossing) {
    constexpr float Cell = 60;
    constexpr Vector2 cells[] = {{0, 0},  {1, 0},  {2, 0},  {3, 0},   {4, 0},   {5, 0},  {5, 1},
                                 {5, 2},  {4, 2},  {3, 2},  {3, 1},   {3, 0},   {3, -1}, {3, -2},
                                 {2, -2}, {1, -2}, {0, -2}, {-1, -2}, {-1, -1}, {-1, 0}};
    TrackData record = *ReadShippedTrack("desert_2");
    std::erase_if(record.TrackObjects, [](const auto& object) { return !object.TypeId.starts_with("goal"); });
    auto& segments = record.TrackSegmentDatas;
    segments.clear();
    // The road is moved one cell in x and one in z, to where this test is hardest: there, the land that rises towards
    // the bridge would cover the verge of the road below, if RoadMap didn't keep it low.
    for (const Vector2 cell : cells) segments.emplace_back().GridPosition = Vector3{cell.X + 1, 0, cell.Y + 1} * Cell;
    // The bridge: segment 11 comes to the cell {3, 0} for the second time.
    segments[10].SetEndElevation(6);
    segments[11].SetEndElevation(6);
    Track* track = Track::CreateTrack(
        record, *ThemeManager::Instance().InstantiateBuilderByThemeId(record.ThemeId(), ObjectMode::Play));
    ASSERT_TRUE(track);
    EXPECT_EQ(FaultsOf(*track), "");
}

// Whether a corner of the car catches on a seam depends on where a physics step ends. So the car starts from many
// places.
TEST_F(FreeRoad, NoFenceCatchesACarThatScrapesAlongItBelowABridge) {
    constexpr float Speed = 27;    // metres a second
    constexpr float Scraping = 3;  // metres a second that the car may lose in one physics step
    // Metres to the right of the road's middle. The car starts close to the fence, and steers for a line behind it.
    constexpr float Start = 10.2f, Target = 12.5f;
    TestDrive drive(Cortege(), TestDrive::Place::Nowhere);
    const Track* track = LoadTrack("forest_6", ObjectMode::Play);
    ASSERT_TRUE(track);
    const Spline& center = *track->CenterLine();
    drive.Start(center.At(0));
    for (float metres = 160; metres < 250; metres += 0.23f) {
        Launch(drive, center.FrameAt(metres / center.Length()), Start, Speed);
        for (int step = 0; step < 50; ++step) {
            const float before = Length(drive.Car().rigid().Velocity());
            const SplineFrame ahead = center.FrameAt(center.Nearest(drive.Position()).Fraction + 15 / center.Length());
            drive.Step(1, drive.SteerTowards(ahead.Position + ahead.Right * Target));
            ASSERT_GT(Length(drive.Car().rigid().Velocity()), before - Scraping) << "from " << metres << " m";
        }
    }
}

}  // namespace
}  // namespace vexa
