#pragma once

#include <functional>
#include <string>
#include <vector>

#include "track/build/Track.h"

namespace vexa {

class TrackBlockSource;

// What may be done to segments of a road that stands already, by their ids. A change is allowed where the road is
// still a good one after it.
class SegmentEdits {
public:
    using Ids = std::vector<std::string>;
    using Setup = std::function<void(TrackSegment&)>;

    explicit SegmentEdits(Track& track) : _track(track) {}

    // Whether the road would be a good one with this change of that segment. Only a copy is changed.
    bool IsAllowed(const std::string& id, const Setup& setupSegment) const;
    // The segments that may be lifted by `amount` metres at their end, or lowered where it is below 0.
    Ids Liftable(const Ids& ids, float amount) const;
    // The banks that the segment's end could take instead of its own: to the left, to the right and, if asked for,
    // none.
    std::vector<float> GetAllowedTwists(const std::string& id, bool includeZero) const;
    // Those of the segments that may be deleted: only from the end of the road, and never those that the start stands
    // on.
    Ids Deletable(const Ids& ids) const;
    // The other block templates that fit in this segment's place.
    std::vector<TrackBlockSource*> GetAvailableBlockSources(const std::string& id) const;

    // The changes themselves, for ChangeTrack. They answer false when they have changed nothing.
    bool ChangeElevationBy(const Ids& ids, float amount) const;
    // 0 makes the segments level. Any other amount only says that they shall be banked: each takes the first bank that
    // it can.
    bool SetTwist(const Ids& ids, float amount) const;
    bool Delete(const Ids& ids) const;
    // An element is what lies on one side of the road: "ice", "oil", "mud" or "none". In this call and the next,
    // all ids must be those of segments that still exist.
    bool SetElement(const Ids& ids, const std::string& element) const;
    // All even numbers stand for one side of the road, all odd ones for the other.
    bool SetElementSide(const Ids& ids, int side) const;
    // Opens or closes the loop; what stands on the road keeps its place.
    bool SetClosed(bool closed) const;

    // The element after this one, as a tap chooses it: none, ice, oil, mud, and none again.
    static std::string NextElement(const std::string& element);

private:
    TrackSegment* Find(const std::string& id) const { return _track.GetTrackSegmentById(id); }
    Track& _track;
};

// Makes the change. Objects on the road keep their places when its start moves. An object is removed when its piece of
// road is gone, or when the road now runs into it.
void KeepObjectsInPlace(Track& track, const std::function<void()>& change);

}  // namespace vexa
