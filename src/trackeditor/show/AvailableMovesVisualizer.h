#pragma once

#include <vector>

#include "engine/graphics/Camera.h"
#include "gamedata/tracks/GridGraph.h"
#include "track/build/Track.h"

namespace vexa {

// A sign on the cell that it offers.
class AddNodeIndicator : public Component {
public:
    GridNode* Node = nullptr;
    void Initialize(GridNode& node) { Node = &node; }
};

// Shows to which cells the road may go on, and the one to which it may go back.
class AvailableMovesVisualizer : public Component {
public:
    void VisualizeAvailableMoves(Track& track, GridNode& fromNode);
    void ClearIndicators();
    // The cell whose sign is seen at that place on the screen; null for none.
    GridNode* TouchedNode(const Camera& eye, Vector2 finger) const;

private:
    Object& AddSign(std::shared_ptr<const Mesh> mesh, Vector3 spot);
    static void AddArrow(Object& disc, Vector3 way);
    // A touch on the sign leads to that cell.
    void Offer(GridNode& node, Object& sign);

    std::vector<Ref<AddNodeIndicator>> _createdIndicators;
};

}  // namespace vexa
