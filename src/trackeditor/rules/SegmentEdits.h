#pragma once

#include <functional>
#include <string>
#include <vector>

#include "track/build/Track.h"

namespace vexa {

class TrackBlockSource;

// Changes segments of a road that is already built, and tells which changes are allowed. A change is allowed when one
// can still drive on the road afterwards, as RoadRules::IsGood tells. Segments are named by their ids.
class SegmentEdits {
public:
    using Ids = std::vector<std::string>;
    using Setup = std::function<void(TrackSegment&)>;

    explicit SegmentEdits(Track& track) : _track(track) {}

    // Whether `setupSegment` may change the segment. The change is tried on a copy of the road.
    bool IsAllowed(const std::string& id, const Setup& setupSegment) const;
    // Returns those of the segments whose end may be lifted by `amount` metres. A negative amount lowers the end.
    Ids Liftable(const Ids& ids, float amount) const;
    // Returns the twists that the segment's end could have instead of its present one: -1 and 1 bank the road to one
    // side or the other, and 0 makes it level. 0 is only returned with `includeZero`.
    std::vector<float> GetAllowedTwists(const std::string& id, bool includeZero) const;
    // Returns those of the segments that may be deleted. A segment may go only together with all segments after it, and
    // the first segments always stay, because the start is there.
    Ids Deletable(const Ids& ids) const;
    // The other block templates that fit in this segment's place.
    std::vector<TrackBlockSource*> GetAvailableBlockSources(const std::string& id) const;

    // The functions from here to SetClosed change the road. They are called within ChangeTrack, which makes each change
    // a step that can be undone. They return false when they have changed nothing.
    bool ChangeElevationBy(const Ids& ids, float amount) const;
    // 0 makes the segments level. Any other amount banks them, whatever its sign is: each segment is banked to a side
    // that is allowed for it.
    bool SetTwist(const Ids& ids, float amount) const;
    bool Delete(const Ids& ids) const;
    // Puts an element on one side of the road: "ice", "oil", "mud" or "none". SetElement and SetElementSide expect that
    // all the segments exist.
    bool SetElement(const Ids& ids, const std::string& element) const;
    // Chooses the side of the road on which the element lies. Every even number stands for the right side, and every
    // odd number for the left side. So adding 1 changes the side.
    bool SetElementSide(const Ids& ids, int side) const;
    // Opens or closes the loop; what stands on the road keeps its place.
    bool SetClosed(bool closed) const;

    // Returns the element that a tap puts in the place of `element`. The order is none, ice, oil, mud, and none again.
    static std::string NextElement(const std::string& element);

private:
    TrackSegment* Find(const std::string& id) const { return _track.GetTrackSegmentById(id); }
    Track& _track;
};

// Calls `change`, which changes the road. Objects that stand on the road stay in their places, even when the start of
// the road moves. An object is removed when its piece of road is gone, or when the road now runs into it.
void KeepObjectsInPlace(Track& track, const std::function<void()>& change);

}  // namespace vexa
