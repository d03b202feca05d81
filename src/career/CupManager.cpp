#include "career/CupManager.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "career/CupRaces.h"
#include "career/CupStorage.h"
#include "career/Leagues.h"
#include "career/RivalsManager.h"
#include "core/flow/MainController.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/TheOne.h"
#include "engine/base/Preferences.h"
#include "engine/base/Require.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

static RegisterComponent<CupManager> registered("CupManager");

CupManager& CupManager::Instance() { return TheOne<CupManager>("CupManager"); }

void CupManager::EncryptAndSaveCupData() const { CupStorage::Write(CUP_DATA, ToJson(ActiveCupList)); }

void CupManager::Initialize(const std::string& leagueId) {
    EffectiveRewardsMultiplier = 1;
    LastReward.reset();
    // The game may have been restarted in place, for another player.
    ActiveCupList.clear();
    _pool = {};
    if (Preferences::Has(CUP_DATA)) {
        try {
            ActiveCupList = CupStorage::Read<std::vector<std::shared_ptr<CupData>>>(CUP_DATA);
            std::erase(ActiveCupList, nullptr);
            if (GoOnWithStoredCup(leagueId)) return;
        } catch (const std::exception& error) {
            LogError(std::string("Exception while decrypting local cup data: ") + error.what());
        }
    }
    BeginCup(leagueId);
}

void CupManager::SetActiveCup(const std::string& leagueId) { BeginCup(leagueId); }

void CupManager::SetActiveLeague(const std::string& leagueId) { ActiveLeague = &MasterCatalog::GetLeague(leagueId); }

void CupManager::SetActiveTrack(const std::string& trackId) {
    Require(ActiveLeague, "a league is chosen before its track");
    BeginCup(ActiveLeague->Id, trackId);
}

void CupManager::LaunchRace() {
    Require(ActiveRace != nullptr, "a cup is prepared before its race starts");
    UpdatePlayerCar();
    ActiveRace->Player.SelectedCar = &PlayerData::Self->PlayerBuilds.ActiveCar();
    previousTrack = ActiveRace->RaceInfo.TrackData;
    NoteRaced(previousTrack->Id);
    MainController::Instance()->ActiveRaceObject = ActiveRace;
    LeagueStat league(ActiveLeague->StatId);
    league.RacesLaunched = 1;
    StatsManager::Instance().UpdateStat(league);
    CarStat car(ActiveRace->Player.SelectedCar->StatId);
    car.RacesLaunched = 1;
    StatsManager::Instance().UpdateStat(car);
}

void CupManager::StartRace() {
    LaunchRace();
    MainController::Instance()->SwitchToRaceScene(ActiveLeague->Id);
}

void CupManager::StartRaceOn(const std::string& trackId) {
    SetActiveTrack(trackId);
    StartRace();
}

// False when the league has no stored cup, or one that no longer fits the configuration. Tracks aren't stored: they are
// taken from the configuration again.
bool CupManager::GoOnWithStoredCup(const std::string& leagueId) {
    _pool.InitializeAvailableCups(leagueId);
    SetActiveLeague(leagueId);
    const auto stored = std::find_if(ActiveCupList.begin(), ActiveCupList.end(),
                                     [&](const auto& cup) { return cup->LeagueID == leagueId; });
    if (stored == ActiveCupList.end()) return false;
    ActiveCupData = *stored;
    const auto rows = static_cast<int>(ActiveCupData->CupStandings.size());
    const CupConfigDTO* config = CupPool::FindCup(leagueId, ActiveCupData->Id);
    // The cup may have been stored by an older game, or for another player.
    if (!config || rows > EnvironmentSettings::Active().CarsPerRace || !GetCupCompetitor(PlayerData::Self->Profile.Id))
        return false;
    CurrentCupInfo = *config;
    for (const auto& rival : ActiveCupData->CupOpponentGhosts)
        if (!rival->Build.Car || !rival->Build.Car->BaseCarValues()) rival->Build = ActiveLeague->DefaultLeagueBuild;

    const std::vector<std::string>& remaining = ActiveCupData->RemainingRaceIDs;
    const auto& tracks = config->Tracks;
    const bool hasNextTrack =
        !remaining.empty() && std::ranges::find(tracks, remaining.front(), &CupTrackConfigDTO::Id) != tracks.end();
    if (!hasNextTrack) return false;
    ActiveCupData->CupTracks.clear();
    // The first cup is raced on all of its tracks, any other on the one that was drawn.
    for (const CupTrackConfigDTO& track : tracks)
        if (CupPool::IsFirstCup(*config) || track.Id == remaining.front())
            ActiveCupData->CupTracks.push_back(CatalogTrack(track.Id));
    CupRaces = MakeCupRaces(*ActiveCupData, CurrentCupInfo);
    for (const auto& race : CupRaces)
        race->RaceInfo.Completed = std::ranges::find(remaining, race->RaceInfo.TrackData.Id) == remaining.end();
    SelectRace();
    return true;
}

void CupManager::BeginCup(const std::string& leagueId, const std::string& trackId) {
    _pool.InitializeAvailableCups(leagueId);
    SetActiveLeague(leagueId);
    const auto before = ActiveCupData;
    ActiveCupData = std::make_shared<CupData>();
    ActiveCupData->LeagueID = leagueId;
    CupRacesDone = false;
    ChooseTracks(trackId);
    if (CurrentCupInfo) ActiveCupData->Id = CurrentCupInfo->CupId;
    ActiveCupData->CupOpponentGhosts = MakeCupOpponents(*ActiveLeague);
    for (const TrackData& track : ActiveCupData->CupTracks) ActiveCupData->RemainingRaceIDs.push_back(track.Id);
    CupRaces = MakeCupRaces(*ActiveCupData, CurrentCupInfo);
    MakeStandings(before.get());
    SelectRace();
    std::erase_if(ActiveCupList, [&](const auto& cup) { return cup->LeagueID == leagueId; });
    ActiveCupList.push_back(ActiveCupData);
    EncryptAndSaveCupData();

    LeagueStat started(ActiveLeague->StatId);
    started.CupsStarted = 1;
    StatsManager::Instance().UpdateStat(started);
}

// A cup has one race: on `trackId`, or on a drawn track. Only the first cup of a new player has several.
void CupManager::ChooseTracks(const std::string& trackId) {
    std::vector<TrackData>& tracks = ActiveCupData->CupTracks;
    const std::string& league = ActiveCupData->LeagueID;
    if (trackId.empty() && !StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CONTROLS_COMPLETE)) {
        // There are two first cups, to compare them. A server may ask for the second one; its -1 means the first, too.
        const auto setting = GameConfig::RemoteSetting("TutorialCupABTest");
        const bool isSecondWanted = setting && *setting != -1;
        CurrentCupInfo = CupPool::CupsOf(league).at(isSecondWanted ? 1 : 0);
        for (const CupTrackConfigDTO& track : CurrentCupInfo->Tracks) tracks.push_back(CatalogTrack(track.Id));
        return;
    }
    CurrentCupInfo = _pool.PickCupFromPool(league);
    nextTrack = MasterCatalog::TrackExists(trackId) ? CatalogTrack(trackId) : DrawTrack(*ActiveLeague, CurrentCupInfo);
    tracks = {*nextTrack};
}

// Opponents who were in the league's cup before, too, keep the trophies that they had at its end.
void CupManager::MakeStandings(const CupData* before) {
    CupRows& rows = ActiveCupData->CupStandings;
    for (const auto& opponent : ActiveCupData->CupOpponentGhosts)
        if (!GetCupCompetitor(opponent->UserId)) rows.push_back(std::make_shared<CupCompetitorData>(*opponent));
    if (!GetCupCompetitor(PlayerData::Self->Profile.Id))
        rows.push_back(std::make_shared<CupCompetitorData>(*PlayerData::Self));
    if (!before || before->LeagueID != ActiveCupData->LeagueID) return;
    for (const auto& known : before->CupStandings)
        if (const auto row = GetCupCompetitor(known->UserID))
            row->KeptTrophies = known->CarTrophies + known->CupTrophies;
}

void CupManager::SelectRace() {
    const std::string& next = ActiveCupData->RemainingRaceIDs.front();
    const auto race = std::find_if(CupRaces.begin(), CupRaces.end(),
                                   [&](const auto& candidate) { return candidate->RaceInfo.TrackData.Id == next; });
    ActiveRace = race == CupRaces.end() ? CupRaces.front() : *race;
    if (MainController* main = MainController::Instance()) main->ActiveRaceObject = ActiveRace;
    Initialized = true;
}

std::shared_ptr<CupCompetitorData> CupManager::GetCupCompetitor(const std::string& userId) const {
    if (ActiveCupData)
        for (const auto& row : ActiveCupData->CupStandings)
            if (row->UserID == userId) return row;
    return nullptr;
}

const CupRows& CupManager::LineUp() {
    static constexpr int LeastLead = -160, MostLead = 240;  // trophies that a rival has more than the player
    const PlayerData& player = *PlayerData::Self;
    const int own = player.ActiveCarTrophies();
    // Follows from the id, so that a driver's lead is the same in each race of the cup.
    const auto madeUpLead = [](const CupCompetitorData& row) {
        return LeastLead + static_cast<int>(std::hash<std::string>()(row.UserID) % (MostLead - LeastLead));
    };
    const auto trophiesOf = [&](const CupCompetitorData& row) {
        if (row.UserID == player.Profile.Id) return own;
        if (const std::optional<int> lead = RivalsManager::Instance().LeadOf(row.UserID))
            return std::max(0, own + *lead);
        // Trophies are made up for a new driver, and for one whom the player has left far behind since the last cup.
        const bool keepsUp = row.KeptTrophies >= std::max(0, own + LeastLead);
        return keepsUp ? row.KeptTrophies : std::max(0, own + madeUpLead(row));
    };
    CupRows& rows = ActiveCupData->CupStandings;
    for (const auto& row : rows) row->CarTrophies = trophiesOf(*row);
    SortRows<TotalTrophyComparer>(rows);
    return rows;
}

void CupManager::UpdateCupStandings(const CupRows& results) {
    for (const auto& result : results) {
        if (const auto row = GetCupCompetitor(result->UserID))
            row->CupTrophies += result->TrophyGain;
        else
            LogError("Competitor with id: " + result->UserID + " Was not found in Cupstandings");
    }
    SortRows<CupCompetitorDataComparer>(ActiveCupData->CupStandings);
}

CupRows CupManager::ReturnProjectedCupStandings(const CupRows& results) const {
    CupRows rows;
    for (const auto& row : ActiveCupData->CupStandings) {
        rows.push_back(row->ShallowCopy());
        for (const auto& result : results)
            if (result->UserID == row->UserID) rows.back()->CupTrophies += result->TrophyGain;
    }
    SortRows<CupCompetitorDataComparer>(rows);
    return rows;
}

// An online race is a cup by itself, so its gains are written into the results as the cup's trophies.
const CupRows& CupManager::ReturnProjectedMultiplayerStandings(const CupRows& results) const {
    for (const auto& result : results) result->CupTrophies = result->TrophyGain;
    return results;
}

void CupManager::UpdateCupProgress(const RaceObject& race) {
    std::vector<std::string>& remaining = ActiveCupData->RemainingRaceIDs;
    const auto done = std::find(remaining.begin(), remaining.end(), race.RaceInfo.TrackData.Id);
    if (done != remaining.end()) remaining.erase(done);
    CupRacesDone = remaining.empty();
    if (CupRacesDone)
        FinishCup(race);
    else
        SelectRace();
    EncryptAndSaveCupData();
    ServicesController::PlayerDataService().UpdateProgression();  // also saves the race's statistics
}

// From 0; -1 when he is missing.
static int PlaceOfPlayer(const RaceObject& race) {
    const auto& order = race.Results.FinalPositions;
    for (std::size_t i = 0; i < order.size(); ++i)
        if (dynamic_cast<const PlayerCar*>(order[i]->Competitor())) return static_cast<int>(i);
    return -1;
}

int CupManager::PlaceInStandings() const {
    const CupRows& rows = ActiveCupData->CupStandings;
    const auto own = std::find_if(rows.begin(), rows.end(),
                                  [](const auto& row) { return row->UserID == PlayerData::Self->Profile.Id; });
    return own == rows.end() ? 0 : static_cast<int>(own - rows.begin());
}

static void CountCup(const RacingLeague& league, bool won) {
    LeagueStat finished(league.StatId);
    finished.CupsFinished = 1;
    finished.CupsWon = won;
    StatsManager::Instance().UpdateStat(finished);
}

void CupManager::FinishCup(const RaceObject& race) {
    StatsManager& stats = StatsManager::Instance();
    for (const char* tutorial : {StatIds::TUTORIAL_CONTROLS_COMPLETE, StatIds::TUTORIAL_CUP_COMPLETE})
        if (!stats.IsCompleted(tutorial)) stats.UpdateStat(CompletableStat(tutorial, 1));

    SortRows<CupCompetitorDataComparer>(ActiveCupData->CupStandings);
    // A cup of several races is won by its standings, for which the rewards were announced.
    const int place = ActiveCupData->CupTracks.size() > 1 ? PlaceInStandings() : PlaceOfPlayer(race);
    CountCup(*ActiveLeague, place == 0);

    CupFinished = true;  // until the menu has shown the rewards
    // The rivals' strength follows the standings, also after a single race.
    CupPay::SetCupDifficult(*ActiveLeague, PlaceInStandings() == 0);
    const auto row = GetCupCompetitor(PlayerData::Self->Profile.Id);
    // Only a race that nobody has driven lacks the player: there he counts as the first.
    LastReward = CupReward{std::max(place, 0)};
    LastReward->CardsOf = PlayerData::Self->PlayerBuilds.ActiveCar().Id;
    if (place == 0) LastReward->Cards = Leagues::WinCrate(*ActiveLeague, LastReward->CardsOf);
    LastReward->Trophies = CupPay::GivePlayerTrophies(*ActiveLeague, row ? row->CupTrophies : 0);  // saves the record
    for (const auto& rival : ActiveCupData->CupStandings)
        RivalsManager::Instance().Pay(rival->UserID, rival->CupTrophies);

    BeginCup(ActiveLeague->Id);  // the next one
    EffectiveRewardsMultiplier = 1;
    CupPay::PayPoints(*LastReward, EffectiveRewardsMultiplier);
}

void CupManager::PayOnlineRace(int place, bool hasWon, int trophies) {
    CountCup(*ActiveLeague, hasWon);
    CupPay::SetCupDifficult(*ActiveLeague, hasWon);
    LastReward = CupReward{place};
    LastReward->Trophies = CupPay::GivePlayerTrophies(*ActiveLeague, trophies);
    EffectiveRewardsMultiplier = 1;
    CupPay::PayPoints(*LastReward, EffectiveRewardsMultiplier);
}

void CupManager::SetRewardsMultiplier(int multiplier) {
    const int missing = multiplier - EffectiveRewardsMultiplier;
    if (!LastReward || missing <= 0) return;
    EffectiveRewardsMultiplier = multiplier;
    CupPay::PayPoints(*LastReward, missing);
}

void CupManager::UpdatePlayerCar() {
    const PlayerProfile& profile = PlayerData::Self->Profile;
    const auto row = GetCupCompetitor(profile.Id);
    if (!row) return;
    row->CarName = PlayerData::Self->PlayerBuilds.ActiveCar().Name();
    row->Name = CompetitorData::NameOf(*PlayerData::Self);
    row->Clan = PlayerData::Self->TeamInfo.TeamName;
    row->Avatar = profile.Avatar;
    row->VIP = profile.IsVIP;
}

void CupManager::UpdateVIPFlag() {
    const PlayerProfile& profile = PlayerData::Self->Profile;
    for (const auto& cup : ActiveCupList)
        for (const auto& row : cup->CupStandings)
            if (row->UserID == profile.Id) row->VIP = profile.IsVIP;
}

}  // namespace vexa
