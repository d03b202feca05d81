#pragma once

#include <vector>

#include "gamedata/tracks/GridGraph.h"

namespace vexa {

// Dots on the places beside the road: the free ones, and those that something would cover.
class GridVisualizer : public Component {
public:
    // Shows the free places.
    void Initialize(GridGraph& grid);
    // Shows what a thing would cover, in red where that isn't free.
    void PreviewObject(const std::vector<GridNode*>& nodes);
    void HidePreview();
    void Hide();

private:
    Ref<Object> _free, _preview;
};

}  // namespace vexa
