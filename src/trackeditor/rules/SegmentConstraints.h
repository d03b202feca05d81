#pragma once

#include <string>
#include <vector>

#include "gamedata/tracks/GridGraph.h"
#include "track/build/Track.h"

namespace vexa {

// Decides to which cells the road may go on from its end.
class SegmentConstraints : public Component {
public:
    float MaxAngle = 100;              // of any turn, in degrees
    std::vector<float> AllowedAngles;  // if there are some, only these turns, in multiples of 5
    bool debug = false;                // Reasons also describes the road's end

    bool IsAddNodeValid(Track& track, const GridNode* fromNode, const GridNode* toNode);
    std::vector<GridNode*> GetAllowedNodes(Track& track, const GridNode& fromNode);
    // Where the line between the two points crosses the road. The road's first and last stretch don't count: a step
    // that goes on from its end, or closes it, touches them.
    std::vector<Vector3> IntersectSpline(const Track& track, Vector3 startPoint, Vector3 endPoint) const;
    // Whether the segment lies level on the ground, so that a bridge may lead over it.
    static bool BridgeOk(const TrackSegment& toSegment);
    // Why the last answer was what it was.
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
