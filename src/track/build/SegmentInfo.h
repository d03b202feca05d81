#pragma once

#include <string>
#include <vector>

namespace vexa {

class Track;
struct TrackSegment;

// Lines for developers: `header`, where the segment comes from and goes to, and its index. The segment may be null.
std::vector<std::string> SegmentInfoInfo(Track& track, const TrackSegment* segment, const std::string& header);

}  // namespace vexa
