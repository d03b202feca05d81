#pragma once

#include <cstdint>
#include <functional>
#include <string>
#include <vector>

#include "gamedata/tracks/TrackData.h"

namespace vexa {

// What all players together say of a track.
struct RatingInfo {
    std::int64_t Votes = 0;
    double Average = 0;  // of the votes: from 1 for the worst to 5 for the best track
};

// Keeps the tracks that players made, and how players rate them. Each call answers by one of its two callbacks: by the
// first when it went well, else by the second. TrackServiceLocal does it all with files.
class TrackService : public Component {
public:
    // A track as it is kept.
    struct PlayerTrackData {
        StoredReference playerData;  // the player who made it
        TrackData trackData;
        // A drive on the track: its recording, and how many seconds the best lap and the whole drive took.
        Json ghostData;
        float BestLap = 0, TotalTime = 0;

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

    bool Debugging = false;                  // shows each loaded rating on the screen, for developers
    std::vector<std::string> DamagedTracks;  // the tracks that the last LoadTracks had to leave out

    // Gives the tracks that the filter asks for. TrackServiceLocal ignores the filter and gives all tracks.
    virtual void LoadTracks(const DynamicData& filter, std::function<void(std::vector<PlayerTrackData>)> onSuccess,
                            Failed onError) = 0;
    virtual void LoadTrack(const std::string& trackId, std::function<void(PlayerTrackData)> onSuccess,
                           Failed onError) = 0;
    virtual void SaveTrack(const PlayerTrackData& data, std::function<void()> onSuccess, Failed onError) = 0;

    // A service needn't offer the calls below. Those that it doesn't override answer with an error.

    // Also deletes the track's ratings and picture.
    virtual void DeleteTrack(const std::string& trackId, std::function<void()> onSuccess, Failed onError);
    // Adds a player's vote, from 1 for the worst to 5 for the best track.
    virtual void RateLevel(const std::string& trackId, double rating, Rated onSuccess, Failed onError);
    virtual void LoadRating(const std::string& trackId, Rated onSuccess, Failed onError);
};

}  // namespace vexa
