/*
 * Tests the opened editor through its camera, its touches and its states. The fixture loads the
 * scene headless and runs frames, because input and saving take effect in the frames that follow.
 * Draw changes the track by the road rules without a finger; the tests then look at saving, at
 * plants and buildings near the road, at what a touch hits, and at the modes after undo or a new
 * track. Places in the world go through the camera to pixels before they are touched, so a hit
 * depends on where a thing is seen.
 */
#include <gtest/gtest.h>

#include "engine/base/Application.h"
#include "engine/graphics/Camera.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/input/Input.h"
#include "track/build/RoadWidth.h"
#include "track/build/TrackObjectGenerator.h"
#include "track/records/OwnTracks.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/show/BoardPlants.h"
#include "trackeditor/states/StateEditObject.h"
#include "trackeditor/states/StateMoveEnvironmentObject.h"
#include "trackeditor/states/StateObjectMode.h"
#include "trackeditor/states/StateTrackMode.h"
#include "trackeditor/states/TrackObjectButton.h"

namespace vexa {
namespace {

// The editor as it opens, with a mouse.
struct EditorScene : testing::Test {
    EditorScene() {
        Application::SetHeadless(true);
        World::Instance().LoadScene("TrackEditor");
        Frames(30);
    }
    ~EditorScene() override {
        // Input outlives the scene, and an event left in it could reach the next test.
        Input::Clear();
        World::Instance().Clear();
    }
    static void Frames(int count) {
        for (int i = 0; i < count; ++i) World::Instance().Frame(1 / 60.0f);
    }
    static void TurnWheel(float steps) {
        InputEvent event;
        event.What = InputEvent::Kind::Wheel;
        // For the wheel, Y carries the steps and not a place on the screen.
        event.Position = {0, steps};
        Input::Add(event);
        Frames(60);
    }
    // Leads the road on from its end. Each step is given in cells.
    static void Draw(std::initializer_list<Vector2> steps) {
        Vector3 at = Editor().Track()->TrackSegments().back().GridPosition;
        const float cell = Editor().Path().Step();
        Editor().ChangeTrack("Draw", [&](TrackData& data) {
            // The place moves on with each step, so steps add up: from z 120, {0, 1} and {1, 1}
            // reach (0, 180) and (60, 240) in cells of 60 metres. Together they form one step of
            // the history.
            for (const Vector2 step : steps) RoadRules::Extend(data, at += Vector3{step.X, 0, step.Y} * cell);
            return true;
        });
        Frames(2);
    }
    static StateEditTrack& Editor() { return *World::Instance().FindFirst<StateEditTrack>(); }
};

TEST_F(EditorScene, EachStepOfTheWheelZooms) {
    const float before = Editor().Camera->OrthographicSize;
    TurnWheel(1);
    const float nearer = Editor().Camera->OrthographicSize;
    // A smaller orthographic size shows less of the world, so it means nearer.
    EXPECT_LT(nearer, before - 5);
    TurnWheel(-1);
    EXPECT_NEAR(Editor().Camera->OrthographicSize, before, 0.2f);
}

TEST_F(EditorScene, ADrawnRoadIsSavedBeforeThePlayerLeaves) {
    Draw({{0, 1}, {0, 1}});
    Frames(60);
    std::size_t kept = 0;
    OwnTracks::Service().LoadTrack(
        Editor().Track()->Data.Id, [&](const auto& stored) { kept = stored.trackData.TrackSegmentDatas.size(); },
        [](const std::string& error) { FAIL() << error; });
    EXPECT_EQ(kept, Editor().Track()->Data.TrackSegmentDatas.size());
    while (Editor().CommandHistory->IsUndoAvailable()) Editor().OnUndoPressed();
    // With the drawing undone, the stored track has to disappear again, not just stay as it was.
    Frames(60);
    const auto all = OwnTracks::All();
    EXPECT_EQ(std::ranges::count(all, Editor().Track()->Data.Id, &TrackData::Id), 0)
        << "a track without a drawn road isn't kept";
    // One redo is enough, because Draw stores its steps as one change.
    Editor().OnRedoPressed();
    Frames(60);
    EXPECT_EQ(std::ranges::count(OwnTracks::All(), Editor().Track()->Data.Id, &TrackData::Id), 1);
}

TEST_F(EditorScene, PlantsGiveWayToTheRoadAndComeBackWhenItIsUndone) {
    // Lists the plants shown now by address. Two such lists can only be equal if plants are hidden
    // and shown again, rather than destroyed and made anew.
    const auto seen = [] {
        std::vector<const Object*> plants;
        for (const Object* child : World::Instance().FindFirst<BoardPlants>()->Owner().Children())
            if (child->IsActive() && child->Name != "Board") plants.push_back(child);
        return plants;
    };
    const auto before = seen();
    ASSERT_GT(before.size(), 100u);
    Draw({{1, 1}, {1, 1}, {1, 1}});
    const auto after = seen();
    EXPECT_LT(after.size(), before.size());
    const Spline& road = *Editor().Track()->CenterLine();
    for (const Object* plant : after) {
        const Vector3 at = plant->Position();
        EXPECT_GT(Distance(road.Nearest(at).Position, at), 12) << plant->Name << " stands too near the road";
    }
    Editor().OnUndoPressed();
    EXPECT_EQ(seen(), before);
}

// A finger that takes hold of the road's end may tremble across the border of the next cell. Only a new touch on that
// cell's mark lengthens the road.
TEST_F(EditorScene, TheTapThatTakesTheRoadsEndDoesntLengthenIt) {
    const auto segments = [] { return Editor().Track()->TrackSegments().size(); };
    const std::size_t before = segments();
    const Vector3 end = Editor().Track()->TrackSegments().back().GridPosition, ahead{0, 0, Editor().Path().Step()};
    const auto touch = [&](InputEvent::Kind kind, float cellsAhead) {
        const Vector3 seen = Editor().Camera->WorldToScreen(end + ahead * cellsAhead);
        Input::Add({.What = kind, .Position = {seen.X, seen.Y}});
        Frames(2);
    };
    // The border lies half a cell ahead. In cells of 60 metres the finger goes from 29.1 to 30.9,
    // so it comes down in one cell and lifts in the next.
    touch(InputEvent::Kind::Down, 0.485f);
    touch(InputEvent::Kind::Up, 0.515f);
    EXPECT_EQ(segments(), before);
    Frames(60);
    touch(InputEvent::Kind::Down, 1);
    touch(InputEvent::Kind::Up, 1);
    EXPECT_EQ(segments(), before + 1);
}

TEST_F(EditorScene, NoBuildingStandsOnTheRoad) {
    Draw({{0, 1}, {0, 1}, {1, 0}, {1, 0}});
    TrackObjectGenerator& generator = *Editor().TrackBuilder->TrackObjectGenerator();
    const ObjectOnTrack* largest = nullptr;
    // Picks the largest building, since it needs the most room beside the road. Entries of the
    // list may be null.
    for (const ObjectOnTrack* source : generator.ObjectOnTrackSources)
        if (source && source->ObjectCategory == ObjectCategory::Building && (!largest || source->Size > largest->Size))
            largest = source;
    ASSERT_TRUE(largest && largest->Size > 30);
    ObjectOnTrack& building = *generator.InstantiateObjectById(largest->TypeId());
    auto& state = *World::Instance().FindFirst<StateMoveEnvironmentObject>(InactiveToo);
    state.Initialize(Editor(), building, /*onMoveEnded=*/{});
    constexpr float halfRoad = 9;  // metres, with the kerb
    int places = 0;
    for (const GridNode& node : Editor().PlacementGrid().Nodes) {
        if (!state.IsPositionAllowed(node, building)) continue;
        const Vector3 road = Editor().Track()->CenterLine()->Nearest(node.Position).Position;
        // A building with a reach of 20 metres must stand more than 29 from the centre line.
        EXPECT_GT(Distance(road, node.Position), halfRoad + building.Reach());
        ++places;
    }
    // If no place were allowed, the loop would pass without checking anything.
    EXPECT_GT(places, 0);
}

TEST_F(EditorScene, AThingIsHitWhereItIsSeen) {
    Editor().ToObjectMode();
    ObjectOnTrackData building;
    for (ObjectOnTrack* source : Editor().TrackBuilder->TrackObjectGenerator()->ObjectOnTrackSources)
        if (source && source->ObjectCategory == ObjectCategory::Building) building = source->Data();
    // The data are copied from the generator's source, so the placed building needs an id of its
    // own.
    building.InstanceId = NewGuid();
    building.Position = {120, 0, 60};
    Editor().ChangeTrack("Add", [&](TrackData& track) {
        track.TrackObjects.push_back(building);
        return true;
    });
    Frames(2);
    const ObjectOnTrack& placed = *Editor().Track()->ObjectsOnTrack.back();
    Bounds body;
    for (const MeshRenderer* shown : placed.Owner().GetAllInChildren<MeshRenderer>()) {
        const Bounds part = shown->GetMesh()->GetBounds();
        for (const Vector3 corner : {part.Min, part.Max}) body.Add(shown->Owner().World().Point(corner));
    }
    // A little below the highest point, so that the pixel falls on the building and not on its
    // outline.
    const Vector3 top = {body.Center().X, body.Max.Y - 0.3f, body.Center().Z};
    const auto* mode = World::Instance().FindFirst<StateObjectMode>();
    const auto hit = [&](Vector3 place) {
        const Vector3 seen = Editor().Camera->WorldToScreen(place);
        return mode->HitCheckObject({seen.X, seen.Y});
    };
    EXPECT_GT(top.Y, 10);
    // Seen at a slant, the top and the foot of one building lie at different pixels, and both must
    // find it. The check for more than 10 metres keeps them well apart.
    EXPECT_EQ(hit(top), &placed);
    EXPECT_EQ(hit(placed.Owner().Position()), &placed);
    EXPECT_EQ(hit(top + Vector3{60, 0, 0}), nullptr);
}

// Seen from above at a slant, a bridge isn't where its shadow lies.
TEST_F(EditorScene, ABridgeIsHitWhereItIsSeen) {
    // The road goes round a square, crosses itself on a bridge, and ends one cell later.
    Draw({{0, 1}, {0, 1}, {1, 0}, {1, 0}, {0, -1}, {0, -1}, {-1, 0}, {-1, 0}, {-1, 0}});
    const auto& segments = Editor().Track()->TrackSegments();
    // Eight steps lead back to the cell where the drawing began and cross it; the ninth goes one
    // farther, so the bridge is the last segment but one.
    const TrackSegment& bridge = segments[segments.size() - 2];
    const TrackSegment& roadOnGround = segments[1];  // at the start line, away from the bridge
    const auto* mode = World::Instance().FindFirst<StateTrackMode>();
    const auto hit = [&](Vector3 place) {
        const Vector3 seen = Editor().Camera->WorldToScreen(place);
        const auto found = mode->HitCheckTrackSegments({seen.X, seen.Y});
        return found.empty() ? "" : found.front();
    };
    ASSERT_EQ(bridge.StartElevation(), 6);
    const Vector3 deck = Vector3(bridge.GridPosition) + Vector3::Up * 6;
    // The bridge runs along x, so its edges lie in z. Half the road's width still touches the
    // deck, while twice that is beside it.
    const Vector3 toEdge = {0, 0, UsualRoadWidth / 2}, besideBothRoads = deck + Vector3{30, 0, -40};
    EXPECT_EQ(hit(deck), bridge.Id);
    EXPECT_EQ(hit(deck + toEdge), bridge.Id);
    EXPECT_NE(hit(deck + toEdge * 2), bridge.Id);
    EXPECT_EQ(hit(roadOnGround.GridPosition), roadOnGround.Id);
    EXPECT_EQ(hit(besideBothRoads), "");
}

TEST_F(EditorScene, ThingsCanBePlacedAfterAChangeOfLandIsUndoneOrRedone) {
    Editor().ChangeTrack("Change place", [](TrackData& data) {
        data.EnvironmentData.TrackEnvironmentTypeId = "snowy-ridge";
        return true;
    });
    Editor().ToObjectMode();
    Frames(2);
    auto& mode = *Editor().StateObjectMode;
    // Undo comes first and brings back the former land, then redo the new one. The buttons are
    // read again each time, since the row may have been filled anew.
    for (const bool isUndo : {true, false}) {
        isUndo ? Editor().OnUndoPressed() : Editor().OnRedoPressed();
        Frames(2);
        ASSERT_FALSE(mode.ButtonRow->Children().empty());
        mode.OnDragObjectFromPanel(*mode.ButtonRow->Children().front()->Get<TrackObjectButton>());
        EXPECT_FALSE(Editor().AllowActions()) << "the thing from the panel should hang on the finger";
        Editor().StateManager->EndChildStates({&mode});  // ends what lies over the mode: the moving of the thing
    }
}

TEST_F(EditorScene, PressingRaceAndNewTrackAtOnceLeavesThePageWhole) {
    // The nine steps add up to 0 sideways and 3 back, which closes a new track on its first cell.
    Draw({{1, 1}, {1, 0}, {1, -1}, {0, -1}, {0, -1}, {0, -1}, {-1, -1}, {-1, 0}, {-1, 1}});
    ASSERT_TRUE(Editor().Track()->Closed());
    Editor().OnPlayTrackPressed();
    // No frame runs between the two presses, so the second comes before the editor has had a frame
    // to act on the first.
    Editor().OnClickButtonNewTrack();
    Frames(2);
    EXPECT_FALSE(Editor().Track()->Closed());
    const auto isSeen = [](const StateWithView& state) { return state.ViewRoot && state.ViewRoot->IsActive(); };
    EXPECT_TRUE(isSeen(Editor()));
    EXPECT_TRUE(isSeen(*Editor().StateTrackMode) || isSeen(*Editor().StateObjectMode));
}

}  // namespace
}  // namespace vexa
