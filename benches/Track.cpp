#include <malloc.h>
#include <time.h>

#include "benches/Bench.h"
#include "engine/base/Application.h"
#include "engine/graphics/effects/PostEffects.h"
#include "engine/physics/Physics.h"
#include "gamedata/MasterCatalog.h"
#include "reports/TrackReport.h"
#include "reports/TrackStudy.h"
#include "track/land/ThemeManager.h"
#include "track/records/LoadTrack.h"
#include "vehicle/assembly/PlayableCarBuilder.h"

namespace vexa {

namespace {

void Empty() {
    World::Instance().Clear();
    Physics::Reset();
}

Track* Build(const TrackData& record) {
    return Track::CreateTrack(record, *ThemeManager::Instance().InstantiateBuilderFor(record, ObjectMode::Play));
}

// How long it takes to build a track anew after a change of its record: the old track is removed, and the whole new one
// is built. In milliseconds of processor time: while other programs have the processor, the clock stands still.
double RebuildTime(Track& track) {
    const auto now = [] {
        timespec time;
        clock_gettime(CLOCK_THREAD_CPUTIME_ID, &time);
        return static_cast<double>(time.tv_sec) * 1e3 + static_cast<double>(time.tv_nsec) / 1e6;
    };
    const double before = now();
    track.TrackDataChanged();
    World::Instance().Frame(Time::FixedStep);  // the physics takes over what was built, and the old track goes
    return now() - before;
}

// The best of nine rebuilds. Other programs can make a rebuild longer even in processor time, because they share the
// memory and its caches.
double BestRebuild(Track& track) {
    double best = RebuildTime(track);
    for (int i = 0; i < 8; ++i) best = std::min(best, RebuildTime(track));
    return best;
}

// The time of the shipped track that takes longest to build.
double SlowestBuild() {
    double slowest = 0;
    for (const std::string& id : ShippedTracks()) {
        Empty();
        Track* track = Build(*ReadShippedTrack(id));
        slowest = std::max(slowest, BestRebuild(*track));
    }
    Empty();
    return slowest;
}

// A closed track in the form of a ring, `length` metres long, which goes up and down.
TrackData Ring(float length) {
    TrackData record;
    record.SetThemeId("desertvalley");
    record.IsClosed = true;
    const int knots = static_cast<int>(length / 60);
    const float radius = length / (2 * Pi);
    // The distance from a knot to its control points at which the curves between the knots follow the ring.
    const float reach = 4.0f / 3 * std::tan(Pi / 2 / static_cast<float>(knots)) * radius;
    for (int i = 0; i < knots; ++i) {
        const float turn = 2 * Pi * static_cast<float>(i) / static_cast<float>(knots);
        const Vector3 at{std::sin(turn) * radius, 4 * std::sin(turn * 5), std::cos(turn) * radius};
        const Vector3 along{std::cos(turn), 0, -std::sin(turn)};
        TrackSegment& segment = record.TrackSegmentDatas.emplace_back();
        segment.GridPosition = at;
        segment.InVec = at - along * reach;
        segment.OutVec = at + along * reach;
    }
    record.TrackObjects.emplace_back().TypeId = "goal_object";
    return record;
}

// How many times longer it takes to build a track of 20 km than one of 2 km.
double GrowthWithLength() {
    const auto time = [](float length) {
        Empty();
        Track* track = Build(Ring(length));
        return BestRebuild(*track);
    };
    // Both are measured in turns, because the machine's speed changes.
    const double growth = MedianOf(5, [&] { return time(20000) / time(2000); });
    Empty();
    return growth;
}

// The kilobytes that a thousand rebuilds leave behind.
double LeakInThousandRebuilds() {
    Empty();
    Track* track = Build(*ReadShippedTrack("desert_2"));
    // Returns how many kilobytes are in use afterwards.
    const auto rebuild = [&](int times) {
        for (int i = 0; i < times; ++i) {
            track->TrackDataChanged();
            World::Instance().Frame(Time::FixedStep);
        }
        return static_cast<double>(mallinfo2().uordblks) / 1024;
    };
    const double before = rebuild(10), after = rebuild(1000);
    Empty();
    return after - before;
}

// How many milliseconds a frame takes with six cars on the grid, on the track where it takes longest.
double SlowestFrame() {
    Application::SetHeadless(false);
    OpenUnseenWindow();
    Time::DriveByHand(/*unixStart=*/0);
    double slowest = 0;
    for (const std::string& id : ShippedTracks()) {
        Empty();
        const Track& track = *LoadTrack(id, ObjectMode::Play);
        for (int i = 0; i < 6; ++i) {
            const auto& cars = MasterCatalog::AllCars();
            Object& car = PlayableCarBuilder::BuildPlayerCar(*cars[static_cast<std::size_t>(i) % cars.size()]).Owner();
            const Object& slot = *track.StartPositions[static_cast<std::size_t>(i)];
            car.SetPlace(slot.Position() + Vector3::Up, slot.Rotation());
        }
        auto& camera = Object::Create("Camera").Add<Camera>();
        camera.Owner().Add<PostEffects>();
        constexpr float BehindCars = 24;  // metres along the road; the last car stands a little farther on
        LookFromSeat(track, camera, BehindCars);
        for (int i = 0; i < 5; ++i) World::Instance().Frame(1 / 60.0f);
        slowest = std::max(slowest, MedianOf(15, DrawFrame));
    }
    Empty();
    return slowest;
}

// For each track, a lap along the middle of the road, and one along the line that bends least.
const std::vector<std::pair<TrackFigures, TrackFigures>>& Laps() {
    static std::vector<std::pair<TrackFigures, TrackFigures>> laps;
    Application::SetHeadless(true);
    if (laps.empty())
        for (const std::string& id : ShippedTracks())
            laps.emplace_back(TrackFigures::Of(id, TrackFigures::UsualCar()),
                              TrackFigures::Of(id, TrackFigures::UsualCar(), TrackFigures::Way::Line));
    return laps;
}

// How many seconds a lap along the better line is shorter, in the mean of all tracks.
double LineGain() {
    double gain = 0;
    for (const auto& [middle, line] : Laps()) gain += static_cast<double>(middle.Lap - line.Lap);
    return gain / static_cast<double>(Laps().size());
}

// The speed in the slowest bend of a track, in km/h: the median of all tracks.
double SlowestBend() {
    std::vector<float> slowest;
    for (const auto& [middle, line] : Laps()) slowest.push_back(middle.LowestSpeed);
    std::ranges::sort(slowest);
    return static_cast<double>(slowest[slowest.size() / 2]);
}

Bench lineGain("line-gain-s", "s", ">1", LineGain);
Bench slowestBend("slowest-bend-kmh", "km/h", "60..110", SlowestBend);
Bench build("track-build-ms", "ms", "<80", SlowestBuild);
Bench growth("track-build-growth", "x", "<12", GrowthWithLength);
Bench leak("track-leak-kb", "KB", "<64", LeakInThousandRebuilds);
Bench frame("track-frame-ms", "ms", "<30", SlowestFrame);

}  // namespace

}  // namespace vexa
