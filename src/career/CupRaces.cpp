#include "career/CupRaces.h"

#include <algorithm>
#include <stdexcept>

#include "career/Leagues.h"
#include "career/RivalsManager.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "player/CatalogOpponents.h"
#include "player/record/PlayerData.h"

namespace vexa {

static constexpr int RivalsInCup = 2;  // how many opponents are the player's career rivals, if he has that many
static constexpr const char* RacedTracks = "RacedTracks";

TrackData CatalogTrack(const std::string& id) {
    const TrackData& record = MasterCatalog::GetTrack(id).Data();
    if (record.Id.empty()) throw std::runtime_error("a cup needs the missing track " + id);
    return record;
}

// The ids of the tracks that were raced, the latest first.
static std::vector<std::string> Raced() {
    return FromJson<std::vector<std::string>>(ParseJson(Preferences::GetString(RacedTracks, "[]")).Value);
}

void NoteRaced(const std::string& trackId) {
    std::vector<std::string> raced = Raced();
    std::erase(raced, trackId);
    raced.insert(raced.begin(), trackId);
    Preferences::Set(RacedTracks, ToJson(raced).Text());
}

TrackData DrawTrack(const RacingLeague& league, const std::optional<CupConfigDTO>& cup) {
    std::vector<std::string> ids;
    if (cup)
        for (const CupTrackConfigDTO& track : cup->Tracks) ids.push_back(track.Id);
    // Takes out what was raced, the latest first, until one track is left.
    for (const std::string& id : Raced())
        if (ids.size() > 1) std::erase(ids, id);
    return CatalogTrack(ids.empty() ? MasterCatalog::GetRandomTrackFromLeague(league.league).Id
                                    : Random::Shared().Pick(ids));
}

std::vector<std::shared_ptr<OpponentData>> MakeCupOpponents(const RacingLeague& league) {
    const int amount = EnvironmentSettings::Active().CarsPerRace - 1;
    // The further the player's career, the more parts his opponents have fitted.
    const int parts = Leagues::TierOf(PlayerData::Self->Progression.CareerTrophies);
    const std::vector<std::string> rivals = RivalsManager::Instance().Nearest(RivalsInCup);
    std::vector<std::shared_ptr<OpponentData>> opponents;
    int slot = 0;
    for (const auto& player : GetOpponents(amount, parts, league.Id, rivals)) {
        auto opponent = std::make_shared<OpponentData>(*player);
        opponent->StartingSlot = slot++;
        opponent->Build = league.DefaultLeagueBuild;
        for (const auto& build : player->PlayerBuilds.PlayerCarBuilds)
            if (build->LeagueId == league.Id) opponent->Build = *build;
        // When the catalog has too few drivers, GetOpponents returns some of them twice. Each may race only once. The
        // starting slot of the one left out stays empty, which does no harm: only online races use these slots.
        const bool isKnown = std::any_of(opponents.begin(), opponents.end(),
                                         [&](const auto& other) { return other->UserId == opponent->UserId; });
        if (!isKnown) opponents.push_back(std::move(opponent));
    }
    return opponents;
}

// The cup may ask for another number of laps than the track's own.
static int LapsOn(const TrackData& track, const std::optional<CupConfigDTO>& cup) {
    if (cup)
        for (const CupTrackConfigDTO& entry : cup->Tracks)
            if (entry.Id == track.Id) return entry.Laps;
    return track.Laps;
}

std::vector<std::shared_ptr<RaceObject>> MakeCupRaces(const CupData& cup, const std::optional<CupConfigDTO>& config) {
    std::vector<std::shared_ptr<RaceObject>> races;
    // CupOpponentGhosts is an old name. The opponents aren't ghosts, but cars that the game drives.
    const auto opponents = std::make_shared<RaceInfo::Opponents>(cup.CupOpponentGhosts);
    for (const TrackData& track : cup.CupTracks) {
        RaceInfo info;
        info.OpponentData = opponents;
        info.TrackData = track;
        info.RaceType = RaceType::Championship;
        auto race = std::make_shared<RaceObject>(info);
        race->BaseData.LeagueId = cup.LeagueID;
        race->BaseData.LapCount = LapsOn(track, config);
        // In a cup of several races the same rivals stay ahead. Otherwise they would share the wins, and a player who
        // is always third would get the cup.
        race->BaseData.KeepsForm = cup.CupTracks.size() > 1;
        races.push_back(std::move(race));
    }
    return races;
}

}  // namespace vexa
