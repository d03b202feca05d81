#include "track/LoadTrack.h"

#include "engine/Files.h"
#include "track/ThemeManager.h"

namespace vexa {

std::unique_ptr<TrackData> ReadShippedTrack(const std::string& id) {
    const auto text = Files::IsSafeName(id) ? Files::Read(Files::Content() / "tracks" / (id + ".json")) : std::nullopt;
    std::string reason = "there is no such track";
    auto record = text ? ReadTrackData(*text, &reason) : nullptr;
    if (!record) LogError("Track \"" + id + "\": " + reason);
    return record;
}

Track* LoadTrack(const std::string& id, ObjectMode mode) {
    const auto record = ReadShippedTrack(id);
    if (!record) return nullptr;
    TrackBuilder* builder = ThemeManager::Instance().InstantiateBuilderByThemeId(record->ThemeId(), mode);
    return builder ? Track::CreateTrack(*record, *builder) : nullptr;
}

}  // namespace vexa
