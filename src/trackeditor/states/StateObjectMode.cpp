/*
 * Fills a panel with buttons for the things of one category, and turns drags, taps and long taps
 * into inserted, selected and moved things. A drag from the panel makes a new thing and then takes
 * the same path as a long tap: MoveObject opens an undo step and hands the thing to one of two
 * move states, whose callback leads to MoveEnded. That writes the record, runs the command and
 * selects the thing that the rebuilt track holds. The child states are found once in OnCreated and
 * reused, so each is initialized again before it becomes active.
 */
#include "trackeditor/states/StateObjectMode.h"

#include <limits>

#include "engine/graphics/MeshRenderer.h"
#include "engine/input/Gestures.h"
#include "engine/input/Input.h"
#include "engine/physics/Body.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/motion/Tween.h"
#include "track/build/ITrackInitialize.h"
#include "track/build/TrackObjectGenerator.h"
#include "track/scenery/SceneryModel.h"
#include "track/scenery/SceneryPiece.h"
#include "trackeditor/states/StateEditObject.h"
#include "trackeditor/states/StateMoveEnvironmentObject.h"
#include "trackeditor/states/StateMoveTrackObject.h"
#include "trackeditor/states/TrackObjectButton.h"

namespace vexa {

static RegisterComponent<StateObjectMode> registered("StateObjectMode");
static RegisterCall<&StateObjectMode::SetSignsCategory> signs("StateObjectMode.SetSignsCategory");
static RegisterCall<&StateObjectMode::SetGatesCategory> gates("StateObjectMode.SetGatesCategory");
static RegisterCall<&StateObjectMode::SetRampsCategory> ramps("StateObjectMode.SetRampsCategory");
static RegisterCall<&StateObjectMode::SetBuildingsCategory> buildings("StateObjectMode.SetBuildingsCategory");

void StateObjectMode::OnCreated() {
    StateWithView::OnCreated();
    _stateMoveTrackObject = Owner().GetInChildren<StateMoveTrackObject>(InactiveToo);
    _stateMoveEnvironmentObject = Owner().GetInChildren<StateMoveEnvironmentObject>(InactiveToo);
    _stateEditObject = Owner().GetInChildren<StateEditObject>(InactiveToo);
}

void StateObjectMode::OnStateActivated() {
    StateWithView::OnStateActivated();
    // The category chosen last is remembered, so the panel comes back with the same kind of
    // things.
    SetObjectCategory(_objectCategory);
}

void StateObjectMode::ChooseCategory(ObjectCategory category) {
    if (!_stateEditTrack->AllowActions()) return;
    StateManager->EndChildStates({this});  // ends the states in which a thing is edited or moved
    SetObjectCategory(category);
}

void StateObjectMode::SetObjectCategory(ObjectCategory category) {
    _objectCategory = category;
    // Mark i belongs to category i + 1: category 2 lights mark 1, and Undefined lights none.
    for (std::size_t i = 0; i < CategoryMarks.size(); ++i)
        CategoryMarks[i]->SetActive(i + 1 == static_cast<std::size_t>(category));  // 0 is Undefined
    for (Object* button : _trackObjectButtons)
        if (button) button->Destroy();
    _trackObjectButtons.clear();
    for (ObjectOnTrack* source : _stateEditTrack->TrackBuilder->TrackObjectGenerator()->ObjectOnTrackSources) {
        // Each track has its goal from the start: no button adds another one.
        if (!source || source->ObjectCategory != category || source->TypeId() == ObjectOnTrackData::Goal) continue;
        const auto* piece = source->Owner().GetInChildren<SceneryPiece>(InactiveToo);
        // A source without a SceneryPiece skips this test and gets its button on any track.
        if (piece && !SceneryModel::FitsInto(piece->Model, *_stateEditTrack->TrackBuilder)) continue;
        Object& button = Make(TrackObjectButtonTemplate, ButtonRow);
        button.Get<TrackObjectButton>()->Initialize(*source, *_stateEditTrack->TrackBuilder);
        _trackObjectButtons.push_back(&button);
    }
}

void StateObjectMode::EndEditing() {
    // Does nothing unless a thing is being edited, so callers needn't ask first.
    if (StateManager->GetActiveState() == _stateEditObject) _stateEditObject->EndState();
}

void StateObjectMode::OnDragObjectFromPanel(TrackObjectButton& button) {
    if (!_stateEditTrack->AllowActions()) return;
    EndEditing();
    // This must follow EndEditing: while a thing is being edited, the edit state is the active
    // one, and the drag would be refused.
    const bool isCameraMoving = StateManager->GetActiveState() != this;  // another finger moves it
    if (isCameraMoving) return;
    Track& track = *_stateEditTrack->Track();
    ObjectOnTrack* object =
        track.TrackBuilder->TrackObjectGenerator()->InstantiateObjectById(button.TrackObject()->TypeId());
    if (!object) return;
    // The finger alone moves the thing: physics would push it about.
    for (Body* body : object->Owner().GetAllInChildren<Body>(InactiveToo)) body->Owner().Remove(*body);
    object->Owner().SetParent(&track.Owner());
    // The offset turns with the camera's parent, so the thing appears on the same side of the
    // finger whichever way the view is turned.
    const Quaternion view = _stateEditTrack->Camera->Owner().Parent()->Rotation();
    object->Owner().SetPosition(_stateEditTrack->ToGroundPosition(Input::PointerPosition()) +
                                view * OffsetInsertedObject);
    // The listeners run after the thing has its parent and position, so they can rely on both.
    for (Component* component : object->Owner().GetAllInChildren<Component>())
        if (auto* listener = dynamic_cast<ITrackInitialize*>(component)) listener->Initialize(track);
    MoveObject(*object, NewThing);
}

void StateObjectMode::MoveObject(ObjectOnTrack& objectToMove, bool insertingObject) {
    if (!StateEditObject::IsMoveAllowed(objectToMove)) return;
    EndEditing();
    Track& track = *_stateEditTrack->Track();
    auto command = std::make_shared<CommandSetTrackData>(track, insertingObject ? "Insert Object" : "Move Object");
    // The state to which undo returns is taken before the move begins. MoveEnded supplies the
    // other half with SetNewData.
    command->SetOldData(track.Data);
    // The callback shares ownership of the command, which keeps it alive over the many frames of a
    // move.
    const auto ended = [this, insertingObject, command](ObjectOnTrack& object) {
        MoveEnded(object, insertingObject, command);
    };
    // Things placed by distance along the road slide on it; those of any other snap mode go to the
    // grid. Initialize comes before SetActiveState because the grid state already reads the thing
    // and the track when it is activated.
    if (objectToMove.Data().ObjectSnapMode == ObjectSnapMode::SnapBySplineDistance) {
        _stateMoveTrackObject->Initialize(*_stateEditTrack, objectToMove, ended);
        StateManager->SetActiveState(_stateMoveTrackObject);
    } else {
        _stateMoveEnvironmentObject->Initialize(*_stateEditTrack, objectToMove, ended);
        StateManager->SetActiveState(_stateMoveEnvironmentObject);
    }
}

// A move that ends on a bad spot leaves the record as it was.
void StateObjectMode::MoveEnded(ObjectOnTrack& object, bool wasInserting,
                                std::shared_ptr<CommandSetTrackData> command) {
    Track& track = *_stateEditTrack->Track();
    // The record and the verdict are copied because the object may be gone further down, while
    // both are still needed after the track is rebuilt.
    const ObjectOnTrackData data = object.Data();
    const bool isOk = object.IsPositionOk;
    if (isOk) {
        auto& objects = track.Data.TrackObjects;
        // InstanceId decides between replacing and adding. With records 4, 7 and 9, a moved 7
        // overwrites the second one, while a new 12 becomes the fourth.
        const auto stored = std::ranges::find(objects, data.InstanceId, &ObjectOnTrackData::InstanceId);
        if (stored == objects.end())
            objects.push_back(data);
        else
            *stored = data;
    }
    if (wasInserting) object.Owner().Destroy();  // the track makes its own from the record
    command->SetNewData(track.Data);
    // The command runs after a bad move, too: the rebuilt track puts the thing back where its
    // record says.
    _stateEditTrack->ExecuteCommand(std::move(command), isOk);  // builds the track anew; only a good move can be undone
    // The rebuilt track has new objects, so the thing is looked up by its id. A new thing that was
    // let go on a bad spot has no record; nothing is found and nothing gets selected.
    for (ObjectOnTrack* placed : track.ObjectsOnTrack)
        if (placed && placed->Data().InstanceId == data.InstanceId) {
            // The thing starts wide and flat, at 1.3 across and 0.5 high, and springs to its full
            // size.
            if (isOk) Scale(placed->Owner(), 1, 0.35f).From(Vector3{1.3f, 0.5f, 1.3f}).SetEase(Ease::OutBack);
            return SelectObject(*placed);
        }
}

void StateObjectMode::SelectObject(ObjectOnTrack& object) {
    _stateEditObject->Initialize(*_stateEditTrack, object);
    StateManager->SetActiveState(_stateEditObject);
}

static constexpr float PassesBy = 1e9f;  // the ray doesn't meet the thing

// The distance along the ray to what is seen of the thing, or PassesBy.
static float MeetsAt(const Ray& ray, const Object& thing) {
    float nearest = PassesBy;
    for (const MeshRenderer* shown : thing.GetAllInChildren<MeshRenderer>()) {
        if (!shown->GetMesh()) continue;
        const Mesh& mesh = *shown->GetMesh();
        // Taking the ray into the mesh's space needs one inverse for each renderer instead of
        // moving every vertex into the world.
        const Matrix4 toMesh = shown->Owner().World().Inverse();
        const Vector3 from = toMesh.Point(ray.Origin), way = toMesh.Direction(ray.Direction);
        // The bound leaves out an incomplete last triangle: with 7 indices, i takes 0 and 3, but
        // not 6.
        for (std::size_t i = 0; i + 2 < mesh.Indices.size(); i += 3) {
            const auto corner = [&](std::size_t k) { return mesh.Vertices[mesh.Indices[i + k]].Position; };
            const Vector3 a = corner(1) - corner(0), b = corner(2) - corner(0), offset = from - corner(0);
            const Vector3 across = Cross(way, b);
            // Near zero when the ray is parallel to the triangle, which would spoil the divisions
            // below. The sign isn't tested, so a triangle is hit from either side.
            const float area = Dot(a, across);
            const bool runsAlongTriangle = std::abs(area) < 1e-9f;
            if (runsAlongTriangle) continue;
            // The ray meets the triangle's plane at corner(0) + a * u + b * v.
            const float u = Dot(offset, across) / area, v = Dot(way, Cross(offset, a)) / area;
            const float along = Dot(b, Cross(offset, a)) / area;
            // u and v alone would admit the whole parallelogram: 0.6 and 0.5 each pass, but their
            // sum of 1.1 lies beyond the third edge. The test of `along` drops what is behind the
            // ray's origin.
            if (u >= 0 && v >= 0 && u + v <= 1 && along > 0) nearest = std::min(nearest, along);
        }
    }
    return nearest;
}

// The nearest thing that reaches as far as the point `ground`; null for none.
static ObjectOnTrack* StandingAt(const Track& track, Vector3 ground) {
    constexpr float LeastRadius = 10;  // metres; makes it easier to tap a small thing
    ObjectOnTrack* nearest = nullptr;
    float best = std::numeric_limits<float>::max();
    for (ObjectOnTrack* object : track.ObjectsOnTrack) {
        if (!object) continue;
        const Vector3 at = object->Owner().Position();
        const float apart = std::hypot(at.X - ground.X, at.Z - ground.Z);
        // A thing of Size 4 is still found 9 metres away, one of Size 25 up to 25. At equal
        // distances the earlier one in the list wins.
        if (apart >= best || apart > std::max(object->Size, LeastRadius)) continue;
        best = apart;
        nearest = object;
    }
    return nearest;
}

ObjectOnTrack* StateObjectMode::HitCheckObject(Vector2 screenPosition) const {
    const Ray ray = _stateEditTrack->Camera->ScreenToRay(screenPosition);
    ObjectOnTrack* nearest = nullptr;
    float best = PassesBy;
    for (ObjectOnTrack* object : _stateEditTrack->Track()->ObjectsOnTrack) {
        const float at = object ? MeetsAt(ray, object->Owner()) : PassesBy;
        // Also drops every miss, since `best` starts at PassesBy. Only a real hit can become the
        // nearest.
        if (at >= best) continue;
        best = at;
        nearest = object;
    }
    if (nearest) return nearest;
    // A tap between the thin posts of a thing means that thing, too.
    return StandingAt(*_stateEditTrack->Track(), _stateEditTrack->ToGroundPosition(screenPosition));
}

// While a thing is chosen, StateEditObject calls this, too.
void StateObjectMode::UpdateState() {
    const Gesture& gesture = Gestures::Current();
    if (gesture.Kind == GestureKind::Tap || gesture.Kind == GestureKind::DoubleTap) {
        // SelectObject reuses the same edit state, so the old edit ends first. A tap that finds
        // nothing thus just closes the editing.
        EndEditing();
        if (ObjectOnTrack* object = HitCheckObject(gesture.Position)) return SelectObject(*object);
    }
    if (gesture.Kind == GestureKind::LongTap)
        if (ObjectOnTrack* object = HitCheckObject(gesture.Position)) return MoveObject(*object, AlreadyOnTrack);
    // Reached only when no tap or long tap has found a thing, so the frame that selects or picks
    // one up doesn't update the edit state of the track from here.
    _stateEditTrack->UpdateState();
}

}  // namespace vexa
