/*
 * Loads a track's record from its JSON file when it is first asked for, and keeps it.
 */
#include "gamedata/TrackAssetData.h"

#include "engine/base/Files.h"

namespace vexa {

const TrackData& TrackAssetData::Data() const {
    if (!_data) _data = ReadShippedTrack(Id);
    // The empty record is kept too, so a failed read is neither repeated nor logged again by later
    // calls.
    if (!_data) _data = std::make_shared<TrackData>();
    return *_data;
}

std::unique_ptr<TrackData> ReadShippedTrack(const std::string& id) {
    const auto text = Files::IsSafeName(id) ? Files::Read(Files::Content() / "tracks" / (id + ".json")) : std::nullopt;
    std::string reason = "there is no such track";
    auto record = text ? ReadTrackData(*text, &reason) : nullptr;
    if (!record) LogError("Track \"" + id + "\": " + reason);
    return record;
}

}  // namespace vexa
