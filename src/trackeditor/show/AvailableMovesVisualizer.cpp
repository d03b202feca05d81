#include "trackeditor/show/AvailableMovesVisualizer.h"

#include "engine/ui/motion/Tween.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/rules/SegmentConstraints.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<AvailableMovesVisualizer> registered("AvailableMovesVisualizer");

static constexpr float TouchReach = 25;  // metres from an arrow's middle

void AvailableMovesVisualizer::VisualizeAvailableMoves(Track& track, GridNode& fromNode) {
    const std::vector<GridNode*> allowed = Owner().Get<SegmentConstraints>()->GetAllowedNodes(track, fromNode);
    ClearIndicators();
    for (GridNode* node : allowed) AddIndicator(fromNode, *node);
    const auto& segments = track.TrackSegments();
    if (segments.size() > RoadRules::FewestSegments)
        AddIndicator(fromNode, track.TrackGrid->Nearest(segments[segments.size() - 2].GridPosition), true);
}

void AvailableMovesVisualizer::AddIndicator(const GridNode& fromNode, GridNode& toNode, bool isWayBack) {
    Object& arrow = EditorShapes::Show(isWayBack ? EditorShapes::Cross() : EditorShapes::Arrow(), "Arrow", Owner());
    // Above the road, also where it is a bridge.
    constexpr float Height = 9;
    arrow.SetPlace(toNode.Position + Vector3::Up * Height,
                   Quaternion::LookRotation(toNode.Position - fromNode.Position));
    if (isWayBack) EditorShapes::KeepUpright(arrow);
    auto& indicator = arrow.Add<AddNodeIndicator>();
    indicator.Initialize(toNode);
    const float delay = 0.025f * static_cast<float>(_createdIndicators.size());
    Scale(arrow, 1, 0.28f).From(Vector3{}).SetEase(Ease::OutBack).SetDelay(delay).SetTarget(&arrow);
    _createdIndicators.push_back(&indicator);
}

void AvailableMovesVisualizer::ClearIndicators() {
    for (AddNodeIndicator* indicator : _createdIndicators)
        if (indicator) indicator->Owner().Destroy();
    _createdIndicators.clear();
}

GridNode* AvailableMovesVisualizer::TouchedNode(Vector3 ground) const {
    for (const AddNodeIndicator* indicator : _createdIndicators)
        if (indicator && Distance(indicator->Node->Position, ground) < TouchReach) return indicator->Node;
    return nullptr;
}

}  // namespace vexa
