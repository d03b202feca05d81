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

void CupManager::Initialize(const std::string& leagueId) {
    EffectiveRewardsMultiplier = 1;
    LastReward.reset();
    // The game may have restarted itself in another player's garage. Then the cups of the player before are still here.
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

// Makes the league's stored cup the active one. Returns false when there is none, or when it can't go on: then a new
// cup has to begin.
bool CupManager::GoOnWithStoredCup(const std::string& leagueId) {
    _pool.InitializeAvailableCups(leagueId);
    SetActiveLeague(leagueId);
    const auto stored = std::find_if(ActiveCupList.begin(), ActiveCupList.end(),
                                     [&](const auto& cup) { return cup->LeagueID == leagueId; });
    if (stored == ActiveCupList.end()) return false;
    ActiveCupData = *stored;

    // The cup may have been stored by an older game, or for another player.
    const CupConfigDTO* config = CupPool::FindCup(leagueId, ActiveCupData->Id);
    const auto drivers = static_cast<int>(ActiveCupData->CupStandings.size());
    const bool isPlayerIn = GetCupCompetitor(PlayerData::Self->Profile.Id) != nullptr;
    if (!config || !isPlayerIn || drivers > EnvironmentSettings::Active().CarsPerRace) return false;
    const std::vector<std::string>& remaining = ActiveCupData->RemainingRaceIDs;
    const bool hasNextTrack = !remaining.empty() && std::ranges::find(config->Tracks, remaining.front(),
                                                                      &CupTrackConfigDTO::Id) != config->Tracks.end();
    if (!hasNextTrack) return false;

    CurrentCupInfo = *config;
    for (const auto& opponent : ActiveCupData->CupOpponentGhosts) {
        const bool hasCar = opponent->Build.Car && opponent->Build.Car->BaseCarValues();
        if (!hasCar) opponent->Build = ActiveLeague->DefaultLeagueBuild;
    }
    // The cup's tracks aren't stored. A new player's first cup is raced on all tracks of its configuration. Any other
    // cup has a single race, on the track that is still remaining.
    ActiveCupData->CupTracks.clear();
    for (const CupTrackConfigDTO& track : config->Tracks)
        if (CupPool::IsFirstCup(*config) || track.Id == remaining.front())
            ActiveCupData->CupTracks.push_back(CatalogTrack(track.Id));
    CupRaces = MakeCupRaces(*ActiveCupData, CurrentCupInfo);
    for (const auto& race : CupRaces)
        race->RaceInfo.Completed = std::ranges::find(remaining, race->RaceInfo.TrackData.Id) == remaining.end();
    SelectRace();
    return true;
}

void CupManager::SetActiveCup(const std::string& leagueId) { BeginCup(leagueId); }

void CupManager::SetActiveTrack(const std::string& trackId) {
    Require(ActiveLeague, "a league is chosen before its track");
    BeginCup(ActiveLeague->Id, trackId);
}

void CupManager::SetActiveLeague(const std::string& leagueId) { ActiveLeague = &MasterCatalog::GetLeague(leagueId); }

void CupManager::BeginCup(const std::string& leagueId, const std::string& trackId) {
    _pool.InitializeAvailableCups(leagueId);
    SetActiveLeague(leagueId);
    const auto before = ActiveCupData;
    ActiveCupData = std::make_shared<CupData>();
    ActiveCupData->LeagueID = leagueId;
    CupRacesDone = false;

    const bool isNewPlayer = !StatsManager::Instance().IsCompleted(StatIds::TUTORIAL_CONTROLS_COMPLETE);
    if (isNewPlayer && trackId.empty())
        ChooseFirstCup();
    else
        ChooseTrack(trackId);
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

// The first cup of a new player has several races.
void CupManager::ChooseFirstCup() {
    // There are two such cups, to compare how players like them. The server's setting chooses: -1 or no setting stands
    // for the first one, any other number for the second.
    const auto setting = GameConfig::RemoteSetting("TutorialCupABTest");
    const bool isSecondWanted = setting && *setting != -1;
    CurrentCupInfo = CupPool::CupsOf(ActiveCupData->LeagueID).at(isSecondWanted ? 1 : 0);
    for (const CupTrackConfigDTO& track : CurrentCupInfo->Tracks)
        ActiveCupData->CupTracks.push_back(CatalogTrack(track.Id));
}

// Any other cup has one race: on the track `trackId` or, if the catalog lacks it, on one that the game picks.
void CupManager::ChooseTrack(const std::string& trackId) {
    CurrentCupInfo = _pool.PickCupFromPool(ActiveCupData->LeagueID);
    nextTrack = MasterCatalog::TrackExists(trackId) ? CatalogTrack(trackId) : DrawTrack(*ActiveLeague, CurrentCupInfo);
    ActiveCupData->CupTracks = {*nextTrack};
}

// Lists the opponents and the player. `before` is the previous cup. If it was in the same league, its opponents who
// drive again keep the trophies that they had at its end.
void CupManager::MakeStandings(const CupData* before) {
    CupRows& rows = ActiveCupData->CupStandings;
    for (const auto& opponent : ActiveCupData->CupOpponentGhosts)
        if (!GetCupCompetitor(opponent->UserId)) rows.push_back(std::make_shared<CupCompetitorData>(*opponent));
    if (!GetCupCompetitor(PlayerData::Self->Profile.Id))
        rows.push_back(std::make_shared<CupCompetitorData>(*PlayerData::Self));
    if (!before || before->LeagueID != ActiveCupData->LeagueID) return;
    const bool isOwnCup = std::ranges::any_of(
        before->CupStandings, [](const auto& row) { return row->UserID == PlayerData::Self->Profile.Id; });
    if (!isOwnCup) return;  // the device has changed to another player's garage
    for (const auto& known : before->CupStandings)
        if (const auto row = GetCupCompetitor(known->UserID))
            row->KeptTrophies = known->CarTrophies + known->CupTrophies;
}

// Makes the race on the next of the remaining tracks the active one.
void CupManager::SelectRace() {
    const std::string& next = ActiveCupData->RemainingRaceIDs.front();
    const auto race = std::find_if(CupRaces.begin(), CupRaces.end(),
                                   [&](const auto& candidate) { return candidate->RaceInfo.TrackData.Id == next; });
    ActiveRace = race == CupRaces.end() ? CupRaces.front() : *race;
    if (MainController* main = MainController::Instance()) main->ActiveRaceObject = ActiveRace;
    Initialized = true;
}

void CupManager::EncryptAndSaveCupData() const { CupStorage::Write(CUP_DATA, ToJson(ActiveCupList)); }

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

// The trophies with which an opponent is shown before a race. `own` are those that the player has won in his car.
static int TrophiesOfOpponent(const CupCompetitorData& opponent, int own) {
    // The player's rivals climb the career with him, and some of them drive in his cups. Their trophies are known.
    if (const std::optional<int> lead = RivalsManager::Instance().LeadOf(opponent.UserID))
        return std::max(0, own + *lead);

    // Any other opponent may get a lead over the player, in trophies. With a lead below 0 he is behind the player.
    static constexpr int LeastLead = -160, MostLead = 240;
    // KeptTrophies is what the opponent had at the end of the previous cup, or -1 when he didn't drive in that cup. He
    // keeps these trophies, unless the player has left him far behind.
    const bool keepsUp = opponent.KeptTrophies >= std::max(0, own + LeastLead);
    if (keepsUp) return opponent.KeptTrophies;
    // The lead follows from the opponent's id, so that it is the same in each race of the cup.
    const std::size_t number = std::hash<std::string>()(opponent.UserID);
    const int lead = LeastLead + static_cast<int>(number % (MostLead - LeastLead));
    return std::max(0, own + lead);
}

const CupRows& CupManager::LineUp() {
    const PlayerData& player = *PlayerData::Self;
    const int own = player.ActiveCarTrophies();
    CupRows& rows = ActiveCupData->CupStandings;
    for (const auto& row : rows)
        row->CarTrophies = row->UserID == player.Profile.Id ? own : TrophiesOfOpponent(*row, own);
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

const CupRows& CupManager::ReturnProjectedMultiplayerStandings(const CupRows& results) const {
    for (const auto& result : results) result->CupTrophies = result->TrophyGain;
    return results;
}

std::shared_ptr<CupCompetitorData> CupManager::GetCupCompetitor(const std::string& userId) const {
    if (ActiveCupData)
        for (const auto& row : ActiveCupData->CupStandings)
            if (row->UserID == userId) return row;
    return nullptr;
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

static void CompleteFirstCup() {
    StatsManager& stats = StatsManager::Instance();
    for (const char* tutorial : {StatIds::TUTORIAL_CONTROLS_COMPLETE, StatIds::TUTORIAL_CUP_COMPLETE})
        if (!stats.IsCompleted(tutorial)) stats.UpdateStat(CompletableStat(tutorial, 1));
}

static void CountCup(const RacingLeague& league, bool won) {
    LeagueStat finished(league.StatId);
    finished.CupsFinished = 1;
    finished.CupsWon = won;
    StatsManager::Instance().UpdateStat(finished);
}

// The player's place in the standings, from 0; also 0 when he is missing.
int CupManager::PlaceInStandings() const {
    const CupRows& rows = ActiveCupData->CupStandings;
    const auto own = std::find_if(rows.begin(), rows.end(),
                                  [](const auto& row) { return row->UserID == PlayerData::Self->Profile.Id; });
    return own == rows.end() ? 0 : static_cast<int>(own - rows.begin());
}

// The player's place in a race, from 0; nothing when nobody has driven it, as in tests of cups.
static std::optional<int> PlaceInRace(const RaceObject& race) {
    const auto& order = race.Results.FinalPositions;
    for (std::size_t i = 0; i < order.size(); ++i)
        if (dynamic_cast<const PlayerCar*>(order[i]->Competitor())) return static_cast<int>(i);
    return std::nullopt;
}

// Pays the player for the active cup, whose last race this was, and begins the next cup.
void CupManager::FinishCup(const RaceObject& race) {
    CompleteFirstCup();  // changes nothing after a later cup
    SortRows<CupCompetitorDataComparer>(ActiveCupData->CupStandings);
    const int placeInStandings = PlaceInStandings();
    // A cup of several races is decided by its standings. A cup of one race is decided by the finish of that race.
    const bool hasOneRace = ActiveCupData->CupTracks.size() <= 1;
    const std::optional<int> place = hasOneRace ? PlaceInRace(race) : placeInStandings;
    const bool isWon = place == 0;
    CountCup(*ActiveLeague, isWon);
    // A player who leads the standings gets stronger opponents in the next cup. After a cup of one race, the winner of
    // the race leads the standings, because he has gained the most trophies.
    const bool leadsStandings = placeInStandings == 0;
    CupPay::SetCupDifficult(*ActiveLeague, leadsStandings);
    CupFinished = true;  // until the player is back in the menu

    LastReward = CupReward{place.value_or(0)};
    LastReward->CardsOf = PlayerData::Self->PlayerBuilds.ActiveCar().Id;
    if (isWon) LastReward->Cards = Leagues::WinCrate(*ActiveLeague, LastReward->CardsOf);
    const auto own = GetCupCompetitor(PlayerData::Self->Profile.Id);
    LastReward->Trophies = CupPay::GivePlayerTrophies(*ActiveLeague, own ? own->CupTrophies : 0);  // saves the record
    for (const auto& row : ActiveCupData->CupStandings)
        RivalsManager::Instance().Pay(row->UserID, row->CupTrophies);  // nothing to those who aren't rivals

    BeginCup(ActiveLeague->Id);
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
    const int unpaidTimes = multiplier - EffectiveRewardsMultiplier;
    if (!LastReward || unpaidTimes <= 0) return;
    EffectiveRewardsMultiplier = multiplier;
    CupPay::PayPoints(*LastReward, unpaidTimes);
}

}  // namespace vexa
