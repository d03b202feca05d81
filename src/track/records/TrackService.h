#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "gamedata/tracks/TrackData.h"

namespace vexa {

struct RatingInfo {
    std::int64_t Votes = 0;
    double Average = 0;
};

// Keeps the tracks that players made, and how players rate them. Each call answers by one of its two
// callbacks.
class TrackService : public Component {
public:
    struct PlayerTrackData {
        StoredReference playerData;  // whose track
        TrackData trackData;
        Json ghostData;       // a drive on it
        float BestLap = 0;    // seconds
        float TotalTime = 0;  // seconds

        static void Describe(auto& type) {
            type.Field("playerData", &PlayerTrackData::playerData);
            type.Field("trackData", &PlayerTrackData::trackData);
            type.Field("ghostData", &PlayerTrackData::ghostData);
            type.Field("BestLap", &PlayerTrackData::BestLap);
            type.Field("TotalTime", &PlayerTrackData::TotalTime);
        }
    };
    using Failed = std::function<void(const std::string& error)>;
    using Rated = std::function<void(const RatingInfo&)>;

    bool Debugging = false;  // shows on the screen which ratings are loaded
    // The tracks that the last LoadTracks had to leave out.
    std::vector<std::string> DamagedTracks;

    // A local service gives all tracks, whatever the filter says.
    virtual void LoadTracks(const DynamicData& filter, std::function<void(std::vector<PlayerTrackData>)> onSuccess,
                            Failed onError) = 0;
    virtual void LoadTrack(const std::string& trackId, std::function<void(PlayerTrackData)> onSuccess,
                           Failed onError) = 0;
    virtual void SaveTrack(const PlayerTrackData& data, std::function<void()> onSuccess, Failed onError) = 0;

    // These three fail in a service that doesn't override them. DeleteTrack also deletes what was kept beside the
    // track.
    virtual void DeleteTrack(const std::string& trackId, std::function<void()> onSuccess, Failed onError);
    virtual void RateLevel(const std::string& trackId, double rating, Rated onSuccess, Failed onError);
    virtual void LoadRating(const std::string& trackId, Rated onSuccess, Failed onError);
};

}  // namespace vexa
