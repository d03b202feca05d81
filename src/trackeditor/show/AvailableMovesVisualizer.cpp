#include "trackeditor/show/AvailableMovesVisualizer.h"

#include "engine/ui/motion/Tween.h"
#include "trackeditor/rules/RoadRules.h"
#include "trackeditor/rules/SegmentConstraints.h"
#include "trackeditor/show/EditorShapes.h"

namespace vexa {

static RegisterComponent<AvailableMovesVisualizer> registered("AvailableMovesVisualizer");

// The player leads the road on from cell to cell. Signs around its end offer the next step. An arrow leads to a new
// cell. A green flag leads to the road's first cell, which closes the road. A cross on the cell before the end takes
// the last segment away.
void AvailableMovesVisualizer::VisualizeAvailableMoves(Track& track, GridNode& fromNode) {
    const std::vector<GridNode*> allowed = Owner().Get<SegmentConstraints>()->GetAllowedNodes(track, fromNode);
    ClearIndicators();
    const auto& segments = track.TrackSegments();
    for (GridNode* node : allowed) {
        const bool closesRoad = RoadRules::IsSameCell(segments.front().GridPosition, node->Position);
        if (closesRoad) {
            Offer(*node, AddSign(EditorShapes::Flag(/*isInReach=*/true), node->Position));
        } else {
            Object& disc = AddSign(EditorShapes::Step(), node->Position);
            AddArrow(disc, node->Position - fromNode.Position);
            Offer(*node, disc);
        }
    }
    if (segments.size() <= RoadRules::FewestSegments) return;
    const TrackSegment& before = segments[segments.size() - 2];
    Object& cross = AddSign(EditorShapes::Cross(), RoadRules::MiddleOf(before));  // on the road, which may be a bridge
    Offer(track.TrackGrid->Nearest(before.GridPosition), cross);
}

Object& AvailableMovesVisualizer::AddSign(std::shared_ptr<const Mesh> mesh, Vector3 spot) {
    Object& sign = EditorShapes::Show(std::move(mesh), "Sign", Owner());
    EditorShapes::FaceViewer(sign);
    EditorShapes::PutOn(sign, spot);
    return sign;
}

void AvailableMovesVisualizer::AddArrow(Object& disc, Vector3 way) {
    Object& arrow = EditorShapes::Show(EditorShapes::Arrow(), "Arrow", disc);
    EditorShapes::FaceViewer(arrow, way);
    // Signs are drawn from the farthest to the nearest. So the arrow must be nearer to the viewer than its disc, whose
    // own Y axis points to the viewer.
    constexpr float InFront = 13;  // metres; enough wherever in the picture the disc is
    arrow.SetLocalPosition({0, InFront, 0});
}

void AvailableMovesVisualizer::Offer(GridNode& node, Object& sign) {
    auto& indicator = sign.Add<AddNodeIndicator>();
    indicator.Initialize(node);
    const float delay = 0.025f * static_cast<float>(_createdIndicators.size());  // the signs appear one after the other
    Scale(sign, 1, 0.28f).From(Vector3{}).SetEase(Ease::OutBack).SetDelay(delay);
    _createdIndicators.push_back(&indicator);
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
