#include "track/records/OwnTracks.h"

#include "player/saving/ServicesController.h"
#include "track/records/TrackServiceLocal.h"

namespace vexa::OwnTracks {

TrackService& Service() {
    static TrackServiceLocal alone;  // for a game without a ServicesController
    const ServicesController* services = ServicesController::Instance();
    auto* used = services ? dynamic_cast<TrackService*>(services->TrackService.Get()) : nullptr;
    return used ? *used : alone;
}

// LoadTracks calls back before it returns.
std::vector<TrackData> All() {
    std::vector<TrackData> tracks;
    Service().LoadTracks(
        /*filter=*/{},
        [&](std::vector<TrackService::PlayerTrackData> found) {
            for (auto& track : found) tracks.push_back(std::move(track.trackData));
        },
        [](const std::string&) {});
    return tracks;
}

}  // namespace vexa::OwnTracks
