#pragma once

#include <vector>

#include "engine/graphics/Camera.h"
#include "gamedata/tracks/GridGraph.h"
#include "track/build/Track.h"

namespace vexa {

// Stands on each sign that offers a step of the road, and says to which cell that step leads.
class AddNodeIndicator : public Component {
public:
    GridNode* Node = nullptr;
    void Initialize(GridNode& node) { Node = &node; }
};

// Shows signs around the end of the road: on each cell to which the road can be led on, and on the cell before the end,
// where a touch takes the last segment away.
class AvailableMovesVisualizer : public Component {
public:
    void VisualizeAvailableMoves(Track& track, GridNode& fromNode);
    void ClearIndicators();
    // The cell whose sign lies under the finger on the screen; null when no sign lies there.
    GridNode* TouchedNode(const Camera& eye, Vector2 finger) const;

private:
    Object& AddSign(std::shared_ptr<const Mesh> mesh, Vector3 spot);
    static void AddArrow(Object& disc, Vector3 way);
    // Gives the sign its AddNodeIndicator, so that TouchedNode finds `node` by it.
    void Offer(GridNode& node, Object& sign);

    std::vector<Ref<AddNodeIndicator>> _createdIndicators;
};

}  // namespace vexa
