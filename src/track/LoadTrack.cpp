/*
 * Reads the record first, because it names the theme whose builder makes the track; null when
 * either is lacking.
 */
#include "track/LoadTrack.h"

#include "track/ThemeManager.h"

namespace vexa {

Track* LoadTrack(const std::string& id, ObjectMode mode) {
    const auto record = ReadShippedTrack(id);
    if (!record) return nullptr;
    TrackBuilder* builder = ThemeManager::Instance().InstantiateBuilderByThemeId(record->ThemeId(), mode);
    return builder ? Track::CreateTrack(*record, *builder) : nullptr;
}

}  // namespace vexa
