/*
 * Drives the whole track editor the way a player does. The constructor stores a track and lets the
 * editor scene open it; after that, Drag turns a list of screen places into touch events with
 * frames between them, and planting, moving and drawing the road are built on it. Removing things
 * and changing the land call the editor's button handlers directly. The random edits start from
 * object mode and return to it, and Fault then measures whether things stand clear of the road.
 */
#include "tests/trackeditor/Gardener.h"

#include "engine/base/Application.h"
#include "engine/input/Input.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "track/records/OwnTracks.h"
#include "trackeditor/show/ObjectSpace.h"
#include "trackeditor/states/StateEditObject.h"
#include "trackeditor/states/StateEnvironmentMode.h"
#include "trackeditor/states/StateMoveTrackObject.h"
#include "trackeditor/states/StateObjectMode.h"

namespace vexa {

static constexpr float FrameTime = 1 / 60.0f;

static Vector2 MiddleOf(const Object& object) {
    const auto corners = object.Get<Rect>()->ScreenCorners();
    return (corners[0] + corners[2]) / 2;
}

Gardener::Gardener(const TrackData& track) {
    Application::SetHeadless(true);
    TrackService::PlayerTrackData stored;
    stored.trackData = track;
    OwnTracks::Service().SaveTrack(stored, [] {}, [](const std::string& error) { throw std::runtime_error(error); });
    // Has to be set before the scene loads, since the editor opens the chosen track.
    OwnTracks::Chosen = track.Id;
    World::Instance().LoadScene("TrackEditor");
    Frames(3);
    // The editor belongs to the world. Once the world is cleared this pointer is dead, and the
    // Gardener can't be used any more.
    _editor = World::Instance().FindFirst<StateEditTrack>();
    _editor->ToObjectMode();
    Frames(2);
}

void Gardener::Frames(int count) {
    for (int i = 0; i < count; ++i) World::Instance().Frame(FrameTime);
}

// Needs at least one place. A single place gives a tap, without any move.
void Gardener::Drag(const std::vector<Vector2>& way) {
    constexpr int Steps = 5;  // from one place to the next
    InputEvent event{.What = InputEvent::Kind::Down, .Position = way.front()};
    Input::Add(event);
    event.What = InputEvent::Kind::Move;
    for (std::size_t place = 1; place < way.size(); ++place)
        for (int i = 1; i <= Steps; ++i) {
            // From x 0 to 100 the finger visits 20, 40, 60, 80 and 100, one frame each, so the
            // editor sees a movement and not a jump.
            event.Position = Lerp(way[place - 1], way[place], static_cast<float>(i) / Steps);
            Input::Add(event);
            Frames(1);
        }
    event.What = InputEvent::Kind::Up;
    Input::Add(event);
    Frames(2);
}

void Gardener::DrawRoad(const std::vector<Vector3>& way) {
    _editor->ToTrackMode();
    Frames(25);  // until the camera stands still
    // Places turn into pixels only now, because their pixels change as long as the camera moves.
    std::vector<Vector2> pixels;
    for (const Vector3 place : way) {
        const Vector3 at = _editor->Camera->WorldToScreen(place);
        pixels.push_back({at.X, at.Y});
    }
    Drag(pixels);
}

// A place between the buttons at the screen's edges.
static Vector2 SomewhereOnScreen(Random& random) {
    const Vector2 screen = Canvas::ScreenSize();
    return {random.Range(0.12f, 0.98f) * screen.X, random.Range(0.22f, 0.85f) * screen.Y};
}

std::string Gardener::Plant(Random& random) {
    auto& mode = *_editor->StateObjectMode;
    switch (random.Range(0, 4)) {
        case 0:
            mode.SetSignsCategory();
            break;
        case 1:
            mode.SetGatesCategory();
            break;
        case 2:
            mode.SetRampsCategory();
            break;
        default:
            mode.SetBuildingsCategory();
    }
    Frames(2);
    const std::vector<Object*>& buttons = mode.ButtonRow->Children();
    // Range leaves out its upper bound, so the index stays below this count. No button beyond the
    // eighth is picked.
    const int visible = std::min(static_cast<int>(buttons.size()), 8);
    const Object& button = *buttons[static_cast<std::size_t>(random.Range(0, visible))];
    const std::string name = button.Name;
    Drag({MiddleOf(button), SomewhereOnScreen(random)});
    return "plant " + name;
}

void Gardener::Choose(Random& random) {
    _editor->EndStatesUntilMainModes();
    _editor->StateObjectMode->SelectObject(*random.Pick(Track().ObjectsOnTrack));
    Frames(1);
}

std::string Gardener::MoveSomething(Random& random) {
    Choose(random);
    const auto& chosen = *World::Instance().FindFirst<StateEditObject>();
    if (chosen.MoveButton->IsActive()) Drag({MiddleOf(*chosen.MoveButton), SomewhereOnScreen(random)});
    // Says "move" even if the button was hidden and nothing happened. The caller learns from the
    // record whether there was a change.
    return "move";
}

std::string Gardener::RemoveSomething(Random& random) {
    Choose(random);
    World::Instance().FindFirst<StateEditObject>()->OnDeleteObjectButtonClicked();
    Frames(1);
    return "remove";
}

// Moves the whole track to another land.
std::string Gardener::ChangePlace(Random& random) {
    _editor->ToEnvironmentMode();
    Frames(1);
    random.Pick(_editor->StateEnvironmentMode->Row->Children())->Get<Button>()->Click();
    Frames(2);
    _editor->ToObjectMode();
    Frames(1);
    return "change place";
}

std::string Gardener::EditAtRandom(Random& random) {
    // Of 20 equal chances 10 plant, 5 move, 4 remove and 1 changes the land.
    const int what = random.Range(0, 20);
    if (what < 10) return Plant(random);
    if (what < 15) return MoveSomething(random);
    return what < 19 ? RemoveSomething(random) : ChangePlace(random);
}

std::string Gardener::Fault() {
    // The editor places things at least 20 metres from the road's centre. Slightly less is only rounding.
    constexpr float Clearance = 19.9f;
    const Spline& road = *Track().CenterLine();
    for (const ObjectOnTrack* object : Track().ObjectsOnTrack) {
        const Vector3 at = object->Owner().Position();
        const std::string name = object->TypeId() + " at " + std::to_string(at.X) + ", " + std::to_string(at.Z);
        if (object->Data().ObjectSnapMode == ObjectSnapMode::SnapToGrid) {
            // Height is left out of the distance: beside a road at x 0, a thing at x 15 is too
            // near whether the road is raised there or not.
            const Vector3 nearest = road.Nearest(at).Position;
            if (std::hypot(nearest.X - at.X, nearest.Z - at.Z) < Clearance) return name + " stands on the road";
        } else if (object->TypeId() != ObjectOnTrackData::Goal) {  // players can't move the goal
            // These things hold their place as metres along the road, while the check wants a
            // share of its length: 300 on a road of 1200 gives 0.25. A missing property gives -1
            // and so a share below 0.
            const float distance = GetProperty(object->Data(), "positionDistance", -1.0f);
            if (!IsPositionOkAtAlpha(CreateAreas(Track(), *object), distance / road.Length()))
                return name + " has no room";
        }
    }
    return "";
}

}  // namespace vexa
