#pragma once

namespace vexa {

class Track;

// A component below a track's root that must learn its track once everything is built.
class ITrackInitialize {
public:
    virtual ~ITrackInitialize() = default;
    virtual void Initialize(Track& track) = 0;
};

}  // namespace vexa
