#include "track/records/LoadTrack.h"

#include "engine/base/Files.h"
#include "track/land/ThemeManager.h"

namespace vexa {

Track* LoadTrack(const std::string& id, ObjectMode mode) {
    const auto record = ReadShippedTrack(id);
    if (!record) return nullptr;
    TrackBuilder* builder = ThemeManager::Instance().InstantiateBuilderFor(*record, mode);
    if (!builder) return nullptr;
    Track* track = Track::CreateTrack(*record, *builder);
    if (!track) builder->Owner().Destroy();
    return track;
}

std::vector<std::string> ShippedTracks() {
    std::vector<std::string> tracks;
    for (const std::string& file : Files::List("tracks"))  // as in "tracks/desert_1"
        tracks.push_back(file.substr(file.find('/') + 1));
    return tracks;
}

}  // namespace vexa
