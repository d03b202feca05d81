#include "player/saving/PlayerDataServiceClient.h"

#include <algorithm>

#include "backend/ContentVersionConstants.h"
#include "backend/GameConfig.h"
#include "backend/Logins.h"
#include "backend/ServerAPI.h"
#include "core/popups/PopupNotification.h"
#include "core/values/Constants.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Localization.h"
#include "engine/base/Preferences.h"
#include "engine/base/RunningTime.h"
#include "gamedata/RacingLeague.h"
#include "player/record/PlayerDataMigrationManager.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"

namespace vexa {

static const RegisterComponent<PlayerDataServiceClient> registered("PlayerDataServiceClient");

Signal<> PlayerDataServiceClient::OnPlayerLogin;

static constexpr double SecondsBetweenTries = 1;
static constexpr double LongestOutdated = 1;  // seconds until the device keeps a change

enum Member : unsigned {
    Progression = 1,
    Stats = 2,
    LootBoxes = 4,
    Money = 8,
    Tracks = 16,
    Profile = 32,
    Team = 64,
    NoTeam = 128,
    Everything = 256,
};

void PlayerDataServiceClient::Login(std::function<void()>) {
    const Ref<PlayerDataServiceClient> self = this;
    const std::string playedHere = KeptRecord::WhoPlayedHere();
    ServerAPI::PlayerAPI::Login(
        [self](const Result<PlayerDTO>& result) {
            if (self) self->LoginCallback(result);
        },
        playedHere.empty() ? OrvelHTTPManager::PlayerId() : playedHere);
}

// The start goes on when he has read it; false when nothing can show it.
static bool ShowLockedOut(bool goesOn) {
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = Localization::Translate("Popup/Backend/Locked Title");
    content.Message =
        Localization::Translate(goesOn ? "Popup/Backend/Locked Copy Description" : "Popup/Backend/Locked Description");
    content.AcknowledgementAction = [] { PlayerDataServiceClient::OnPlayerLogin(); };
    return ShowPopupNotification(std::move(content), PopupPriority::Error);
}

void PlayerDataServiceClient::LoginCallback(const Result<PlayerDTO>& result) {
    if (result.Error) {
        Log("Login " + result.Error->Message);
        return;
    }
    const PlayerDTO& answer = result.Data;
    if (answer.Id.empty() || !answer.AuthenticationData || !answer.Account)
        throw std::runtime_error("the login answer names no account");
    Logins::Use(answer.Id, answer.Account->Password);
    OrvelHTTPManager::AuthenticationToken = answer.AuthenticationData->Token;
    _downloaded = answer;
    _wrongKinds = result.Unreadable;
    _answer = result.Answer;
    _mending = {};
    _waiting.clear();
    _hasTakenKept = _kept.TakeInto(_downloaded, _answer, _mending);
    for (const Problems& found : {_mending.Mended, _mending.Lost})
        _wrongKinds.insert(_wrongKinds.end(), found.begin(), found.end());
    _runsBefore = _downloaded.History();
    _saves = CountSaves(_runsBefore);
    if (!answer.AuthenticationData->IsLockedOut || !ShowLockedOut(_hasTakenKept)) OnPlayerLogin();
}

void PlayerDataServiceClient::KeepHere() { _kept.Keep(Whole(_saves + (_unsaved ? 1 : 0))); }

PlayerDataService::Record PlayerDataServiceClient::ParseDownloadedPlayerDataDTO() {
    Record player = ParsePlayerData(_downloaded);
    _wrongKinds.clear();
    _answer = {};
    if (std::exchange(_hasTakenKept, false)) SavePlayerData(player);
    return player;
}

void PlayerDataServiceClient::OnCreated() {
    OrvelHTTPManager::OnRecordRefused.Add(this, [this] {
        if (!_onTheWay || std::exchange(_isRefused, true)) return;
        _kept.SetAside(Whole(_saves));
    });
    OrvelHTTPManager::OnCallsLost.Add(this, [this] {
        if (!_onTheWay) return;
        _unsaved |= std::exchange(_onTheWay, 0);
        _nextTry = Time::UnscaledNow() + SecondsBetweenTries;
    });
}

void PlayerDataServiceClient::Save(const Record& playerData, Members members) {
    if (!playerData) return;
    if (_kept.IsNewest()) _outdatedSince = RunningTime::Now();
    _player = playerData;
    _unsaved |= members;
    _kept.Outdate();
}

void PlayerDataServiceClient::SavePlayerData(Record playerData, OnSuccess, OnError) { Save(playerData, Everything); }
void PlayerDataServiceClient::UpdateWallet() { Save(PlayerData::Self, Progression | Stats | Money); }
void PlayerDataServiceClient::UpdateLootBoxes() { Save(PlayerData::Self, Progression | Stats | LootBoxes); }
void PlayerDataServiceClient::UpdateProgression() { Save(PlayerData::Self, Progression | Stats); }
void PlayerDataServiceClient::UpdateRewardTracks() { Save(PlayerData::Self, Progression | Stats | Money | Tracks); }
void PlayerDataServiceClient::UpdatePlayerPublicInformation(Record playerData) { Save(playerData, Profile); }
void PlayerDataServiceClient::UpdatePlayerTeamInformation(Record playerData) {
    _unsaved &= ~NoTeam;
    Save(playerData, Team | Stats);
}
void PlayerDataServiceClient::ClearPlayerTeamInformation(Record playerData) { Save(playerData, Team | NoTeam | Stats); }

void PlayerDataServiceClient::KeepNow() { _outdatedSince = -LongestOutdated - 1; }

PlayerDTO PlayerDataServiceClient::Whole(int save) const {
    PlayerDTO record = PlayerDataParser().CompressPlayerData(*_player);
    record.Setups->CarBuilds.insert(record.Setups->CarBuilds.end(), _waiting.begin(), _waiting.end());
    record.ContentVersion = ContentVersionConstants::PlayerDataContentVersion;
    record.Writer = _writer;
    record.Runs = WithSave(_runsBefore, _writer, save);
    return record;
}

PlayerDTO PlayerDataServiceClient::Part(PlayerDTO body, Members members) {
    if (members & NoTeam) body.TeamInformation->TeamId = body.TeamInformation->TeamName = "";
    if (members & Everything) return body;

    body.Inventory.reset();
    body.Setups.reset();
    body.TeamInformation->TeamInvitations.reset();
    if (!(members & Progression)) body.Progression.reset();
    if (!(members & Profile)) body.Profile.reset();
    if (!(members & Team)) body.TeamInformation.reset();
    if (!(members & (Money | LootBoxes))) body.Wallet.reset();
    if (!(members & Money) && body.Wallet) {
        body.Wallet->Currencies.reset();
        body.Wallet->Boxes.reset();
    }
    if (!(members & Tracks)) body.JSONData->RewardTracks.reset();
    if (!(members & Stats)) body.JSONData.reset();
    return body;
}

void PlayerDataServiceClient::OnLateFrame() {
    if (_isRefused) return;
    const OrvelHTTPManager* client = OrvelHTTPManager::Instance();
    // A server that comes back may hold an older record, of which a part wouldn't make the present one.
    const bool isCutOff = client && client->IsCutOff();
    if (std::exchange(_wasCutOff, isCutOff) && !isCutOff) Save(PlayerData::Self, Everything);
    const bool isLate = !_kept.IsNewest() && RunningTime::Now() > _outdatedSince + LongestOutdated;
    if (isLate && _kept.MayKeep()) KeepHere();
    KeptRecord::TellTrouble();
    if (!_unsaved || _onTheWay || Time::UnscaledNow() < _nextTry) return;
    _onTheWay = std::exchange(_unsaved, 0);
    const PlayerDTO whole = Whole(++_saves);
    _kept.Send(whole);
    PlayerDTO body = Part(whole, _onTheWay);
    const Ref<PlayerDataServiceClient> self = this;
    ServerAPI::PlayerAPI::SyncPlayer(
        [self](const Result<PlayerDTO>& result) {
            if (!self) return;
            const bool wasPart = !(std::exchange(self->_onTheWay, 0) & Everything);
            // The server goes on from an older record, with which this part doesn't go.
            if (wasPart && !result.Data.Runs)
                self->Save(self->_player, Everything);
            else
                self->_kept.Arrive();
        },
        body);
}

void PlayerDataServiceClient::OnDestroyed() {
    OrvelHTTPManager::OnCallsLost.RemoveOwner(this);
    OrvelHTTPManager::OnRecordRefused.RemoveOwner(this);
    _unsaved |= std::exchange(_onTheWay, 0);
    OrvelHTTPManager* client = OrvelHTTPManager::Instance();
    if (_isRefused) return;
    if (!_kept.IsNewest()) KeepHere();
    if (!_unsaved || !client) return;
    client->PostAndWait(ServerAPI::SYNC_PLAYER, Part(Whole(++_saves), _unsaved));
}

PlayerDataService::Record PlayerDataServiceClient::SetUpNewPlayer(const PlayerDTO& answer) const {
    const EnvironmentSetting& settings = EnvironmentSettings::Active();
    const PlayerDataParser parser;
    const Record authored =
        ReadTemplate(settings.UseOverridePlayerDataAsset ? OverridePlayerDataAsset : DefaultPlayerDataAsset);
    // Through the server's form, so that the record starts exactly as it will come back.
    Record player = parser.ParsePlayerData(parser.CompressPlayerData(*authored));
    const PlayerProfileDTO profile = answer.Profile.value_or(PlayerProfileDTO());
    player->Profile = {.Id = answer.Id,
                       .Name = profile.Name,
                       .CountryCode = profile.CountryCode,
                       .Avatar = profile.Avatar,
                       .IsCheater = false,
                       .IsVIP = profile.IsVIP,
                       .ShortId = profile.ShortId};
    player->Mailbox = answer.Messages.value_or(MailboxWrapperDTO());
    player->Account = *answer.Account;

    player->RewardTracks = std::make_shared<Vexa2RewardTracks>();
    player->RewardTracks->InitializeCareerTrack();
    player->RewardTracks->InitializeLoginTrack();
    player->RewardTracks->InitializeVIPLoginTrack();
    // Bonus objectives are those whose statistic isn't complete yet.
    StatsManager::Instance().Initialize(Statistics(), nullptr);
    player->RewardTracks->DailyObjectives->ResetTrack();
    player->PlayerStatistics = StatsManager::Instance().Initialize(Statistics(), player->RewardTracks->DailyObjectives);
    player->PlayerStatistics->CarsUnlocked.Amount = static_cast<float>(player->Inventory.CarDatas.size());

    const std::string league(Constants::LEAGUE_STREET);
    player->Progression.LeaguesProgression.push_back(
        {.Id = league, .DifficultyMultiplier = GameConfig::InitialDifficulty(league)});
    const double start = GameConfig::Economy.InterstitialQueueStartIndex;
    if (PlayerModifier* queue = player->Progression.GetModifier(Constants::MODIFIER_INTERSTITIAL_PROGRESS))
        queue->Value = start;
    else
        player->Progression.Modifiers.push_back({std::string(Constants::MODIFIER_INTERSTITIAL_PROGRESS), start});
    return player;
}

// The next save replaces what the server holds: what couldn't be read of it may still be mended from this file.
static std::filesystem::path KeepBeside(Json record) {
    record.Remove("AD");
    record.Remove(LastCopy);
    if (Json account = record["A"]; account.IsObject()) {
        account.Remove("PW");
        record.Set("A", std::move(account));
    }
    std::filesystem::path file =
        Files::Data() / ("unreadable-record-" + std::to_string(TimeUtils::CurrentTime()) + ".json");
    if (LastingFile::Write(file, record.Text(true))) LogWarning("The record as it was is kept in " + file.string());
    return file;
}

static std::shared_ptr<Vexa2RewardTracks> ReadRewardTracks(const std::string& text, int trophies, Problems& lost) {
    const auto stored = FromJson<TrackProgressions>(ParseJson(text).Value);
    auto tracks = std::make_shared<Vexa2RewardTracks>(stored);
    if (!stored.Progressions.empty()) return tracks;
    LogError("The player's reward tracks can't be read and begin again");
    lost.emplace_back("reward tracks");
    tracks->CareerTrack.ClaimReached(trophies);
    return tracks;
}

static bool CanRace(const std::shared_ptr<InventoryCarData>& car) {
    return car && car->IsUnlocked() && car->BaseCarValues();
}

// When the entry of the car that he drove can't be read, or the catalog lacks that car, he goes on in the one with
// which he has won most, and takes the parts along; who has none left gets a new player's.
void PlayerDataServiceClient::FindHimACar(PlayerData& player) {
    auto& builds = player.PlayerBuilds.PlayerCarBuilds;
    const auto parts = builds.empty() ? decltype(CarPartBuild::Parts)() : builds.front()->Parts;
    for (const auto& build : std::exchange(builds, {})) {
        if (!build->Car) continue;
        if (!build->Car->BaseCarValues()) {
            _waiting.push_back(PlayerDataParser().CompressCarPartBuild(*build));
            continue;
        }
        // One whose car is back stands behind the one that was driven meanwhile, and takes its place.
        const auto isOfLeague = [&](const auto& other) { return other->LeagueId == build->LeagueId; };
        const auto meanwhile = std::ranges::find_if(builds, isOfLeague);
        if (meanwhile == builds.end())
            builds.push_back(build);
        else
            *meanwhile = build;
    }
    if (!builds.empty()) return;
    auto& cars = player.Inventory.CarDatas;
    if (std::ranges::none_of(cars, &CanRace)) {
        const Record starter = ReadTemplate(DefaultPlayerDataAsset);
        const std::shared_ptr<InventoryCarData>& first = starter->Inventory.CarDatas[0];
        std::erase_if(cars, [&](const auto& car) { return car->Id == first->Id; });
        cars.push_back(first);
    }
    const auto rank = [](const auto& car) { return CanRace(car) ? car->Trophies : -1; };
    const std::shared_ptr<InventoryCarData> car = *std::ranges::max_element(cars, {}, rank);
    builds.push_back(std::make_shared<CarPartBuild>(car->BaseData()->League->Id, car, parts));
}

PlayerDataService::Record PlayerDataServiceClient::ReadKnownPlayer(const PlayerDTO& answer) {
    for (const std::string& problem : _wrongKinds)
        LogError("The server's record of the player isn't whole: " + problem);
    Problems leftOut, lost = _mending.Lost;
    if (!answer.Inventory || !answer.Progression || !answer.Wallet) lost.emplace_back("a whole part");
    Record player = PlayerDataParser().ParsePlayerData(answer, &leftOut);
    const JSONData texts = answer.JSONData.value_or(JSONData());
    const int trophies = player->Progression.CareerTrophies;
    player->RewardTracks = ReadRewardTracks(texts.RewardTracks.value_or(""), trophies, lost);
    StatsManager& statistics = StatsManager::Instance();
    const std::shared_ptr<DailyObjectives>& objectives = player->RewardTracks->DailyObjectives;
    try {
        if (!texts.PlayerStats) throw std::runtime_error("The player's record has no statistics");
        player->PlayerStatistics = statistics.Initialize(*texts.PlayerStats, objectives);
    } catch (const std::exception& why) {
        LogError(why.what());
        lost.emplace_back("statistics");
        player->PlayerStatistics = statistics.Initialize(Statistics(), objectives);
        if (trophies > 0) PlayerDataMigrationManager::SkipTutorials(*player->PlayerStatistics);
    }
    PlayerDataMigrationManager().Migrate(*player, answer.ContentVersion);
    FindHimACar(*player);
    for (const auto& build : player->PlayerBuilds.PlayerCarBuilds) build->DropStrangeParts();
    if (!_wrongKinds.empty() || !leftOut.empty() || !lost.empty()) {
        const auto earlier = KeepBeside(_answer.IsNull() ? ToJson(answer, JsonStyle::Wire) : _answer);
        // What was mended takes the place of something that is left out.
        if (!lost.empty() || leftOut.size() > _mending.Mended.size()) KeptRecord::TellLoss(earlier);
        SavePlayerData(player);
    }
    return player;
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

PlayerDataService::Record PlayerDataServiceClient::ParsePlayerData(const PlayerDTO& unparsedData) {
    const bool isNew = unparsedData.NewPlayer;
    Record player = isNew ? SetUpNewPlayer(unparsedData) : ReadKnownPlayer(unparsedData);
    DebugTutorial(*player->PlayerStatistics);
    PlayerWalletManager::Instance().Initialize(player->Wallet);
    StatsManager::Instance().Complete(StatIds::FIRST_INTERACTION);
    PlayerData::OnLoaded(*player, isNew);
    if (isNew || unparsedData.ContentVersion != ContentVersionConstants::PlayerDataContentVersion)
        SavePlayerData(player);
    return player;
}

}  // namespace vexa
