#include "trackeditor/show/AvailableMovesVisualizer.h"

#include "engine/ui/motion/Tween.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/rules/SegmentConstraints.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<AvailableMovesVisualizer> registered("AvailableMovesVisualizer");

void AvailableMovesVisualizer::VisualizeAvailableMoves(Track& track, GridNode& fromNode) {
    const std::vector<GridNode*> allowed = Owner().Get<SegmentConstraints>()->GetAllowedNodes(track, fromNode);
    ClearIndicators();
    const auto& segments = track.TrackSegments();
    for (GridNode* node : allowed) {
        const bool closes = RoadRules::IsSameCell(segments.front().GridPosition, node->Position);
        AddIndicator(fromNode, *node, closes ? EditorShapes::Flag(EditorShapes::InReach) : EditorShapes::Step());
    }
    if (segments.size() <= RoadRules::FewestSegments) return;
    // A touch on the cross takes the last segment away.
    const TrackSegment& before = segments[segments.size() - 2];
    Object& cross = AddIndicator(fromNode, track.TrackGrid->Nearest(before.GridPosition), EditorShapes::Cross());
    EditorShapes::PutOn(cross, RoadRules::MiddleOf(before));  // on the road, which may be a bridge
}

Object& AvailableMovesVisualizer::AddIndicator(const GridNode& fromNode, GridNode& toNode,
                                               std::shared_ptr<const Mesh> sign) {
    const bool isStep = sign == EditorShapes::Step();
    Object& shown = EditorShapes::Show(std::move(sign), "Sign", Owner());
    EditorShapes::FaceViewer(shown);
    EditorShapes::PutOn(shown, toNode.Position);
    if (isStep) {
        Object& arrow = EditorShapes::Show(EditorShapes::Arrow(), "Arrow", shown);
        EditorShapes::FaceViewer(arrow, toNode.Position - fromNode.Position);
        // Far enough in front of its disc to be drawn after it, wherever in the picture both are.
        arrow.SetLocalPosition({0, 13, 0});
    }
    auto& indicator = shown.Add<AddNodeIndicator>();
    indicator.Initialize(toNode);
    const float delay = 0.025f * static_cast<float>(_createdIndicators.size());
    Scale(shown, 1, 0.28f).From(Vector3{}).SetEase(Ease::OutBack).SetDelay(delay).SetTarget(&shown);
    _createdIndicators.push_back(&indicator);
    return shown;
}

void AvailableMovesVisualizer::ClearIndicators() {
    for (AddNodeIndicator* indicator : _createdIndicators)
        if (indicator) indicator->Owner().Destroy();
    _createdIndicators.clear();
}

GridNode* AvailableMovesVisualizer::TouchedNode(const Camera& eye, Vector2 finger) const {
    for (const AddNodeIndicator* indicator : _createdIndicators)
        if (indicator && EditorShapes::IsTouched(indicator->Owner(), eye, finger)) return indicator->Node;
    return nullptr;
}

}  // namespace vexa
