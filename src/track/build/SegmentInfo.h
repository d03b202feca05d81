#pragma once

#include <string>
#include <vector>

namespace vexa {

class Track;
struct TrackSegment;

// Lines for developers: `header`, and then where the segment comes from and goes to. It may be null.
std::vector<std::string> SegmentInfoInfo(Track& track, const TrackSegment* segment, const std::string& header);

}  // namespace vexa
