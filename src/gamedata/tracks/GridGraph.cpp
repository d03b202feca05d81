/*
 * Builds a flat array of nodes centred on the origin and finds nodes by cell or by world point. At
 * holds the bounds check that ConnectedTo and NodesAround rely on, while Nearest clamps first. The
 * pointers lead into Nodes, so they last only while it keeps its storage.
 */
#include "gamedata/tracks/GridGraph.h"

#include <algorithm>
#include <cmath>

namespace vexa {

Vector3 ToVector3(const GridNode& node) { return node.Position; }

GridGraph::GridGraph(int columns, int rows, float step) : _columns(columns), _rows(rows), _step(step) {
    // Rows must be the outer loop, because At finds a node at row * _columns + column.
    for (int row = 0; row < rows; ++row)
        for (int column = 0; column < columns; ++column)
            Nodes.push_back(
                {column, row,
                 Vector3{static_cast<float>(column - columns / 2), 0, static_cast<float>(row - rows / 2)} * step});
}

GridNode* GridGraph::At(int column, int row) {
    if (column < 0 || row < 0 || column >= _columns || row >= _rows) return nullptr;
    return &Nodes[static_cast<std::size_t>(row * _columns + column)];
}

GridNode& GridGraph::Nearest(Vector3 point) {
    const auto index = [&](float metres, int count) {
        // With 5 columns and a step of 10, x = 12 gives 1 + 2 = column 3. The clamp keeps At from
        // returning null.
        return std::clamp(static_cast<int>(std::nearbyint(metres / _step)) + count / 2, 0, count - 1);
    };
    return *At(index(point.X, _columns), index(point.Z, _rows));
}

// Nodes that aren't Walkable are included.
std::vector<GridNode*> GridGraph::ConnectedTo(const GridNode& node) {
    static constexpr int Ways[8][2] = {{0, -1}, {1, 0}, {0, 1}, {-1, 0}, {1, -1}, {1, 1}, {-1, 1}, {-1, -1}};
    std::vector<GridNode*> connected;
    for (const auto& way : Ways)
        if (GridNode* other = At(node.Column + way[0], node.Row + way[1])) connected.push_back(other);
    return connected;
}

std::vector<GridNode*> GridGraph::NodesAround(Vector3 center, float edge) {
    std::vector<GridNode*> found;
    // Rounded up, since the centre may lie between nodes; the distance test below drops the
    // surplus.
    const int reach = static_cast<int>(std::ceil(edge / 2 / _step));
    const GridNode& middle = Nearest(center);
    for (int row = middle.Row - reach; row <= middle.Row + reach; ++row)
        for (int column = middle.Column - reach; column <= middle.Column + reach; ++column) {
            GridNode* node = At(column, row);
            if (node && std::abs(node->Position.X - center.X) <= edge / 2 &&
                std::abs(node->Position.Z - center.Z) <= edge / 2)
                found.push_back(node);
        }
    return found;
}

}  // namespace vexa
