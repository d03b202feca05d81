/*
 * Loads each shipped track in turn and checks laps, paint, scenery, road surface and fences on it,
 * then puts single tracks through rebuilding, damage, theme and editing cases. The parameterized
 * tests get a track's name, build its objects with LoadTrack and compare them with its centre
 * line, by rays, by vertices or by a driven car. The other fixture starts from a record, builds it
 * through a theme's builder and reads what was logged on the way. World and Physics are shared by
 * all tests, so both fixtures empty them after each one. A track and its parts therefore must not
 * be used beyond the test that made them.
 */
#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/physics/Physics.h"
#include "reports/TrackReport.h"
#include "track/build/GoalCheckPoint.h"
#include "track/build/ObjectOnTrack.h"
#include "track/build/TrackBuilder.h"
#include "track/build/TrackCheck.h"
#include "track/land/RoadMap.h"
#include "track/land/ThemeManager.h"
#include "track/records/LoadTrack.h"
#include "track/rules/ProcessCars.h"
#include "track/scenery/RoadSideObjectGenerator.h"
#include "vehicle/body/CarModels.h"

namespace vexa {

// The file is read at the first call, and File, empty until then, marks that this has happened.
// The values live until the program ends, so callers may keep the reference.
static const CarValues& FastCar() {
    static CarValues car;
    if (car.File.empty()) {
        car.File = "brivido";
        FromJson(Files::ReadJson(Files::Content() / "cars/brivido.json"), car);
    }
    return car;
}

// Cuts off the folder, so "tracks/desert_1" becomes "desert_1", the form that LoadTrack takes. An
// entry without a slash stays whole, because npos + 1 wraps round to 0.
static std::vector<std::string> AllTracks() {
    std::vector<std::string> tracks;
    for (const std::string& file : Files::List("tracks")) tracks.push_back(file.substr(file.find('/') + 1));
    return tracks;
}

// TearDown runs even when an ASSERT has ended the test early, so a broken track leaves nothing
// behind for the next one.
class EveryTrack : public testing::TestWithParam<std::string> {
protected:
    void SetUp() override { Application::SetHeadless(true); }
    void TearDown() override {
        World::Instance().Clear();
        Physics::Reset();
    }
};

// A driver who keeps his foot on the gas gets round, however badly he takes the bends. The line counts his lap once he
// has passed all checkpoints.
TEST_P(EveryTrack, IsFinishedByEverybodyAndCountsLaps) {
    // The car is made before the track and belongs nowhere yet. Start puts it on the grid once the
    // slot is known.
    TestDrive drive(FastCar(), TestDrive::Place::Nowhere);
    // While the track loads, a message of any level but Info fails the test. The former listener
    // returns right after loading, so messages during the drive aren't judged here.
    const LogListener before =
        SetLogListener([](LogLevel level, std::string_view text) { EXPECT_EQ(level, LogLevel::Info) << text; });
    Track* track = LoadTrack(GetParam(), ObjectMode::Play);
    SetLogListener(before);
    ASSERT_TRUE(track && track->Goal);
    // Start needs the last slot below, and back() on an empty list would be undefined.
    ASSERT_GE(track->StartPositions.size(), 6u);
    // Each segment has a checkpoint, except for the first one, which has the start line.
    ASSERT_GE(track->Checkpoints().size(), track->TrackSegments().size() - 1);
    constexpr float FarthestApart = 24;  // metres; with larger gaps, a car could drive the wrong way for too long
    // Compares neighbours in a straight line, so n checkpoints give n - 1 gaps. The way from the
    // last one across the start line isn't among them.
    for (std::size_t i = 1; i < track->Checkpoints().size(); ++i)
        EXPECT_LE(
            Distance(track->Checkpoints()[i - 1]->Owner().Position(), track->Checkpoints()[i]->Owner().Position()),
            FarthestApart)
            << i;

    // The car starts from the last slot of the list and takes over only its position and heading.
    const Object& slot = *track->StartPositions.back();
    drive.Start(slot.Position(), slot.Rotation().EulerAngles().Y);

    // The index of the checkpoint that must come next, and the laps counted so far. Both listeners
    // change them by reference while the car drives.
    int next = 0, laps = 0;
    track->EventManager->AddListener<EventCompetitorPassCheckpoint>(&next, [&](const EventCompetitorPassCheckpoint& e) {
        // One checkpoint may report the same car more than once. After checkpoint 0, next is 1,
        // and a second report of checkpoint 0 matches index next - 1 and is dropped. The test for
        // next > 0 keeps the index from falling below 0 at the start of a lap.
        const bool isAlreadyCounted =
            next > 0 && e.LapCheckPoint.Get() == track->Checkpoints()[static_cast<std::size_t>(next - 1)].Get();
        if (isAlreadyCounted) return;
        // Guards the index in the next line. An ASSERT in a lambda leaves only the lambda, so the
        // drive goes on, but the test has failed.
        ASSERT_LT(next, static_cast<int>(track->Checkpoints().size()));
        EXPECT_EQ(e.LapCheckPoint.Get(), track->Checkpoints()[static_cast<std::size_t>(next)].Get()) << next;
        e.LapCheckPoint->MarkVisited(*e.Player);
        ++next;
    });
    track->EventManager->AddListener<EventCompetitorFinishedLap>(&laps, [&](const EventCompetitorFinishedLap&) {
        ++laps;
        // The second lap has to begin with checkpoint 0 again. Without this, its first report
        // would run past the end of the list.
        next = 0;
    });

    TrackFigures figures;
    // The second lap goes on from where the first ended, which shows that checkpoints and lap
    // count also work after a finished lap.
    ASSERT_TRUE(TrackFigures::DriveLap(drive, *track->CenterLine(), figures));
    ASSERT_TRUE(TrackFigures::DriveLap(drive, *track->CenterLine(), figures));
    drive.For(3, /*gas=*/1, /*steer=*/0);  // each lap ended on the grid, a little before the finish line
    EXPECT_EQ(laps, 2);
}

// Paint lies between the kerbs, and what grows beside the road stays behind its rails.
TEST_P(EveryTrack, KeepsPaintOnTheRoadAndSceneryOffIt) {
    Track* track = LoadTrack(GetParam(), ObjectMode::Play);
    ASSERT_TRUE(track);
    const RoadMap road(*track);
    int marks = 0;
    for (const MeshRenderer* shown : track->RootObject->GetAllInChildren<MeshRenderer>()) {
        const std::string& name = shown->Owner().Name;
        const bool isMark = name == "Road mark";
        if (isMark) ++marks;
        if (!isMark && name != "Scenery square") continue;
        // Every vertex is measured, not just the middle of a mesh. On a road 16 metres wide, paint
        // must stay less than 8 metres from the middle, and scenery at the height of a car must be
        // more than 9 metres away.
        for (const Vertex& vertex : shown->GetMesh()->Vertices) {
            const RoadMap::Place place = road.At(vertex.Position.X, vertex.Position.Z);
            const float away = isMark ? place.Distance : place.DistanceOnLand;  // scenery may stand below a bridge
            const float above = vertex.Position.Y - place.Height;
            if (isMark) {
                ASSERT_LT(away, track->RoadWidth / 2) << vertex.Position.X << " " << vertex.Position.Z;
                constexpr float HalfPad = 2.5f;  // metres; the road isn't painted under a boost pad
                for (const Ref<ObjectOnTrack>& object : track->ObjectsOnTrack)
                    if (object->CoversRoad) ASSERT_GT(Distance(object->Owner().Position(), vertex.Position), HalfPad);
            } else if (above > 0.5f && above < 4.5f)  // neither painted on the road nor part of a gate over it
                ASSERT_GT(away, track->RoadWidth / 2 + 1) << vertex.Position.X << " " << vertex.Position.Z;
        }
    }
    EXPECT_GE(marks, 6 * 2 + 4);  // six places on the grid, each with its number, and some marks before corners
}

// No bridge, verge or land comes through the tarmac between the white lines.
TEST_P(EveryTrack, ShowsItsRoadOnTop) {
    Track* track = LoadTrack(GetParam(), ObjectMode::Play);
    ASSERT_TRUE(track);
    // A place on the road, with the height and colour of the highest face found over it so far. If
    // no face covers it, Top stays at -1e6 and Color at 0, and the huge negative height in the
    // message gives that away.
    struct Spot {
        Vector3 At;
        float Metres, Top = -1e6f;
        std::uint32_t Color = 0;
    };
    std::vector<Spot> spots;
    const Spline& center = *track->CenterLine();
    for (float metres = 1; metres < center.Length(); metres += 2) {
        const SplineFrame road = center.FrameAt(metres / center.Length());
        // Shares of the road's width. On a road 16 metres wide, the outermost places lie 6.72
        // metres from the middle.
        for (const float aside : {-0.42f, -0.2f, -0.02f, 0.02f, 0.2f, 0.42f})
            spots.push_back({road.Position + road.Right * (aside * track->RoadWidth), metres});
    }
    for (const MeshRenderer* shown : track->RootObject->GetAllInChildren<MeshRenderer>()) {
        if (shown->Owner().Name != "Road piece" && shown->Owner().Name != "Land") continue;
        const Mesh& mesh = *shown->GetMesh();
        const Bounds bounds = mesh.GetBounds();
        // Only spots inside the mesh's box, seen from above, are tried against its triangles,
        // which spares most of the work. The pointers lead into spots, so that vector must not
        // grow from here on.
        std::vector<Spot*> near;
        for (Spot& spot : spots)
            if (spot.At.X > bounds.Min.X && spot.At.X < bounds.Max.X && spot.At.Z > bounds.Min.Z &&
                spot.At.Z < bounds.Max.Z)
                near.push_back(&spot);
        for (std::size_t i = 0; i < mesh.Indices.size(); i += 3) {
            const Vertex& first = mesh.Vertices[mesh.Indices[i]];
            const Vector3 a = first.Position, u = mesh.Vertices[mesh.Indices[i + 1]].Position - a,
                          v = mesh.Vertices[mesh.Indices[i + 2]].Position - a;
            // Twice the triangle's area seen from above, with a sign. It is the negated Y of the
            // cross product of u and v, so faces that look up come out below 0. The limit of -0.02
            // drops those under a hundredth of a square metre.
            const float area = u.X * v.Z - u.Z * v.X;
            if (area > -0.02f) continue;  // seen from below, upright, or a sliver
            for (Spot* spot : near) {
                const Vector3 way = spot->At - a;
                // Solves way = s * u + t * v in X and Z. With u = (0, 2) and v = (2, 0), area is
                // -4, and way = (0.5, 1) gives s = 0.5 and t = 0.25. Both are at least 0 and their
                // sum is at most 1, so the spot lies within the triangle.
                const float s = (way.X * v.Z - way.Z * v.X) / area, t = (u.X * way.Z - u.Z * way.X) / area;
                if (s < 0 || t < 0 || s + t > 1) continue;
                const float height = a.Y + s * u.Y + t * v.Y;
                constexpr float LowestBridge = 3;  // metres above the road that it crosses
                // The highest face wins, whatever the order of the meshes. Land 0.1 metres above
                // the road replaces the tarmac and fails the test, while a bridge 5 metres up is
                // passed over.
                if (height > spot->Top && height < spot->At.Y + LowestBridge) {
                    spot->Top = height;
                    spot->Color = first.Color;
                }
            }
        }
    }
    const std::uint32_t road = PackColor(track->TrackBuilder->PaletteColor("road"));
    for (const Spot& spot : spots)
        EXPECT_EQ(spot.Color, road) << spot.Metres << " m, " << spot.Top - spot.At.Y << " m above";
}

// Even a step in the road that nobody sees throws a car into the air. There could be one where another road joins.
TEST_P(EveryTrack, HasNoStepsInItsRoad) {
    constexpr float Apart = 0.5f;          // metres between two places whose heights are compared
    constexpr float SmallestStep = 0.06f;  // metres by which a place lies off the line through the last two
    Track* track = LoadTrack(GetParam(), ObjectMode::Play);
    ASSERT_TRUE(track);
    const Spline& center = *track->CenterLine();
    for (const float aside : {-0.35f, 0.0f, 0.35f}) {
        // Heights at the last place but one and at the last place. They start afresh for each of
        // the three lines along the road.
        float before = 0, last = 0;
        for (int i = 0; static_cast<float>(i) * Apart < center.Length(); ++i) {
            const SplineFrame road = center.FrameAt(static_cast<float>(i) * Apart / center.Length());
            // The ray starts a metre above the centre line's height and is 3 metres long, so it
            // finds a surface from 1 metre above to 2 metres below. The mask leaves out whatever
            // isn't on the track's layer.
            const Vector3 above = road.Position + road.Right * (aside * track->RoadWidth) + Vector3::Up;
            const RayHit hit = Physics::Ray(above, -Vector3::Up, 3, 1u << Physics::Layer("Track"));
            ASSERT_TRUE(hit) << static_cast<float>(i) * Apart << " m";
            // Two earlier heights are needed. On an even slope, 1.0, 1.1 and 1.2 give 1.2 - 2.2 +
            // 1.0 = 0, so steepness alone never fails. A step of 0.1 on flat road gives 0.1, which
            // is over the limit.
            if (i > 1) {
                EXPECT_LT(std::abs(hit.Point.Y - 2 * last + before), SmallestStep)
                    << static_cast<float>(i) * Apart << " m, " << aside;
            }
            // Moves both heights on by one place: last takes the new height, and before gets what
            // last held.
            before = std::exchange(last, hit.Point.Y);
        }
    }
}

// There is no way out, not below a bridge either, and no way round a checkpoint.
TEST_P(EveryTrack, KeepsCarsBetweenItsFences) {
    constexpr float Beside = 14, BesideMouth = 80;  // metres to the next fence, and where another road joins
    Track* track = LoadTrack(GetParam(), ObjectMode::Play);
    ASSERT_TRUE(track);
    const Spline& center = *track->CenterLine();
    const LayerMask fences = 1u << Physics::Layer("LevelObjectCollider");
    const std::vector<Mouth> mouths = MouthsOf(*track);
    // Looks for a fence on both sides every 3 metres, 0.7 metres above the road. A ray that finds
    // none within its reach has found a way out.
    for (float metres = 0; metres < center.Length(); metres += 3) {
        const float at = metres / center.Length();
        const SplineFrame road = center.FrameAt(at);
        for (const float side : {-1.0f, 1.0f}) {
            // From and To are fractions of the centre line's length, like at. Side -1 points
            // against Right, which is the left, so only the side where the other road joins gets
            // the longer reach.
            const bool isMouth = std::ranges::any_of(
                mouths, [&](const Mouth& m) { return at >= m.From && at <= m.To && m.IsLeft == (side < 0); });
            const float reach = isMouth ? BesideMouth : Beside;
            EXPECT_TRUE(Physics::Ray(road.Position + road.Up * 0.7f, road.Right * side, reach, fences))
                << metres << " m, side " << side;
        }
    }
    const float edge = track->RoadWidth / 2 + 3.3f;  // metres from the middle, where a car scrapes along the fence
    for (LapCheckPoint* checkpoint : track->Checkpoints()) {
        // The direction comes from the centre line at the point nearest to the checkpoint, so a
        // checkpoint that stands askew is still tested along the way that cars drive.
        const SplineFrame road = center.FrameAt(center.Nearest(checkpoint->Owner().Position()).Fraction);
        for (const float side : {-1.0f, 1.0f}) {
            const Vector3 car = road.Position + road.Right * (edge * side) + road.Up * 0.5f;
            // The ray runs from 3 metres before the checkpoint to 3 metres behind it and is tried
            // against this collider alone. A checkpoint too narrow for the edge of the road is
            // missed by it.
            EXPECT_TRUE(Physics::Ray(*checkpoint->Owner().Get<Collider>(), car - road.Forward * 3, road.Forward, 6))
                << checkpoint->Owner().Position().X << " " << checkpoint->Owner().Position().Z << ", side " << side;
        }
    }
}

// Cars hit the fences at the highest speed, each time with another side first.
TEST_P(EveryTrack, LetsNoCarThroughItsFences) {
    constexpr float Fastest = 80;  // metres a second
    TestDrive drive(FastCar(), TestDrive::Place::Nowhere);
    Track* track = LoadTrack(GetParam(), ObjectMode::Play);
    ASSERT_TRUE(track);
    const Spline& center = *track->CenterLine();
    const float fence = track->RoadWidth / 2 + 4.5f;  // metres from the middle of the road
    const float height = CarModels::RideHeight(FastCar());
    Body& body = drive.Car().rigid();
    drive.Car().SetCanControl(true);
    // Picks the heading of the car's nose. The first place gives 0, 45, 90 and 135 degrees to the
    // four ways. With the extra step after each place, the second starts at 5, so its first way
    // gets 45. After four places, each way has had each heading.
    int thrown = 0;
    for (float metres = 0; metres < center.Length(); metres += 60) {
        const SplineFrame road = center.FrameAt(metres / center.Length());
        const Quaternion along = Quaternion::LookRotation(road.Forward, road.Up);
        for (const float way : {-90.0f, -50.0f, 50.0f, 90.0f}) {
            const float heading = static_cast<float>(thrown++ % 4) * 45;
            // The nose is turned by way + heading but the car flies along way alone, so it hits
            // the fence with its front, a corner or a side.
            body.Teleport(road.Position + road.Up * height, along * Quaternion::Euler(0, way + heading, 0));
            body.SetVelocity(along * Quaternion::Euler(0, way, 0) * Vector3::Forward * Fastest);
            // Takes away the spin left from the throw before, so that each throw starts alike.
            body.SetAngularVelocity({});
            // At this speed, a second is enough for about 80 metres, far more than the way to a
            // fence beside the road.
            drive.For(1, /*gas=*/1, /*steer=*/0);
            SplineFrame there = center.FrameAt(center.Nearest(drive.Position()).Fraction);
            // A car may rightly end up in a road that joins. If it is nearer to one of those than
            // to the track's own centre line, it is measured against that road instead.
            for (const Track::SideRoad& side : track->SideRoads)
                if (const SplinePoint at = side.Path.Nearest(drive.Position());
                    at.Distance < Distance(there.Position, drive.Position()))
                    there = side.Path.FrameAt(at.Fraction);
            const Vector3 off = drive.Position() - there.Position;
            // Only the part of the distance across the road counts here. The next check catches a
            // car that got out below the road, for which half a metre is allowed.
            EXPECT_LT(std::abs(Dot(off, there.Right)), fence)
                << metres << " m, " << way << " degrees, nose " << heading;
            EXPECT_GT(Dot(off, there.Up), -0.5f) << metres << " m, " << way << " degrees, nose " << heading;
        }
        ++thrown;  // at the next place, each way gets another heading
    }
}

// GoogleTest asks for the list while it registers the tests, before any SetUp has run. The name of
// the track becomes part of the test's name, so it must be unique and made of letters, digits and
// underscores.
INSTANTIATE_TEST_SUITE_P(Shipped, EveryTrack, testing::ValuesIn(AllTracks()),
                         [](const auto& info) { return info.param; });

// Gathers warnings and errors instead of failing on them, because many of these tests provoke them
// and then look for their text. The listener holds a pointer to the fixture, so TearDown must put
// the former one back before the fixture is gone.
class TrackBuild : public testing::Test {
protected:
    void SetUp() override {
        Application::SetHeadless(true);
        _before = SetLogListener([this](LogLevel level, std::string_view text) {
            if (level != LogLevel::Info) _said += std::string(text) + "\n";
        });
    }
    void TearDown() override {
        SetLogListener(_before);
        World::Instance().Clear();
        Physics::Reset();
    }

    // Takes the theme that the record names. The result is null if the record is refused, and the
    // reason is then in _said.
    Track* Build(const TrackData& record) {
        return Track::CreateTrack(
            record, *ThemeManager::Instance().InstantiateBuilderByThemeId(record.ThemeId(), ObjectMode::Play));
    }

    LogListener _before;
    // All messages above or below Info since the start of the test or the last clear(), one to a
    // line.
    std::string _said;
};

TEST_F(TrackBuild, RebuildsFromNothing) {
    Track* track = LoadTrack("desert_2", ObjectMode::Play);
    ASSERT_TRUE(track);
    World::Instance().Frame(Time::FixedStep);
    // A Ref turns false once its object is destroyed, which shows below that the old event manager
    // did not outlive the rebuild.
    const Ref<EventManager> first = track->EventManager;
    // Both counts are taken after a frame. Equal numbers mean that the rebuild neither lost
    // components nor left old ones beside the new.
    const std::size_t things = track->RootObject->GetAllInChildren<Component>().size();
    track->TrackDataChanged();
    World::Instance().Frame(Time::FixedStep);
    EXPECT_FALSE(first);
    EXPECT_EQ(track->Owner().Children().size(), 1u);
    EXPECT_EQ(track->RootObject->GetAllInChildren<Component>().size(), things);
}

TEST_F(TrackBuild, RefusesOrMendsDamagedRecords) {
    // Each case damages a whole record in one way, tells whether a track must still come of it,
    // and names a piece of text that the log must contain. Messages count segments from one, so
    // index 2 is "segment 3".
    const struct {
        const char* What;
        void (*Damage)(TrackData&);
        bool IsBuilt;
        const char* Says;
    } cases[] = {
        {"hostile id", [](TrackData& t) { t.Id = "../../etc"; }, false, "id"},
        {"no road", [](TrackData& t) { t.TrackSegmentDatas.clear(); }, false, "length"},
        {"one point many times",
         [](TrackData& t) {
             // With all points in one place, the road has no length, and the case expects the same
             // word as for a road without segments.
             for (TrackSegment& s : t.TrackSegmentDatas) s.GridPosition = Vector3{};
         },
         false, "length"},
        {"a point that is no number", [](TrackData& t) { t.TrackSegmentDatas[2].GridPosition.X = NAN; }, false,
         "segment 3"},
        {"crossing itself",
         [](TrackData& t) { std::swap(t.TrackSegmentDatas[3].GridPosition, t.TrackSegmentDatas[20].GridPosition); },
         false, "crosses itself"},
        {"a bank that is no number", [](TrackData& t) { SetProperty(t.TrackSegmentDatas[1], "endTwist", "steep"); },
         true, "endTwist"},
        {"handles far away", [](TrackData& t) { t.TrackSegmentDatas[4].OutVec = Vector3{1e20f, 0, 0}; }, true,
         "handles"},
        {"unknown objects", [](TrackData& t) { t.TrackObjects.emplace_back().TypeId = "kraken"; }, true, "kraken"},
        {"unknown theme", [](TrackData& t) { t.SetThemeId("moon"); }, true, "moon"},
        {"twice the same point",
         [](TrackData& t) {
             t.TrackSegmentDatas.insert(t.TrackSegmentDatas.begin(), TrackSegment(t.TrackSegmentDatas[0]));
         },
         true, "without length"},
    };
    const auto whole = ReadShippedTrack("desert_1");
    ASSERT_TRUE(whole);
    for (const auto& c : cases) {
        // Each case gets a copy of its own. Otherwise the damage would add up, and a later case
        // could fail for an earlier one's reason.
        TrackData record = *whole;
        c.Damage(record);
        // Without this, a message from an earlier case could pass for the one expected now.
        _said.clear();
        EXPECT_EQ(Build(record) != nullptr, c.IsBuilt) << c.What << "\n" << _said;
        EXPECT_NE(_said.find(c.Says), std::string::npos) << c.What << "\n" << _said;
        World::Instance().Clear();
    }
}

TEST_F(TrackBuild, AWrongNumberInAThemeIsReportedAndTheTrackStillBuilt) {
    const auto record = ReadShippedTrack("desert_1");
    // The builder is made here and not by Build, because its scenery has to be spoilt before
    // CreateTrack uses it.
    TrackBuilder& theme = *ThemeManager::Instance().InstantiateBuilderByThemeId(record->ThemeId(), ObjectMode::Play);
    auto& scenery = *theme.Owner().GetAllInChildren<RoadSideObjectGenerator>().front();
    scenery.LengthStepMax = scenery.ScaleMin = -99999;
    EXPECT_TRUE(Track::CreateTrack(*record, theme));
    EXPECT_NE(_said.find("LengthStepMax is -99999"), std::string::npos) << _said;
    EXPECT_NE(_said.find("ScaleMin is -99999"), std::string::npos) << _said;
}

TEST_F(TrackBuild, AThemeShadesThePaintOfCarsAndNothingElse) {
    TestDrive drive(FastCar(), TestDrive::Place::Plain);
    ProcessCars& step = Object::Create("Step").Add<ProcessCars>();
    step.DiffuseRamp = "themes/ramps/dusk.png";
    step.ProcessCar(drive.Car().Owner());
    int painted = 0;
    for (const MeshRenderer* part : drive.Car().Owner().GetAllInChildren<MeshRenderer>()) {
        // Metal must still be the shared material that Named returns, so shading a car may not
        // swap it for a copy.
        EXPECT_EQ(part->GetMaterial("metal"), Material::Named("metal")) << part->Owner().Name;
        const auto paint = part->GetMaterial("paint");
        // Adds 1 for a part whose paint has both the paint shader and the ramp texture, and 0 for
        // the rest.
        painted += paint->ShaderName() == "paint" && paint->GetTexture("_DiffuseRamp");
    }
    EXPECT_EQ(painted, 1);  // the body
    // A ramp that could not be loaded, for instance, would be expected to leave a warning here.
    EXPECT_EQ(_said, "");
}

// The road leads up a ramp, along a raised piece and down again. Each segment gets the block of the same heights.
TEST_F(TrackBuild, RaisesGridRoadsByBlocks) {
    constexpr Vector2 cells[] = {{0, 0}, {0, 1}, {0, 2}, {0, 3}, {0, 4}, {1, 5},
                                 {2, 4}, {2, 3}, {2, 2}, {2, 1}, {2, 0}, {1, -1}};
    auto record = ReadShippedTrack("desert_2");
    // Only the goal is kept, since the other objects belong to the road that is replaced below.
    std::erase_if(record->TrackObjects, [](const auto& object) { return object.TypeId != "goal_object"; });
    auto& segments = record->TrackSegmentDatas;
    segments.clear();
    // One cell is 60 metres, so {0, 4} lies at Z = 240. The twelve points go up one side, across,
    // down the other side and back to the first.
    for (const Vector2 cell : cells) segments.emplace_back().GridPosition = Vector3{cell.X, 0, cell.Y} * 60;
    // A segment begins at the height where the one before it ends. Segment 1 goes from 0 to 6,
    // segment 2 stays at 6, and segment 3, whose own end is 0, falls back. That gives the expected
    // row of blocks.
    segments[1].SetEndElevation(6);
    segments[2].SetEndElevation(6);
    Track* track = Build(*record);
    ASSERT_TRUE(track) << _said;
    const char* expected[] = {"road", "rise", "raised", "fall", "road"};
    for (std::size_t i = 0; i < 5; ++i) EXPECT_EQ(track->TrackSegments()[i].BlockTypeId(), expected[i]) << i;
    World::Instance().Frame(Time::FixedStep);
    // The ray begins 20 metres above the grid and ends 20 below it, so it would also find a road
    // that was wrongly left at height 0.
    const Vector3 above = Vector3(segments[2].GridPosition) + Vector3::Up * 20;
    const RayHit hit = Physics::Ray(above, -Vector3::Up, 40);
    ASSERT_TRUE(hit);
    EXPECT_NEAR(hit.Point.Y, 6, 0.1f);
    EXPECT_EQ(hit.Hit->GetSurface(), &Surface::Named("Tarmac"));
}

TEST_F(TrackBuild, EditsObjectsAndSegments) {
    Track* track = LoadTrack("desert_2", ObjectMode::Edit);
    ASSERT_TRUE(track);
    ObjectOnTrackData banner;
    banner.TypeId = "banner";
    track->AddObject(banner);
    EXPECT_EQ(track->GetObjectOnTrackById(banner.InstanceId).TypeId(), "banner");
    // The same InstanceId may be on the track only once. Removing it twice throws as well, so a
    // caller notices when its idea of the track is out of date.
    EXPECT_THROW(track->AddObject(banner), std::invalid_argument);
    track->RemoveObject(banner);
    EXPECT_THROW(track->RemoveObject(banner), std::invalid_argument);

    std::vector<TrackSegment> added(3);
    added[1].Id = track->TrackSegments()[0].Id;  // taken: only the segment before it is added
    const std::size_t before = track->TrackSegments().size();
    // Nothing is undone when the second segment clashes: the first stays, the third is never
    // reached, and the count rises by one.
    EXPECT_THROW(track->AddTrackSegments(added, /*rebuildTrack=*/true), std::invalid_argument);
    EXPECT_EQ(track->TrackSegments().size(), before + 1);
}

}  // namespace vexa
