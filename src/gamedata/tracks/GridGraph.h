#pragma once

#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// A place where something may stand.
class GridNode {
public:
    int Column = 0, Row = 0;
    Vector3 Position;
    bool Walkable = true;  // the place is free
};

// Returns the node's Position.
Vector3 ToVector3(const GridNode& node);

// Square cells on the ground, around the origin. Neighbours touch at sides and corners.
class GridGraph {
public:
    // Both numbers must be odd, so that a node stands at the origin.
    GridGraph(int columns, int rows, float step);

    std::vector<GridNode> Nodes;  // row after row; never changes its length

    float Step() const { return _step; }
    // Null outside of the grid.
    GridNode* At(int column, int row);
    // The node nearest to the point; at the border for a point outside.
    GridNode& Nearest(Vector3 point);
    // The neighbours of a node, those at its sides before those at its corners.
    std::vector<GridNode*> ConnectedTo(const GridNode& node);
    // The nodes in a square around the point, `edge` metres wide.
    std::vector<GridNode*> NodesAround(Vector3 center, float edge);

private:
    int _columns, _rows;
    float _step;
};

}  // namespace vexa
