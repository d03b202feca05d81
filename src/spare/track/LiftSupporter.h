#pragma once

#include "track/build/Track.h"

namespace vexa {

// Keeps the pillars of a raised road upright when the road above them climbs.
class LiftSupporter : public Component {
public:
    // To be called when the piece of road has been placed. Nothing does so yet.
    virtual void OnInserted(Track& track, TrackSegment& segment);
};

}  // namespace vexa
