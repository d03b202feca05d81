/*
 * Turns a segment's directions and its place in the track into lines of text.
 */
#include "track/build/SegmentInfo.h"

#include <bit>

#include "track/build/Track.h"

namespace vexa {

static std::string NameOf(SegmentDirections direction) {
    static constexpr const char* names[] = {"Left",  "UpLeft",    "Up",   "UpRight",
                                            "Right", "DownRight", "Down", "DownLeft"};
    const auto bits = static_cast<unsigned>(direction);
    // Each direction is one bit, and names follows the bit order: 4 is bit 2, "Up". Zero, or
    // several bits at once, gives "None".
    return std::has_single_bit(bits) && bits < 256 ? names[std::countr_zero(bits)] : "None";
}

// Lines of text for developers.
std::vector<std::string> SegmentInfoInfo(Track& track, const TrackSegment* segment, const std::string& header) {
    if (!segment) return {header, "segment null"};
    const auto& all = track.TrackSegments();
    // Compares addresses, not ids, so a copy of a listed segment gets index -1.
    const bool isListed = !all.empty() && segment >= all.data() && segment < all.data() + all.size();
    return {header, "From : " + NameOf(segment->FromDirection), "To   : " + NameOf(segment->ToDirection),
            "Index: " + std::to_string(isListed ? segment - all.data() : -1)};
}

}  // namespace vexa
