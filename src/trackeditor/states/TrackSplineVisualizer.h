#pragma once

#include "trackeditor/show/ObjectSpace.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// While something is moved along the road, shows where it may not stand.
class TrackSplineVisualizer : public Component {
public:
    void Initialize(StateEditTrack& stateEditTrack, const ObjectOnTrack& forObject);
    // `alpha` is a fraction of the road's length.
    bool IsPositionOkAtAlpha(float alpha) const { return vexa::IsPositionOkAtAlpha(_areas, alpha); }
    // Shows nothing any more.
    void DestroyCreatedLoftObjects();

private:
    std::vector<SplineArea> _areas;
    std::vector<Ref<Object>> _bands;
};

}  // namespace vexa
