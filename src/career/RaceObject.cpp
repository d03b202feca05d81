#include "career/RaceObject.h"

namespace vexa {

RaceObject::RaceObject(const vexa::RaceInfo& info) : RaceInfo(info) {
    RaceInfo.AverageMatchMakingRating = 0;  // each online race gets its own
    BaseData.RaceType = info.RaceType;
    BaseData.LapCount = info.TrackData.Laps;
    BaseData.Opponents = *info.OpponentData;
}

// LapCount may differ from the track's own: a cup may ask for more laps, or fewer.
TrackData RaceObject::TrackWithLaps() const {
    TrackData track = RaceInfo.TrackData;
    track.Laps = BaseData.LapCount;
    return track;
}

std::shared_ptr<PlayerLapTimes> RaceObjectResults::LapTimesOf(const CarBaseData& car) const {
    if (LapTimes)
        for (const auto& times : *LapTimes)
            if (times->Competitor() == &car) return times;
    return nullptr;
}

}  // namespace vexa
