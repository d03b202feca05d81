#pragma once

#include <string>
#include <vector>

#include "track/build/Track.h"

namespace vexa {

// Bands over the selected segments: one for each group of neighbours.
class TrackSegmentSelectionVisualizer : public Component {
public:
    using Segments = std::vector<const TrackSegment*>;
    void SetSelectedTrackSegments(Track& track, const Segments& segments);
    static std::vector<Segments> GetSegmentGroups(const Segments& segments);
    void Clear();

private:
    std::vector<Ref<Object>> _bands;
};

}  // namespace vexa
