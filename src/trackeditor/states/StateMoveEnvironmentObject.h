#pragma once

#include <functional>

#include "core/flow/StateWithView.h"
#include "track/build/ObjectOnTrack.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

class GridVisualizer;

// A thing that stands beside the road goes from place to place under the finger, until it is let go.
class StateMoveEnvironmentObject : public StateWithView {
public:
    // Called when the player lets go of the thing. IsPositionOk of the thing then tells whether it may stay there.
    using Moved = std::function<void(ObjectOnTrack&)>;

    Ref<vexa::GridVisualizer> GridVisualizer;

    void Initialize(StateEditTrack& stateEditTrack, ObjectOnTrack& objectToMove, Moved onMoveEnded);
    std::vector<GridNode*> GetNearNodes(Vector3 from, float radius) const;
    bool IsPositionAllowed(const GridNode& node, const ObjectOnTrack& object) const;

    void OnStateActivated() override;
    void UpdateState() override;
    void EndState() override;

    static void Describe(auto& type) {
        StateWithView::Describe(type);
        type.Field("GridVisualizer", &StateMoveEnvironmentObject::GridVisualizer);
    }

private:
    // Marks which places on the grid are free: those that are neither too near to the road nor taken by another thing.
    void MarkFreePlaces();
    bool HasRoom(Vector3 position, const ObjectOnTrack& object) const;  // a condition of IsPositionAllowed
    Quaternion FacingRoad(Vector3 position) const;

    Ref<StateEditTrack> _stateEditTrack;
    Ref<ObjectOnTrack> _objectToMove;
    Moved _onMoveEnded;
    const GridNode* _currentNode = nullptr;
    Vector3 _touchPositionDiff;  // from the finger to the thing, along the ground
    bool _isNodeFree = false;    // the thing may stay where it is now
};

}  // namespace vexa
