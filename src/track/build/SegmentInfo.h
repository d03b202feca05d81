#pragma once

#include <string>
#include <vector>

namespace vexa {

class Track;
struct TrackSegment;

// Lines that tell developers where a segment comes from and goes to; see NodeDebugHelpers::GuiDump.
std::vector<std::string> SegmentInfoInfo(Track& track, const TrackSegment* segment, const std::string& header);

}  // namespace vexa
