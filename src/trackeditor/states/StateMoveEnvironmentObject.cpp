#include "trackeditor/states/StateMoveEnvironmentObject.h"

#include "core/sound/SoundManager.h"
#include "engine/input/Input.h"
#include "trackeditor/show/GridVisualizer.h"
#include "trackeditor/states/StateMoveTrackObject.h"

namespace vexa {

static RegisterComponent<StateMoveEnvironmentObject> registered("StateMoveEnvironmentObject");

// A node of the grid isn't free when it is too near to an object or to the road. Only nodes in a square round each
// object and each segment of the road are measured. These are the edges of the squares, in metres.
static constexpr float BoxEdge = 60;
static constexpr float RoadBoxEdge = 100;   // larger: a diagonal road also comes close to cells that hold no segment
static constexpr float RoadClearance = 20;  // metres from the road's centre

void StateMoveEnvironmentObject::Initialize(StateEditTrack& stateEditTrack, ObjectOnTrack& objectToMove,
                                            Moved onMoveEnded) {
    _stateEditTrack = &stateEditTrack;
    _objectToMove = &objectToMove;
    _onMoveEnded = std::move(onMoveEnded);
    _currentNode = nullptr;
    _isNodeFree = false;
    _objectToMove->IsPositionOk = false;  // until it is let go on a free node
    MarkFreePlaces();
}

void StateMoveEnvironmentObject::MarkFreePlaces() {
    // On this grid, a node is "walkable" when its place is free.
    GridGraph& grid = _stateEditTrack->PlacementGrid();
    for (GridNode& node : grid.Nodes) node.Walkable = true;
    Track& track = *_stateEditTrack->Track();
    for (const TrackSegment& segment : track.TrackSegments())
        for (GridNode* node : grid.NodesAround(segment.GridPosition, RoadBoxEdge)) {
            const Vector3 road = track.CenterLine()->Nearest(node->Position).Position;
            if (std::hypot(road.X - node->Position.X, road.Z - node->Position.Z) < RoadClearance)
                node->Walkable = false;
        }
    for (const ObjectOnTrack* object : track.ObjectsOnTrack)
        if (object && object->Data().ObjectSnapMode == ObjectSnapMode::SnapToGrid &&
            object->Data().InstanceId != _objectToMove->Data().InstanceId)
            for (GridNode* node : GetNearNodes(object->Owner().Position(), object->Size)) node->Walkable = false;
    GridVisualizer->Initialize(grid);
}

std::vector<GridNode*> StateMoveEnvironmentObject::GetNearNodes(Vector3 from, float radius) const {
    std::vector<GridNode*> nodes = _stateEditTrack->PlacementGrid().NodesAround(from, BoxEdge);
    std::erase_if(nodes, [&](const GridNode* node) {
        return std::hypot(node->Position.X - from.X, node->Position.Z - from.Z) >= radius;
    });
    return nodes;
}

bool StateMoveEnvironmentObject::IsPositionAllowed(const GridNode& node, const ObjectOnTrack& object) const {
    return std::ranges::all_of(GetNearNodes(node.Position, object.Size), &GridNode::Walkable) &&
           HasRoom(node.Position, object);
}

// The largest buildings are wider than the square in which GetNearNodes looks. So the distances to the road and to
// other things are measured, too. Reach is the radius that a thing really needs; its Size is more generous.
bool StateMoveEnvironmentObject::HasRoom(Vector3 position, const ObjectOnTrack& object) const {
    const auto distance = [&](Vector3 to) { return std::hypot(to.X - position.X, to.Z - position.Z); };
    const Track& track = *_stateEditTrack->Track();
    const Vector3 road = track.CenterLine()->Nearest(position).Position;
    if (distance(road) < ObjectOnTrack::LeastFromRoad(object.Reach())) return false;
    return std::ranges::none_of(track.ObjectsOnTrack, [&](const ObjectOnTrack* other) {
        const bool standsOnLand = other && other->Data().ObjectSnapMode == ObjectSnapMode::SnapToGrid;
        const bool isOther = standsOnLand && other->Data().InstanceId != object.Data().InstanceId;
        return isOther && distance(other->Owner().Position()) < object.Reach() + other->Reach();
    });
}

// The rotation of the object when it stands at `position`. It is lined up with the road there.
Quaternion StateMoveEnvironmentObject::FacingRoad(Vector3 position) const {
    const SplinePoint road = _stateEditTrack->Track()->CenterLine()->Nearest(position);
    const Vector3 along = road.Ahead - road.Position, away = position - road.Position;
    const bool isLeftOfRoad = along.X * away.Z - along.Z * away.X > 0;
    // Drivers read a sign on the back of its model, so it is turned the same way on both sides of the road. Any other
    // object, such as a lamp, turns the left side of its model to the road.
    const bool isSign = _objectToMove->Data().TypeId.starts_with("sign");
    const bool isTurnedRound = isLeftOfRoad && !isSign;
    return Quaternion::LookRotation(Vector3{along.X, 0, along.Z} * (isTurnedRound ? -1.0f : 1.0f));
}

void StateMoveEnvironmentObject::OnStateActivated() {
    StateWithView::OnStateActivated();
    _touchPositionDiff =
        _objectToMove->Owner().Position() - _stateEditTrack->ToGroundPosition(Input::PointerPosition());
}

void StateMoveEnvironmentObject::UpdateState() {
    const Vector3 ground = _stateEditTrack->ToGroundPosition(Input::PointerPosition()) + _touchPositionDiff;
    Object& object = _objectToMove->Owner();
    const GridNode& node = _stateEditTrack->PlacementGrid().Nearest(ground);
    if (&node != _currentNode) {
        _currentNode = &node;
        _isNodeFree = IsPositionAllowed(node, *_objectToMove);
        GridVisualizer->PreviewObject(GetNearNodes(node.Position, _objectToMove->Size));
        object.SetPlace(node.Position, FacingRoad(node.Position));
        ShowAllowed(*_objectToMove, _isNodeFree);
        SoundManager::PlayUISoundWithDuplicates("UI_main_tab", 0.35f);
    }
    if (!IsPointerReleased()) return;
    _objectToMove->IsPositionOk = _isNodeFree;
    if (_isNodeFree) {
        ObjectOnTrackData data = _objectToMove->Data();
        data.Position = object.Position();
        data.Rotation = object.Rotation();
        _objectToMove->SetData(data);
    }
    EndState();
}

void StateMoveEnvironmentObject::EndState() {
    GridVisualizer->Hide();
    StateWithView::EndState();
    SoundManager::PlayUISound(_objectToMove->IsPositionOk ? "UI_main_toggle" : "UI_main_btn_denied");
    const Moved onMoveEnded = std::move(_onMoveEnded);
    if (onMoveEnded) onMoveEnded(*_objectToMove);
}

}  // namespace vexa
