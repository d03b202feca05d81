#pragma once

#include <functional>

#include "core/flow/StateWithView.h"
#include "track/build/ObjectOnTrack.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

class TrackSplineVisualizer;

// A thing that belongs to the road slides along it under the finger, until the finger lets go.
class StateMoveTrackObject : public StateWithView {
public:
    using Moved = std::function<void(ObjectOnTrack&)>;  // called once, when the move ends

    Ref<vexa::TrackSplineVisualizer> TrackSplineVisualizer;

    void Initialize(StateEditTrack& stateEditTrack, ObjectOnTrack& objectToMove, Moved onObjectMoved);
    // The finger touches the ground at `touchPosition`. Moves the thing to the nearest place on the road.
    void MoveObject(Vector3 touchPosition);

    void UpdateState() override;
    void EndState() override;

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("TrackSplineVisualizer", &StateMoveTrackObject::TrackSplineVisualizer);
    }

private:
    bool IsPositionOk(float roadFraction, Vector3 position) const;

    Ref<StateEditTrack> _stateEditTrack;
    Ref<ObjectOnTrack> _movedObject;
    Moved _onObjectMoved;
};

// Whether the finger or button that moves something is up.
bool IsPointerReleased();
// Colours a thing red where it can't stay.
void ShowAllowed(const ObjectOnTrack& object, bool isAllowed);
// True when the object `moved` would be in the way of `other`, if it stood at `position`.
bool AreTooClose(const ObjectOnTrack& moved, Vector3 position, const ObjectOnTrack& other);

}  // namespace vexa
