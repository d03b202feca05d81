#pragma once

#include "track/records/TrackService.h"

namespace vexa {

// Keeps tracks and ratings as files in the player's folder: "track_<id>" and "ratings_track_<id>".
class TrackServiceLocal : public TrackService {
public:
    // The ratings of one track, in the order in which they were given.
    struct RatingsFile {
        std::string TrackId;
        std::vector<double> Ratings;

        // Throws std::runtime_error for a damaged file or an id that is no plain name.
        static RatingsFile Load(const std::string& trackId);
        void AddRating(double rating);
        void Save() const;
        std::string GetFilename() const;
        RatingInfo GetRatingInfo() const;  // throws when there are none

        static void Describe(auto& type) {
            type.Field("TrackId", &RatingsFile::TrackId);
            type.Field("Ratings", &RatingsFile::Ratings);
        }
    };

    void LoadTracks(const DynamicData& filter, std::function<void(std::vector<PlayerTrackData>)> onSuccess,
                    Failed onError) override;
    void LoadTrack(const std::string& trackId, std::function<void(PlayerTrackData)> onSuccess, Failed onError) override;
    void SaveTrack(const PlayerTrackData& data, std::function<void()> onSuccess, Failed onError) override;
    void DeleteTrack(const std::string& trackId, std::function<void()> onSuccess, Failed onError) override;
    void RateLevel(const std::string& trackId, double rating, Rated onSuccess, Failed onError) override;
    void LoadRating(const std::string& trackId, Rated onSuccess, Failed onError) override;

    static void Describe(auto& type) { type.Field("Debugging", &TrackServiceLocal::Debugging); }
};

}  // namespace vexa
