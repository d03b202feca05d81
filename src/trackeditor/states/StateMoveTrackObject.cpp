/*
 * Slides a thing along the road's centre line. In each frame UpdateState maps the pointer to the
 * nearest point of the road, and MoveObject tests that point, tints the thing and places it there.
 * Initialize must come first, since it sets the track, the thing and the callback that the other
 * methods read. The last verdict stays in the thing's IsPositionOk, where EndState and the
 * callback's receiver find it.
 */
#include "trackeditor/states/StateMoveTrackObject.h"

#include "core/sound/SoundManager.h"
#include "engine/base/Palette.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/input/Input.h"
#include "trackeditor/states/TrackSplineVisualizer.h"

namespace vexa {

static RegisterComponent<StateMoveTrackObject> registered("StateMoveTrackObject");

bool IsPointerReleased() {
    const auto& touches = Input::Touches();
    // Only the first touch counts, so a second finger doesn't prolong the move.
    return touches.empty() || touches.front().Phase == TouchPhase::Ended ||
           touches.front().Phase == TouchPhase::Cancelled;
}

void ShowAllowed(const ObjectOnTrack& object, bool isAllowed) {
    for (MeshRenderer* shown : object.Owner().GetAllInChildren<MeshRenderer>())
        shown->Tint = isAllowed ? Color() : Palette::Get("red");
}

bool AreTooClose(const ObjectOnTrack& moved, Vector3 position, const ObjectOnTrack& other) {
    // A thing that already stands on the track is in the list, too, and would block itself.
    if (moved.Data().InstanceId == other.Data().InstanceId) return false;
    const Vector3 apart = other.Owner().Position() - position;
    // Height is left out. With reaches of 3 and 4, a distance of 6.9 is too close, but 7 is not.
    return std::hypot(apart.X, apart.Z) < moved.Reach() + other.Reach();
}

void StateMoveTrackObject::Initialize(StateEditTrack& stateEditTrack, ObjectOnTrack& objectToMove,
                                      Moved onObjectMoved) {
    _stateEditTrack = &stateEditTrack;
    _movedObject = &objectToMove;
    _onObjectMoved = std::move(onObjectMoved);
    TrackSplineVisualizer->Initialize(stateEditTrack, objectToMove);
}

bool StateMoveTrackObject::IsPositionOk(float roadFraction, Vector3 position) const {
    return TrackSplineVisualizer->IsPositionOkAtAlpha(roadFraction) &&
           std::ranges::none_of(_stateEditTrack->Track()->ObjectsOnTrack, [&](ObjectOnTrack* other) {
               return other && AreTooClose(*_movedObject, position, *other);
           });
}

void StateMoveTrackObject::MoveObject(Vector3 touchPosition) {
    const Track& track = *_stateEditTrack->Track();
    const Spline& road = *track.CenterLine();
    const SplinePoint found = road.Nearest(touchPosition);
    _movedObject->IsPositionOk = IsPositionOk(found.Fraction, found.Position);
    ShowAllowed(*_movedObject, _movedObject->IsPositionOk);
    if (!_movedObject->IsPositionOk) {
        // The record keeps the last good place.
        _movedObject->Owner().SetPlace(found.Position, Quaternion::LookRotation(found.Ahead - found.Position));
        return;
    }
    ObjectOnTrackData data = _movedObject->Data();
    data.Position = found.Position;
    data.Rotation = Quaternion::LookRotation(found.Ahead - found.Position);
    SetProperty(data, "positionAlpha", found.Fraction);
    // With a fraction of 0.25 and a length of 800 this stores 200.
    SetProperty(data, "positionDistance", found.Fraction * road.Length());
    _movedObject->SetData(data);
    _movedObject->AlignToTrack(track);
}

void StateMoveTrackObject::UpdateState() {
    // Moving comes before the check, so the pointer's place in the frame of release still counts.
    MoveObject(_stateEditTrack->ToGroundPosition(Input::PointerPosition()));
    if (IsPointerReleased()) EndState();
}

void StateMoveTrackObject::EndState() {
    TrackSplineVisualizer->DestroyCreatedLoftObjects();  // the marks at places where the object may not stand
    StateWithView::EndState();
    SoundManager::PlayUISound(_movedObject->IsPositionOk ? "UI_main_toggle" : "UI_main_btn_denied");
    // The local keeps the callback alive while it runs, even if a new Initialize overwrites the
    // field. The callback may destroy the thing, so nothing may use _movedObject after the call.
    const Moved moved = std::move(_onObjectMoved);
    if (moved) moved(*_movedObject);
}

}  // namespace vexa
