#pragma once

#include <functional>
#include <vector>

#include "core/flow/StateWithView.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// The road grows cell by cell from its end: by touching the arrows, or under a finger that draws it.
class StateAddTrackSegments : public StateWithView {
public:
    using TrackChanged = std::function<void(Track&)>;
    void Initialize(StateEditTrack& stateEditTrack, TrackChanged trackChanged);
    // Whether the road may lead on from its end to that cell.
    bool CheckMove(const GridNode& fromNode, const GridNode& toNode);
    // Leads the road on to the target: the cell that the player has touched or drawn to. When that is the cell before
    // the current one, the last segment is taken away instead.
    void TargetNodeChanged(GridNode& currentNode, GridNode& targetNode);
    void SetCurrentNode(GridNode& node);

    void OnStateActivated() override;
    void UpdateState() override;
    void EndState() override;

private:
    // Draws the road as far as the finger is, through all cells between.
    void DrawTo(Vector3 ground);
    // The cell next to the road's end that brings the road nearest to the finger; null when none does.
    GridNode* FindStepTo(Vector3 ground);
    bool IsWayBack(const GridNode& node) const;
    // Called when the road has grown or shrunk to that cell: shows the change. A closed road ends this state; otherwise
    // the cell becomes the current one.
    void FinishStep(GridNode& node, bool hasGrown);

    Ref<StateEditTrack> _stateEditTrack;
    TrackChanged _trackChanged;
    GridNode* _currentNode = nullptr;
    bool _isDrawing = false;
    bool _isOpeningTouch = false;  // the touch that opened this state still lasts
};

}  // namespace vexa
