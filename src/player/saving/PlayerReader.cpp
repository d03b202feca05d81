#include "player/saving/PlayerReader.h"

#include <algorithm>

#include "backend/ContentVersionConstants.h"
#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Preferences.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "player/record/PlayerDataMigrationManager.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "player/saving/KeptRecord.h"
#include "player/saving/PlayerDataService.h"
#include "protocol/RecordWords.h"
#include "protocol/SavedRecord.h"

namespace vexa {

std::shared_ptr<PlayerData> PlayerReader::MakeNew(const PlayerDTO& record) const {
    const PlayerDataParser parser;
    const auto authored = PlayerDataService::ReadTemplate(_newPlayerFile);
    // Written and read again, the template is exactly what the player's next login will bring.
    auto player = parser.ParsePlayerData(parser.CompressPlayerData(*authored));
    const PlayerProfileDTO profile = record.Profile.value_or(PlayerProfileDTO());
    player->Profile = {.Id = record.Id,
                       .Name = profile.Name,
                       .CountryCode = profile.CountryCode,
                       .Avatar = profile.Avatar,
                       .IsCheater = false,
                       .IsVIP = profile.IsVIP,
                       .ShortId = profile.ShortId};
    player->Mailbox = record.Messages.value_or(MailboxWrapperDTO());
    player->Account = *record.Account;  // never empty: a record without an account doesn't get this far

    player->RewardTracks = std::make_shared<Vexa2RewardTracks>();
    player->RewardTracks->InitializeCareerTrack();
    player->RewardTracks->InitializeLoginTrack();
    player->RewardTracks->InitializeVIPLoginTrack();
    // ResetTrack reads the statistics to choose objectives. Then the statistics begin again, with these objectives.
    StatsManager::Instance().Initialize(Statistics(), nullptr);
    player->RewardTracks->DailyObjectives->ResetTrack();
    player->PlayerStatistics = StatsManager::Instance().Initialize(Statistics(), player->RewardTracks->DailyObjectives);
    player->PlayerStatistics->CarsUnlocked.Amount = static_cast<float>(player->Inventory.CarDatas.size());
    for (const Currency& currency : player->Wallet.Currencies)
        if (currency.Id == Gval::CURRENCY_SOFT)
            player->PlayerStatistics->CoinsEarned.Amount = static_cast<float>(currency.Amount);

    const std::string league(Constants::LEAGUE_STREET);
    player->Progression.LeaguesProgression.push_back(
        {.Id = league, .DifficultyMultiplier = GameConfig::InitialDifficulty(league)});
    // The count of commercial breaks begins.
    const double start = GameConfig::Economy.InterstitialQueueStartIndex;
    if (PlayerModifier* breaks = player->Progression.GetModifier(Constants::MODIFIER_INTERSTITIAL_PROGRESS))
        breaks->Value = start;
    else
        player->Progression.Modifiers.push_back({std::string(Constants::MODIFIER_INTERSTITIAL_PROGRESS), start});
    return player;
}

// Writes a damaged record to a file, without the player's login, so that somebody may mend it by hand.
static std::filesystem::path WriteAside(Json record) {
    record.Remove(RecordWords::AuthenticationData);
    if (Json account = record[RecordWords::Account]; account.IsObject()) {
        account.Remove(RecordWords::Password);
        record.Set(RecordWords::Account, std::move(account));
    }
    record.Remove(LastCopy);  // an earlier state of the whole record, which the server has sent along
    std::filesystem::path file =
        Files::Data() / ("unreadable-record-" + std::to_string(TimeUtils::CurrentTime()) + ".json");
    constexpr bool Indented = true;
    if (LastingFile::Write(file, record.Text(Indented))) LogWarning("The record as it was is kept in " + file.string());
    return file;
}

static std::shared_ptr<Vexa2RewardTracks> ReadRewardTracks(const std::string& text, int trophies, Problems& lost) {
    const auto stored = FromJson<TrackProgressions>(ParseJson(text).Value);
    auto tracks = std::make_shared<Vexa2RewardTracks>(stored);
    if (stored.Progressions.empty()) {
        LogError("The player's reward tracks can't be read and begin again");
        lost.emplace_back("reward tracks");
    }
    CareerRewardTrack& career = tracks->CareerTrack;
    const bool hasProgress =
        std::ranges::count(stored.Progressions, career.ProgressData.Id, &RewardTrackProgressData::Id) > 0;
    // The record has no progress on this track when the record was damaged, or when an update of the game has replaced
    // the track. Then the steps that the player has reached count as claimed, so that no reward is given twice.
    if (!hasProgress) career.MarkReachedAsClaimed(trophies);
    return tracks;
}

// When the statistics can't be read, they begin anew. A player with trophies needn't repeat the tutorials then.
static std::shared_ptr<Statistics> StatisticsOf(const JSONData& texts,
                                                const std::shared_ptr<DailyObjectives>& objectives, int trophies,
                                                Problems& lost) {
    StatsManager& manager = StatsManager::Instance();
    try {
        if (!texts.PlayerStats) throw std::runtime_error("The player's record has no statistics");
        return manager.Initialize(*texts.PlayerStats, objectives);
    } catch (const std::exception& why) {
        LogError(why.what());
    }
    lost.emplace_back("statistics");
    auto fresh = manager.Initialize(Statistics(), objectives);
    if (trophies > 0) PlayerDataMigrationManager::SkipTutorials(*fresh);
    return fresh;
}

static bool CanRace(const std::shared_ptr<InventoryCarData>& car) {
    return car && car->IsUnlocked() && car->BaseCarValues();
}

// A build is a car with its parts. The player has one for each league.
void PlayerReader::KeepBuildsWithCars(std::vector<std::shared_ptr<CarPartBuild>>& builds) {
    for (const auto& build : std::exchange(builds, {})) {
        if (!build->Car) continue;  // the record lacks its car, or the car can't be read
        const bool isInCatalog = build->Car->BaseCarValues();
        if (!isInCatalog) {
            // The build waits for a version of the game that has its car. It is saved at the end of the list.
            BuildsOfUnknownCars.push_back(PlayerDataParser().CompressCarPartBuild(*build));
            continue;
        }
        // A build that has waited for its car replaces the build that the player has used in the meantime.
        const auto isOfLeague = [&](const auto& other) { return other->LeagueId == build->LeagueId; };
        const auto usedInMeantime = std::ranges::find_if(builds, isOfLeague);
        if (usedInMeantime == builds.end())
            builds.push_back(build);
        else
            *usedInMeantime = build;
    }
}

void PlayerReader::MendBuilds(PlayerData& player) {
    auto& builds = player.PlayerBuilds.PlayerCarBuilds;
    std::vector<std::shared_ptr<InventoryPartData>> firstParts;  // of the first build, which may be taken out below
    if (!builds.empty()) firstParts = builds.front()->Parts;
    KeepBuildsWithCars(builds);
    if (!builds.empty()) return;
    // No build is left. The player gets one with his best car and the parts of his first build.
    auto& cars = player.Inventory.CarDatas;
    if (std::ranges::none_of(cars, &CanRace)) {  // then he gets a new player's car
        const auto starter = PlayerDataService::ReadTemplate(_newPlayerFile);
        const std::shared_ptr<InventoryCarData>& first = starter->Inventory.CarDatas[0];
        std::erase_if(cars, [&](const auto& car) { return car->Id == first->Id; });
        cars.push_back(first);
    }
    const auto trophies = [](const auto& car) { return CanRace(car) ? car->Trophies : -1; };
    const std::shared_ptr<InventoryCarData> best = *std::ranges::max_element(cars, {}, trophies);
    builds.push_back(std::make_shared<CarPartBuild>(best->BaseData()->League->Id, best, firstParts));
}

std::shared_ptr<PlayerData> PlayerReader::ReadKnown(const LoginRecord& login) {
    for (const Problems* damages : {&login.WrongKinds, &login.Repairs.Mended})
        for (const std::string& damage : *damages) LogError("The server's record of the player isn't whole: " + damage);
    const PlayerDTO& record = login.Record;
    Problems leftOut;                    // single entries that can't be read, for example one car
    Problems lost = login.Repairs.Lost;  // parts of the record that couldn't be mended
    if (!record.Inventory || !record.Progression || !record.Wallet) lost.emplace_back("a whole part");
    auto player = PlayerDataParser().ParsePlayerData(record, &leftOut);
    const JSONData texts = record.JSONData.value_or(JSONData());
    const int trophies = player->Progression.CareerTrophies;
    player->RewardTracks = ReadRewardTracks(texts.RewardTracks.value_or(""), trophies, lost);
    player->PlayerStatistics = StatisticsOf(texts, player->RewardTracks->DailyObjectives, trophies, lost);
    PlayerDataMigrationManager().Migrate(*player, record.ContentVersion);
    MendBuilds(*player);
    for (const auto& build : player->PlayerBuilds.PlayerCarBuilds) build->DropStrangeParts();
    ReportDamages(login, leftOut, lost);
    return player;
}

void PlayerReader::ReportDamages(const LoginRecord& login, const Problems& leftOut, const Problems& lost) {
    const Problems& mended = login.Repairs.Mended;
    const bool isWhole = login.WrongKinds.empty() && mended.empty() && leftOut.empty() && lost.empty();
    if (isWhole) return;
    HasChanged = true;
    const bool hasAnswer = !login.Answer.IsNull();  // only right after a login
    const std::filesystem::path file = WriteAside(hasAnswer ? login.Answer : ToJson(login.Record, JsonStyle::Wire));
    // `leftOut` may name entries that aren't lost: when the mending has added a good copy of an unreadable car, the
    // unreadable one is still there. One such copy is assumed for each mended part of the record.
    const std::size_t assumedCopies = mended.size();
    const bool areEntriesLost = leftOut.size() > assumedCopies;
    if (areEntriesLost || !lost.empty()) KeptRecord::NoteLoss(file);
}

// Lets a developer start at any stage of the tutorial.
static void DebugTutorial(Statistics& statistics) {
    if (!EnvironmentSettings::Active().DebugTutorial || Preferences::GetInt("TUTORIAL_DEBUG_ON") != 1) return;
    for (CompletableStat* tutorial : {&statistics.TutorialControlsComplete, &statistics.TutorialCupComplete,
                                      &statistics.TutorialChestOpeningComplete, &statistics.TutorialPartInstallComplete,
                                      &statistics.TutorialCareerPathComplete, &statistics.TutorialPartUpgradeComplete,
                                      &statistics.TutorialChestCycleComplete, &statistics.AllTutorialsComplete,
                                      &statistics.TutorialPlayerProfile, &statistics.TutorialLeagueUnlocking})
        tutorial->Completed = Preferences::GetInt(tutorial->Id) == 1;
    statistics.TutorialRacesFinished.Amount =
        static_cast<float>(Preferences::GetInt(statistics.TutorialRacesFinished.Id));
    Preferences::Set("TUTORIAL_DEBUG_ON", 0);
}

// Gives the player the flag of his desktop's country, if the game has it.
static void HoistFlag(PlayerProfile& profile) {
    const std::string& home = PlayerData::HomeCountry;
    if (!home.empty() && MasterCatalog::SpriteCatalog().HasFlag(home)) profile.CountryCode = home;
}

std::shared_ptr<PlayerData> PlayerReader::Read(const LoginRecord& login) {
    const bool isNew = login.Record.NewPlayer;
    auto player = isNew ? MakeNew(login.Record) : ReadKnown(login);
    const std::string countryBefore = player->Profile.CountryCode;
    HoistFlag(player->Profile);
    const bool hasNewFlag = player->Profile.CountryCode != countryBefore;
    const bool isOfOtherVersion = login.Record.ContentVersion != ContentVersionConstants::PlayerDataContentVersion;
    HasChanged |= isNew || hasNewFlag || isOfOtherVersion;
    DebugTutorial(*player->PlayerStatistics);
    return player;
}

}  // namespace vexa
