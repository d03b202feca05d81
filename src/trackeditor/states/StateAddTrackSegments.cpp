#include "trackeditor/states/StateAddTrackSegments.h"

#include "core/sound/SoundManager.h"
#include "engine/input/Gestures.h"
#include "engine/ui/motion/Tween.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/rules/SegmentConstraints.h"
#include "trackeditor/rules/SegmentEdits.h"
#include "trackeditor/show/AddSegmentsControl.h"
#include "trackeditor/show/AvailableMovesVisualizer.h"
#include "trackeditor/show/EditorShapes.h"
#include "trackeditor/states/StateTrackMode.h"

namespace vexa {

static RegisterComponent<StateAddTrackSegments> registered("StateAddTrackSegments");

static constexpr float DrawReach = 34;     // metres from the road's end at which a finger takes hold of it
static constexpr float ViewRoundEnd = 60;  // metres round the road's end that are in view after drawing: one cell

void StateAddTrackSegments::Initialize(StateEditTrack& stateEditTrack, TrackChanged trackChanged) {
    _stateEditTrack = &stateEditTrack;
    _trackChanged = std::move(trackChanged);
}

void StateAddTrackSegments::OnStateActivated() {
    StateWithView::OnStateActivated();
    _isOpeningTouch = true;
    _isDrawing = false;
    SetCurrentNode(_stateEditTrack->Path().Nearest(_stateEditTrack->Track()->TrackSegments().back().GridPosition));
}

void StateAddTrackSegments::EndState() {
    Owner().Get<AvailableMovesVisualizer>()->ClearIndicators();
    StateWithView::EndState();
}

bool StateAddTrackSegments::CheckMove(const GridNode& fromNode, const GridNode& toNode) {
    return Owner().Get<SegmentConstraints>()->IsAddNodeValid(*_stateEditTrack->Track(), &fromNode, &toNode);
}

void StateAddTrackSegments::SetCurrentNode(GridNode& node) {
    _currentNode = &node;
    Owner().Get<AvailableMovesVisualizer>()->VisualizeAvailableMoves(*_stateEditTrack->Track(), node);
}

bool StateAddTrackSegments::IsWayBack(const GridNode& node) const {
    const auto& segments = _stateEditTrack->Track()->TrackSegments();
    return segments.size() > RoadRules::FewestSegments &&
           RoadRules::IsSameCell(segments[segments.size() - 2].GridPosition, node.Position);
}

void StateAddTrackSegments::TargetNodeChanged(GridNode& currentNode, GridNode& targetNode) {
    Track& track = *_stateEditTrack->Track();
    constexpr bool hasChanged = true;  // tells ChangeTrack to keep a step that can be taken back
    if (CheckMove(currentNode, targetNode)) {
        _stateEditTrack->ChangeTrack("Add segment", [&](TrackData& data) {
            KeepObjectsInPlace(track, [&] { RoadRules::Extend(data, targetNode.Position); });
            return hasChanged;
        });
        FinishStep(targetNode, /*hasGrown=*/true);
    } else if (IsWayBack(targetNode)) {
        _stateEditTrack->ChangeTrack("Remove segment", [&](TrackData& data) {
            KeepObjectsInPlace(track, [&] { RoadRules::Shorten(data); });
            return hasChanged;
        });
        FinishStep(targetNode, /*hasGrown=*/false);
    }
}

void StateAddTrackSegments::FinishStep(GridNode& node, bool hasGrown) {
    Track& track = *_stateEditTrack->Track();
    if (_trackChanged) _trackChanged(track);
    const Spline& road = *track.CenterLine();
    const std::size_t count = track.TrackSegments().size();
    const auto glow = [&](std::size_t segment, float delay) {
        const float start = road.StartOf(segment);
        EditorShapes::Glow(road, start, road.StartOf(segment + 1) - start, track.Owner(), delay);
    };
    if (track.Closed()) {
        // The closed road lights up once round, as the cars will go.
        for (std::size_t i = 0; i < count; ++i) glow(i, 0.8f * static_cast<float>(i) / static_cast<float>(count));
        SoundManager::PlayUISound("UI_main_jngl_reward");
        _stateEditTrack->KeepRoadInView();
        return EndState();
    }
    if (hasGrown) glow(count - 1, 0);
    SoundManager::PlayUISoundWithDuplicates(hasGrown ? "UI_main_toggle" : "UI_main_card_flip");
    SetCurrentNode(node);
    if (!_isDrawing) _stateEditTrack->KeepInView(node.Position);  // the land mustn't slide away under a finger
}

GridNode* StateAddTrackSegments::FindStepTo(Vector3 ground) {
    constexpr float LeastGain = 16;      // metres by which a step must bring the road nearer to the finger
    constexpr float DiagonalReach = 32;  // metres; a diagonal step leads only to a cell this near to the finger
    GridNode* best = nullptr;
    float toBeat = Distance(_currentNode->Position, ground) - LeastGain;
    for (GridNode* node : _stateEditTrack->Path().ConnectedTo(*_currentNode)) {
        const float toFinger = Distance(node->Position, ground);
        const bool isDiagonal = node->Column != _currentNode->Column && node->Row != _currentNode->Row;
        if (toFinger >= toBeat || (isDiagonal && toFinger > DiagonalReach)) continue;
        if (!IsWayBack(*node) && !CheckMove(*_currentNode, *node)) continue;
        toBeat = toFinger;
        best = node;
    }
    return best;
}

void StateAddTrackSegments::DrawTo(Vector3 ground) {
    constexpr int MostSteps = 12;  // in one frame
    // A step that closes the road ends this state.
    for (int step = 0; step < MostSteps && State == StateActive; ++step) {
        GridNode* next = FindStepTo(ground);
        if (!next) return;
        TargetNodeChanged(*_currentNode, *next);
    }
}

void StateAddTrackSegments::UpdateState() {
    const Gesture& gesture = Gestures::Current();
    const Vector3 ground = _stateEditTrack->ToGroundPosition(gesture.Position);
    switch (gesture.Kind) {
        case GestureKind::TouchDown:
            _isOpeningTouch = false;
            break;
        case GestureKind::DragStart:
            _isDrawing = Distance(_currentNode->Position, ground) < DrawReach;
            if (!_isDrawing) break;
            Tween::KillAll(_stateEditTrack->Camera->Owner().Parent());  // the land mustn't slide away under the finger
            return;
        case GestureKind::Drag:
            if (_isDrawing) return DrawTo(ground);
            break;
        case GestureKind::DragEnd:
        case GestureKind::Cancel:
            if (!_isDrawing) break;
            _isDrawing = false;
            return _stateEditTrack->KeepRoadInView(ViewRoundEnd);
        case GestureKind::Tap:
        case GestureKind::DoubleTap:
            // The tap that opened this state arrives here, too. It must neither build road nor close the state.
            if (_isOpeningTouch) return _stateEditTrack->KeepInView(_currentNode->Position);
            if (GridNode* node =
                    Owner().Get<AvailableMovesVisualizer>()->TouchedNode(*_stateEditTrack->Camera, gesture.Position))
                return TargetNodeChanged(*_currentNode, *node);
            if (Distance(_currentNode->Position, ground) > DrawReach) return EndState();
            return;
        default:
            break;
    }
    _stateEditTrack->UpdateState();  // any other gesture may move the camera
}

}  // namespace vexa
