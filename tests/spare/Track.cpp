/*
 * Checks the tools for building a track: paths and their blocks, the block pool, merged
 * backgrounds, levels drawn as curves, surroundings, sky, road pieces and polygon sums. Most tests
 * put a component on an object, call its methods by hand and look at the objects or data that
 * result. Where work is put off until the next frame, as with events, the test runs World's Frame
 * before it looks. The fixture collects warnings and errors from the log in Complaints, so a test
 * can tell a reported failure from a silent one.
 */
#include <gtest/gtest.h>

#include "engine/graphics/MeshRenderer.h"
#include "spare/track/AddShape.h"
#include "spare/track/AuthoringMarkers.h"
#include "spare/track/CombineBackgroundMeshes.h"
#include "spare/track/LevelInScene.h"
#include "spare/track/LiftSupporter.h"
#include "spare/track/LoftGeneratorBase.h"
#include "spare/track/PathTools.h"
#include "spare/track/PolygonMath.h"
#include "spare/track/SkyboxController.h"
#include "spare/track/SkyboxLoader.h"
#include "spare/track/StateExtensions.h"
#include "spare/track/TrackBlockPool.h"
#include "spare/track/TrackEnvironment.h"
#include "spare/track/TrackHackLoader.h"
#include "track/build/Killzone.h"
#include "track/records/LoadTrack.h"
#include "vehicle/drive/CarBaseData.h"

namespace vexa {
namespace {

struct SpareTrack : testing::Test {
    std::string Complaints;

    // The listener captures this fixture, so it must not stay registered after the fixture is
    // gone. Messages at Info level are dropped, which lets an empty Complaints mean that nothing
    // went wrong.
    SpareTrack() {
        _before = SetLogListener([this](LogLevel level, std::string_view text) {
            if (level != LogLevel::Info) Complaints += std::string(text) + "\n";
        });
    }
    // The World is cleared first, while the listener is still in place, so messages from dying
    // objects have somewhere to go. Then the earlier listener returns.
    ~SpareTrack() override {
        World::Instance().Clear();
        SetLogListener(std::move(_before));
    }

private:
    LogListener _before;
};

TEST_F(SpareTrack, APathFindsItsBlocksAndTakesMorePoints) {
    auto& generator = Object::Create("Path").Add<TrackPathGenerator2>();
    auto& bend = Object::Create("Bend").Add<TrackBlockSource>();
    bend.TypeId = "bend";
    // The empty entry checks that the search by id steps over a missing source instead of reading
    // through it.
    generator.TrackBlockSources = {nullptr, &bend};
    EXPECT_EQ(GetBlockById(generator, "bend"), &bend);
    EXPECT_EQ(GetBlockById(generator, "jump"), nullptr);

    Spline spline;
    spline.Add({}, {}, {});
    // Ten metres along X from the origin, and turned so that "ahead" leads along X, too.
    const Matrix4 place = Matrix4::Transform({10, 0, 0}, Quaternion::Euler(0, 90, 0), Vector3::One);
    const auto added = AddToSpline(place, {{0, 2, 0}, {0, 2, 5}}, spline);
    ASSERT_EQ(added.size(), 2u);
    // The returned knots are the very ones that the spline holds, so changing one changes the
    // curve.
    EXPECT_EQ(spline.Knots.back(), added.back());
    // The turn by 90 degrees takes (0, 2, 5) to (5, 2, 0), and the shift by ten makes it (15, 2,
    // 0).
    EXPECT_LT(Distance(added.back()->Position, {15, 2, 0}), 0.001f);
    // Handles are positions and not offsets, so a handle of no length equals the knot's own
    // position.
    EXPECT_EQ(added.back()->OutHandle, added.back()->Position);
    EXPECT_EQ(added.back()->Twist, 0);
}

TEST_F(SpareTrack, APoolHandsOutWhatIsFree) {
    constexpr bool activate = true;
    auto& pool = Object::Create("Pool").Add<TrackBlockPool>();
    auto& block = Object::Create("Block").Add<TrackBlockSource>();
    block.TypeId = "bend";
    EXPECT_EQ(pool.GetNextObject(block, activate), nullptr) << "no copy was preloaded";
    EXPECT_NE(Complaints, "");
    // Emptied so that the check further down speaks for the calls after this point alone.
    Complaints.clear();

    // The pool makes a fourth copy when all three are in use.
    pool.PreloadObject(block, 3);
    const auto& copies = pool.instantiatedObjects["bend"];
    for (std::size_t i = 0; i < 4; ++i) {
        const TrackBlockSource* next = pool.GetNextObject(block, activate);
        // The size stays 3 for the first three requests, and the fourth raises it to 4. This
        // assertion also guards the index in the next line.
        ASSERT_EQ(copies.size(), std::max<std::size_t>(i + 1, 3));
        EXPECT_EQ(next, copies[i].Get());
        EXPECT_TRUE(next->Owner().IsActive());
    }

    // A copy that isn't used any more is handed out again.
    copies[1]->Owner().SetActive(false);
    // Being inactive is what marks a copy as free. The pool prefers such a copy to making a fifth.
    EXPECT_EQ(pool.GetNextObject(block, activate), copies[1].Get());
    EXPECT_EQ(Complaints, "");

    // All four copies are active again, and the pool may not grow, so the request must fail with a
    // null and a message.
    pool.instantiateIfNeeded = false;
    EXPECT_EQ(pool.GetNextObject(block, activate), nullptr);
    EXPECT_NE(Complaints, "");
}

TEST_F(SpareTrack, BackgroundsAreDrawnInFewPieces) {
    const auto mesh = std::make_shared<Mesh>();
    // One triangle, a metre wide and high, so the triangles in a merged mesh tell how many stones
    // went into it.
    for (const Vector3 corner : {Vector3{0, 0, 0}, {0, 1, 0}, {1, 0, 0}}) mesh->Add({corner, {}, 0xffffffff, {}});
    mesh->Triangle(0, 1, 2);
    Object& scene = Object::Create("Scene");
    Object& background = Object::Create("Background", &scene);
    std::vector<MeshRenderer*> sources;
    for (int i = 0; i < 5; ++i) {
        Object& stone = Object::Create("Stone", &background);
        // Stones stand at X = 0, 10, 20, 30 and 40.
        stone.SetPosition({static_cast<float>(10 * i), 0, 0});
        sources.push_back(&stone.Add<MeshRenderer>());
        sources.back()->SetMesh(mesh);
    }
    // A stone that can be destroyed must stay an object of its own, so it may not be merged with
    // the others.
    sources[1]->Owner().Tag = "destructible";
    auto& original = Object::Create("Unused").Add<CombineBackgroundMeshes>();
    original.NumberOfItemsPerNewMesh = 2;
    original.OnCreated();
    EXPECT_TRUE(original.ChildMeshes.empty()) << "there are no meshes below this object";

    // A clone takes over the settings, so each of its meshes joins two stones. It gets the stones only after it was
    // created, so OnCreated is called again.
    CombineBackgroundMeshes& stones = *Clone(original.Owner(), &scene)->Get<CombineBackgroundMeshes>();
    background.SetParent(&stones.Owner());
    stones.OnCreated();
    ASSERT_EQ(stones.ChildMeshes.size(), 3u);
    // The first mesh leaves out the destructible stone, and the last gets the stone that is left.
    const std::size_t triangles[] = {1, 2, 1};
    for (std::size_t i = 0; i < 3; ++i)
        EXPECT_EQ(stones.ChildMeshes[i]->Get<MeshRenderer>()->GetMesh()->Indices.size(), 3 * triangles[i]) << i;
    // The last stone stands at 40 and is a metre wide, so a maximum of 41 shows that merging kept
    // the stones' positions.
    EXPECT_EQ(stones.ChildMeshes[2]->Get<MeshRenderer>()->GetBounds().Max.X, 41);
    // Merged stones stop drawing themselves, or they would be drawn twice. The destructible one
    // isn't in a merged mesh and must go on.
    for (std::size_t i = 0; i < 5; ++i) EXPECT_EQ(sources[i]->Enabled(), i == 1) << i;
}

TEST_F(SpareTrack, ADrawnCurveBecomesATrack) {
    auto& level = Object::Create("Level").Add<LevelInScene>();
    EXPECT_THROW(level.UpdateData(), std::runtime_error) << "no curve is drawn yet";
    // The curve isn't handed to the level, which has to find it in the World.
    Spline& curve = Object::Create("Track Path").Add<SplineShape>().Splines.emplace_back();
    curve.Closed = true;
    // Position, incoming handle, outgoing handle and twist. The three vectors differ so that a
    // mix-up of the handles would show below.
    curve.Add({1, 2, 3}, {0, 2, 3}, {2, 2, 3}, 7);
    curve.Add({50, 0, 0}, {50, 0, -5}, {50, 0, 5});
    // Each knot becomes a segment, and the knot's twist is the segment's EndTwist.
    const auto data = ReadTrackData(level.WriteLevel());
    // The level was written and read back, so the checks cover both directions. They go through
    // this pointer, so the test stops here if reading failed.
    ASSERT_TRUE(data);
    ASSERT_EQ(data->TrackSegmentDatas.size(), 2u);
    const TrackSegment& first = data->TrackSegmentDatas[0];
    EXPECT_TRUE(data->IsClosed);
    EXPECT_EQ(first.GridPosition, (Vector3{1, 2, 3}));
    EXPECT_EQ(first.InVec, (Vector3{0, 2, 3}));
    EXPECT_EQ(first.OutVec, (Vector3{2, 2, 3}));
    EXPECT_EQ(first.EndTwist(), 7);
}

TEST_F(SpareTrack, AnEventReachesTheTracksListeners) {
    Track& track = Object::Create("Track").Add<Track>();
    track.EventManager = &track.Owner().Add<EventManager>();
    const CarBaseData* heard = nullptr;
    track.EventManager->AddListener<EventKillzoneEntered>(
        this, [&](const EventKillzoneEntered& event) { heard = event.Player; });
    auto& car = Object::Create("Car").Add<CarBaseData>();
    SendEvent(track, EventKillzoneEntered(car, KillReason::STUCK));
    // Sending merely queues the event, and the listener runs in the next frame. The event refers
    // to the car, which must therefore live until then.
    EXPECT_EQ(heard, nullptr);
    World::Instance().Frame(0.02f);
    EXPECT_EQ(heard, &car);
}

TEST_F(SpareTrack, PillarsStandUprightUnderAClimb) {
    Object& support = Object::Create("Support");
    support.SetRotation(Quaternion::Euler(-20, 0, 0));
    Object& pillar = Object::Create("Pillar", &support);
    Track& track = Object::Create("Track").Add<Track>();
    TrackSegment segment;
    // The pillar inherits the tilt of 20 degrees from its parent, and the supporter has to turn it
    // back when the block is inserted.
    support.Add<LiftSupporter>().OnInserted(track, segment);
    // The dot product of two unit vectors is 1 when they point the same way. An untouched pillar
    // would give about 0.94.
    EXPECT_NEAR(Dot(pillar.Rotation() * Vector3::Up, Vector3::Up), 1, 1e-4f);
}

TEST_F(SpareTrack, ATrackGetsTheSurroundingsThatItNames) {
    auto& builder = Object::Create("Builder").Add<EnvironmentGenerator>();
    for (const char* id : {"desert", "forest"}) {
        auto& source = Object::Create(id).Add<TrackEnvironment>();
        source.TypeId = id;
        builder.TrackEnvironmentSources.push_back(&source);
    }
    Track& track = Object::Create("Track").Add<Track>();
    track.RootObject = &track.Owner();
    track.Data.EnvironmentData.TrackEnvironmentTypeId = "moon";
    builder.CreateTrackEnvironment(track);
    // An unknown id is reported in the log and doesn't throw, so the same builder and track can be
    // used again below.
    EXPECT_NE(Complaints.find("track environment source not found by typeid moon"), Complaints.npos);
    track.Data.EnvironmentData.TrackEnvironmentTypeId = "forest";
    builder.CreateTrackEnvironment(track);
    const auto* made = track.Owner().GetInChildren<TrackEnvironment>();
    ASSERT_TRUE(made);
    EXPECT_EQ(track.TrackEnvironment.Get(), made);
    EXPECT_EQ(made->Data.TrackEnvironmentTypeId, "forest");
    EXPECT_FALSE(track.TrackGrid);

    // In a track editor, the track also gets a grid with all places free, but not the scenery of TrackHackLoader.
    builder.EditorGrid = std::make_shared<GridGraph>(3, 3, 1.0f);
    // The middle of the nine places is blocked, to show whether the builder frees it.
    builder.EditorGrid->Nodes[4].Walkable = false;
    builder.TrackEnvironmentSources[1]->Owner().Add<TrackHackLoader>();
    // Play must come first: it has to leave the blocked place as it is, while Edit frees it in the
    // shared grid for good.
    for (const ObjectMode mode : {ObjectMode::Play, ObjectMode::Edit}) {
        builder.CreateFor = mode;
        builder.CreateTrackEnvironment(track);
        const bool isEdited = mode == ObjectMode::Edit;
        EXPECT_EQ(track.TrackGrid != nullptr, isEdited);
        EXPECT_EQ(builder.EditorGrid->Nodes[4].Walkable, isEdited);
        EXPECT_EQ(track.TrackEnvironment->Owner().Get<TrackHackLoader>() == nullptr, isEdited);
    }
}

TEST_F(SpareTrack, TheSkyMovesWithTheCamera) {
    auto& controller = Object::Create("Sky Controller").Add<SkyboxController>();
    Object& sky = Object::Create("Sky");
    sky.Add<SkyboxContainer>();
    auto& camera = Object::Create("Camera").Add<Camera>();
    camera.Owner().SetPosition({30, 40, 50});
    // The theme is chosen before there is a camera, and the camera handed over afterwards must
    // still get the theme's colour.
    controller.ChangeThemeName("Desert Valley");
    controller.ChangeTarget(camera);
    EXPECT_EQ(camera.ClearColor, (Color{1, 223 / 255.0f, 150 / 255.0f, 1})) << "the desert's colour";
    World::Instance().Frame(0.02f);
    // The sky follows the camera along X and Z but keeps its own height, so the camera's 40 metres
    // don't lift it.
    EXPECT_EQ(sky.Position(), (Vector3{30, 0, 50}));
}

TEST_F(SpareTrack, ARoadIsLaidInPieces) {
    Track* track = LoadTrack("desert_1", ObjectMode::Preview);
    ASSERT_TRUE(track);
    const auto* road = World::Instance().FindFirst<RoadLoft>(InactiveToo);
    ASSERT_TRUE(road);
    auto& path = Object::Create("Path").Add<SplineShape>();
    Spline& line = path.Splines.emplace_back();
    // The handles lie on the line itself, so the curve is straight and 100 metres long, and shares
    // of it are easy to turn into metres.
    line.Add({0, 0, 0}, {0, 0, -30}, {0, 0, 30});
    line.Add({0, 0, 100}, {0, 0, 70}, {0, 0, 130});
    line.ComputeLength();
    // StepLength keeps its default here, which gives the pieces of 30 metres expected below.
    LoftGeneratorBase& step = Object::Create("Step").Add<LoftGeneratorBase>();
    // The pieces lie along the track's own path. Of `path`, only the length is used.
    const auto pieces = step.CreateLofts(*track, *road, path);
    // Pieces of 30 metres on a line of 100 metres: where each begins, and how long it is.
    const std::pair<float, float> expected[] = {{0, 0.3f}, {0.3f, 0.3f}, {0.6f, 0.3f}, {0.9f, 0.1f}};
    // Start and Length are shares of the whole line. Three full steps cover 90 metres, and the
    // last piece gets the 10 that are left, 0.1 of the line.
    ASSERT_EQ(pieces.size(), std::size(expected));
    for (std::size_t i = 0; i < pieces.size(); ++i) {
        EXPECT_NEAR(pieces[i]->Start, expected[i].first, 1e-3f) << i;
        EXPECT_NEAR(pieces[i]->Length, expected[i].second, 1e-3f) << i;
        EXPECT_EQ(pieces[i]->Path, track->TrackPath) << i;
    }

    // Here the road does follow `path`: a start of 0.2 and a length of 0.5 on 100 metres reach
    // from Z = 20 to Z = 70.
    const Bounds single =
        LoftGeneratorBase::CreateLoft(*track, *road, &path, /*start=*/0.2f, /*length=*/0.5f).GroundMesh()->GetBounds();
    EXPECT_NEAR(single.Min.Z, 20, 1);
    EXPECT_NEAR(single.Max.Z, 70, 1);

    // A line can't be divided into steps of no length, so the road comes as one piece.
    step.StepLength = 0;
    EXPECT_EQ(step.CreateLofts(*track, *road, path).size(), 1u);

    Object& piece = pieces[0]->Owner();
    DestroyLoftComponents(piece);
    // Removal may take until the next frame, so one passes before the check. The object itself
    // stays, without its loft.
    World::Instance().Frame(0.02f);
    EXPECT_EQ(piece.Get<RoadLoft>(), nullptr);
}

TEST_F(SpareTrack, PolygonsAreWholeMetresOnTheGround) {
    // Fractions are cut off towards zero, so -2.9 becomes -2 and not -3. The height is dropped and
    // comes back as 0.
    EXPECT_EQ(PolygonMath::ToVector3(PolygonMath::ToIntPoint({1.9f, 5, -2.9f})), (Vector3{1, 0, -2}));
    const Polygon square = {{0, 0}, {100, 0}, {100, 100}, {0, 100}};
    const auto grown = PolygonMath::CreateOffsetShapeVectors(square, 10, JoinKind::Miter, EndKind::ClosedPolygon);
    ASSERT_EQ(grown.size(), 1u);
    // Mitred joins keep the corners sharp, so they move to -10 and 110 on both axes. Each is then
    // 60 from the middle along X and 60 along Z.
    for (const Vector3 corner : grown[0])
        EXPECT_EQ(std::abs(corner.X - 50) + std::abs(corner.Z - 50), 60 + 60) << "counted from the square's middle";
    EXPECT_TRUE(PolygonMath::Substract({square}, square).empty());
    const Footprint cells = Footprint::Create(3, 2);
    ASSERT_EQ(cells.Cells.size(), 6u);
    // Cells run along X first: in rows of three, index 4 is the second cell of the second row.
    EXPECT_EQ(cells.Cells[4], (Vector3{1, 0, 1}));
}

TEST_F(SpareTrack, ACurveRunsFromBorderToBorder) {
    const auto& grid = Object::Create("Grid").Add<TrackPathGenerator2>();
    TrackSegment first, second;
    first.FromDirection = second.FromDirection = SegmentDirections::Left;
    first.ToDirection = second.ToDirection = SegmentDirections::Right;
    second.GridPosition = {25, 0, 0};
    first.StartKnot = std::make_shared<Knot>();
    // Both segments share this knot, so the spline gets three knots and not four, and the second
    // shape changes what the first has set.
    first.EndKnot = second.StartKnot = std::make_shared<Knot>();
    second.EndKnot = std::make_shared<Knot>();
    Spline spline;
    AddShape(grid, spline, first);
    AddShape(grid, spline, second);
    ASSERT_EQ(spline.Knots.size(), 3u);
    // A cell is 24 metres wide. The second one lies a metre too far away, and the knot between them is on its border.
    EXPECT_EQ(spline.Knots[1]->Position, Vector3(13, 0, 0));
    // Each handle lies halfway between the border and the middle of its cell.
    EXPECT_EQ(spline.Knots[1]->InHandle, Vector3(6, 0, 0));
    // The second cell's border is at 25 - 12 = 13, and halfway from there to its middle at 25 is
    // 19. The incoming handle still belongs to the first cell, halfway between 12 and 0.
    EXPECT_EQ(spline.Knots[1]->OutHandle, Vector3(19, 0, 0));
}

}  // namespace
}  // namespace vexa
