#pragma once

#include <string>
#include <vector>

#include "gamedata/tracks/GridGraph.h"
#include "track/build/Track.h"

namespace vexa {

// Decides to which cells the road may go on from its end.
class SegmentConstraints : public Component {
public:
    float MaxAngle = 100;              // the sharpest turn that the road may take, in degrees
    std::vector<float> AllowedAngles;  // if not empty, only these turns are allowed; multiples of 5 degrees
    bool debug = false;                // true: Reasons() also holds a description of the road's end

    bool IsAddNodeValid(Track& track, const GridNode* fromNode, const GridNode* toNode);
    std::vector<GridNode*> GetAllowedNodes(Track& track, const GridNode& fromNode);
    // Returns the points where a new piece of road, from `startPoint` to `endPoint`, would cross the road. The road's
    // last stretch is left out, because the new piece begins at its end. So is the first stretch: a piece that closes
    // the road ends at its beginning.
    std::vector<Vector3> IntersectSpline(const Track& track, Vector3 startPoint, Vector3 endPoint) const;
    // Whether the segment lies level on the ground, so that a bridge may lead over it.
    static bool BridgeOk(const TrackSegment& toSegment);
    // Why IsAddNodeValid gave its last answer.
    const std::vector<std::string>& Reasons() const { return _debugMessages; }

    static void Describe(auto& type) {
        type.Field("MaxAngle", &SegmentConstraints::MaxAngle);
        type.Field("AllowedAngles", &SegmentConstraints::AllowedAngles);
        type.Field("debug", &SegmentConstraints::debug);
    }

private:
    // Notes the reason and returns `isValid`.
    bool Answer(bool isValid, std::string reason);
    bool IsCrossingValid(Track& track, const TrackSegment& crossed, const TrackSegment& last, SegmentDirections way,
                         Vector3 to);

    std::vector<std::string> _debugMessages;
};

}  // namespace vexa
