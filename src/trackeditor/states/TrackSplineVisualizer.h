#pragma once

#include "trackeditor/show/ObjectSpace.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// While the player moves a thing along the road, marks the stretches where the thing may not stand.
class TrackSplineVisualizer : public Component {
public:
    void Initialize(StateEditTrack& stateEditTrack, const ObjectOnTrack& forObject);
    // `alpha` is a fraction of the road's length.
    bool IsPositionOkAtAlpha(float alpha) const { return vexa::IsPositionOkAtAlpha(_areas, alpha); }
    // Removes the marks from the road.
    void DestroyCreatedLoftObjects();

private:
    std::vector<SplineArea> _areas;
    std::vector<Ref<Object>> _bands;
};

}  // namespace vexa
