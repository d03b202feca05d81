#pragma once

#include <string>
#include <vector>

namespace vexa {

class Track;
struct TrackSegment;

// Describes a segment for developers, in lines of text. The first line is `header`. The others name the direction to
// the previous segment, the direction to the next one, and the segment's index in the track. The segment may be null.
std::vector<std::string> SegmentInfoInfo(Track& track, const TrackSegment* segment, const std::string& header);

}  // namespace vexa
