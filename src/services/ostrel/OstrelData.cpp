#include "services/ostrel/OstrelData.h"

#include "engine/base/Preferences.h"
#include "engine/base/Random.h"

namespace vexa::Ostrel {

static constexpr const char* PLAYERPREFS_DATAKEY = "ostrelData";

// Loads what the game's own analytics know of this installation of the game. A new PlayerId stands for the
// installation, not for an account.
OstrelData OstrelData::Load(const std::string& gameId, std::int64_t now) {
    const ParsedJson kept = ParseJson(Preferences::GetString(PLAYERPREFS_DATAKEY, "{}"));
    auto data = FromJson<OstrelData>(kept.Value);
    if (!data.PlayerId.empty()) return data;
    data = {.PlayerId = NewGuid(), .GameId = gameId, .InstallTimeStamp = now};
    data.Save();
    return data;
}

void OstrelData::Save() const { Preferences::Set(PLAYERPREFS_DATAKEY, ToJson(*this).Text()); }

}  // namespace vexa::Ostrel
