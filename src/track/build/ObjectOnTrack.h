#pragma once

#include <algorithm>

#include "gamedata/tracks/TrackData.h"

namespace vexa {

class Track;

enum class ObjectCategory { Undefined, Sign, Gate, Ramp, Building };
inline std::span<const std::string_view> NamesOf(ObjectCategory) {
    static constexpr std::string_view names[] = {"Undefined", "Sign", "Gate", "Ramp", "Building"};
    return names;
}

// Something placed on a track, and what the editor must know to place it.
class ObjectOnTrack : public Component {
public:
    bool OccupyPath = false;                          // keeps other objects off the road around it
    float OccupyPathBefore = 5, OccupyPathAfter = 5;  // metres of road
    vexa::ObjectCategory ObjectCategory = vexa::ObjectCategory::Undefined;
    float Size = 20;          // metres, the radius of its footprint
    bool CoversRoad = false;  // lies flat on the road, which isn't painted there
    ObjectOnTrackData _objectData;
    bool IsPositionOk = false;  // true while the editor drags it over a place where it may stand

    virtual const ObjectOnTrackData& Data() const { return _objectData; }
    virtual void SetData(const ObjectOnTrackData& data) { _objectData = data; }
    // Puts the object where its data say: at a place on the grid, or at a distance along the road.
    virtual void AlignToTrack(const Track& track);
    // The radius that the thing really needs: most fill only a part of their round footprint.
    float Reach() const { return Size * 0.55f; }
    // The least distance from the middle of the road to the middle of a thing that stands beside it, in metres. `reach`
    // is the Reach of that thing.
    static float LeastFromRoad(float reach) {
        constexpr float HalfRoad = 9, Nearest = 15;  // metres
        return std::max(Nearest, HalfRoad + reach);
    }
    const std::string& TypeId() const { return _objectData.TypeId; }

    static void Describe(auto& type) {
        type.Field("OccupyPath", &ObjectOnTrack::OccupyPath);
        type.Field("OccupyPathBefore", &ObjectOnTrack::OccupyPathBefore);
        type.Field("OccupyPathAfter", &ObjectOnTrack::OccupyPathAfter);
        type.Field("ObjectCategory", &ObjectOnTrack::ObjectCategory);
        type.Field("Size", &ObjectOnTrack::Size);
        type.Field("CoversRoad", &ObjectOnTrack::CoversRoad);
        type.Field("Data", &ObjectOnTrack::_objectData);
    }
};

}  // namespace vexa
