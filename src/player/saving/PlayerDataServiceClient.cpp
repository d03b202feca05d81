#include "player/saving/PlayerDataServiceClient.h"

#include <algorithm>
#include <iterator>

#include "backend/ContentVersionConstants.h"
#include "backend/Logins.h"
#include "backend/ServerAPI.h"
#include "core/popups/PopupNotification.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Localization.h"
#include "engine/base/RunningTime.h"
#include "player/record/PlayerDataParser.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"

namespace vexa {

static const RegisterComponent<PlayerDataServiceClient> registered("PlayerDataServiceClient");

Signal<> PlayerDataServiceClient::OnPlayerLogin;

static constexpr double PauseBetweenTries = 1;  // seconds
static constexpr double LongestOutdated = 1;    // seconds until the device keeps a change

// The parts of the player's record that a save sends.
enum Member : unsigned {
    Progression = 1,
    Stats = 2,
    LootBoxes = 4,
    Money = 8,
    Tracks = 16,
    Profile = 32,
    Team = 64,
    NoTeam = 128,  // the player has left his team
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

// Tells the player that his password no longer opens his record; with `hasCopy` he goes on with the one that this
// device has kept. When he has read it, the game goes on starting. False when no popup can be shown.
static bool ShowLockedOut(bool hasCopy) {
    PopupNotificationContent content;
    content.Type = PopupNotifications::Error;
    content.Title = Localization::Translate("Popup/Backend/Locked Title");
    content.Message =
        Localization::Translate(hasCopy ? "Popup/Backend/Locked Copy Description" : "Popup/Backend/Locked Description");
    content.AcknowledgementAction = [] { PlayerDataServiceClient::OnPlayerLogin(); };
    return ShowPopupNotification(std::move(content), PopupPriority::Error);
}

void PlayerDataServiceClient::LoginCallback(const Result<PlayerDTO>& result) {
    if (result.Error) {  // OrvelHTTPManager tells the player of it
        Log("Login " + result.Error->Message);
        return;
    }
    const PlayerDTO& answer = result.Data;
    if (answer.Id.empty() || !answer.AuthenticationData || !answer.Account)
        throw std::runtime_error("the login answer names no account");
    Logins::Use(answer.Id, answer.Account->Password);
    OrvelHTTPManager::AuthenticationToken = answer.AuthenticationData->Token;
    _login = {.Record = answer, .Answer = result.Answer, .WrongKinds = result.Unreadable};
    _hasTakenKept = _kept.TakeInto(_login.Record, _login.Answer, _login.Repairs);
    // A run is one start of the game. A record lists the runs that have saved it, with the numbers of their saves: so
    // server and game can tell which of two records is newer.
    _runsBefore = _login.Record.History();
    _saves = CountSaves(_runsBefore);
    const bool isBeingTold = answer.AuthenticationData->IsLockedOut && ShowLockedOut(_hasTakenKept);
    if (!isBeingTold) OnPlayerLogin();
}

void PlayerDataServiceClient::WriteKept() {
    const int save = _unsaved ? _saves + 1 : _saves;  // what is unsaved will go with the next one
    _kept.Keep(Whole(save));
}

PlayerDataService::Record PlayerDataServiceClient::ParseDownloadedPlayerDataDTO() {
    Record player = Read(_login);
    _login = {.Record = std::move(_login.Record)};  // its damages are reported now, and once is enough
    if (std::exchange(_hasTakenKept, false)) {
        SavePlayerData(player);
        KeepNow();  // the file may still hold rewards that another device has claimed, too
    }
    return player;
}

PlayerDataService::Record PlayerDataServiceClient::ParsePlayerData(const PlayerDTO& unparsedData) {
    return Read({.Record = unparsedData});
}

PlayerDataService::Record PlayerDataServiceClient::Read(const LoginRecord& login) {
    const bool isOverridden = EnvironmentSettings::Active().UseOverridePlayerDataAsset;
    PlayerReader reader(isOverridden ? OverridePlayerDataAsset : DefaultPlayerDataAsset);
    Record player = reader.Read(login);
    _waitingBuilds = std::move(reader.WaitingBuilds);
    PlayerWalletManager::Instance().Initialize(player->Wallet);
    StatsManager::Instance().Complete(StatIds::FIRST_INTERACTION);
    PlayerData::OnLoaded(*player, login.Record.NewPlayer);
    if (reader.HasChanged) SavePlayerData(player);
    return player;
}

void PlayerDataServiceClient::OnCreated() {
    OrvelHTTPManager::OnRecordRefused.Add(this, [this] {
        if (!_onTheWay || _isRefused) return;
        _isRefused = true;
        _kept.SetAside(Whole(_saves));  // the player goes on from the server's record
    });
    OrvelHTTPManager::OnCallsLost.Add(this, [this] {
        if (!_onTheWay) return;
        _unsaved |= std::exchange(_onTheWay, 0);
        _nextTry = Time::UnscaledNow() + PauseBetweenTries;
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

void PlayerDataServiceClient::KeepNow() { _outdatedSince = -LongestOutdated - 1; }  // so long ago that it is due

PlayerDTO PlayerDataServiceClient::Whole(int save) const {
    PlayerDTO record = PlayerDataParser().CompressPlayerData(*_player);
    // Builds of cars that the catalog lacks today are sent as they came.
    std::ranges::copy(_waitingBuilds, std::back_inserter(record.Setups->CarBuilds));
    record.ContentVersion = ContentVersionConstants::PlayerDataContentVersion;
    record.Writer = _writer;
    record.Runs = WithSave(_runsBefore, _writer, save);
    return record;
}

PlayerDTO PlayerDataServiceClient::Part(PlayerDTO record, Members members) {
    if (members & NoTeam) record.TeamInformation->TeamId = record.TeamInformation->TeamName = "";
    if (members & Everything) return record;

    record.Inventory.reset();
    record.Setups.reset();
    record.TeamInformation->TeamInvitations.reset();
    if (!(members & Progression)) record.Progression.reset();
    if (!(members & Profile)) record.Profile.reset();
    if (!(members & Team)) record.TeamInformation.reset();
    if (!(members & (Money | LootBoxes))) record.Wallet.reset();
    if (!(members & Money) && record.Wallet) {
        record.Wallet->Currencies.reset();
        record.Wallet->Boxes.reset();
    }
    if (!(members & Tracks)) record.JSONData->RewardTracks.reset();
    if (!(members & Stats)) record.JSONData.reset();  // no save has Tracks without Stats
    return record;
}

void PlayerDataServiceClient::OnLateFrame() {
    if (_isRefused) return;  // the game is about to start again, from the server's record
    const OrvelHTTPManager* client = OrvelHTTPManager::Instance();
    // A server that comes back may hold an older record, on which a part wouldn't fit.
    const bool isCutOff = client && client->IsCutOff();
    const bool wasCutOff = std::exchange(_wasCutOff, isCutOff);
    if (wasCutOff && !isCutOff) Save(PlayerData::Self, Everything);
    const bool isLate = !_kept.IsNewest() && RunningTime::Now() > _outdatedSince + LongestOutdated;
    if (isLate && _kept.MayKeep()) WriteKept();
    KeptRecord::ShowNotice();  // only when something went wrong with the record
    if (_unsaved && !_onTheWay && Time::UnscaledNow() >= _nextTry) SendUnsaved();
}

void PlayerDataServiceClient::SendUnsaved() {
    _onTheWay = std::exchange(_unsaved, 0);
    const PlayerDTO whole = Whole(++_saves);
    _kept.NoteSent(whole);
    PlayerDTO body = Part(whole, _onTheWay);
    const Ref<PlayerDataServiceClient> self = this;
    ServerAPI::PlayerAPI::SyncPlayer(
        [self](const Result<PlayerDTO>& result) {
            if (!self) return;
            const bool wasPart = !(std::exchange(self->_onTheWay, 0) & Everything);
            // An answer without Runs means that the server holds an older record, on which this part doesn't fit. It
            // then gets the whole one.
            if (wasPart && !result.Data.Runs)
                self->Save(self->_player, Everything);
            else
                self->_kept.NoteArrived();
        },
        body);
}

void PlayerDataServiceClient::OnDestroyed() {
    OrvelHTTPManager::OnCallsLost.RemoveOwner(this);
    OrvelHTTPManager::OnRecordRefused.RemoveOwner(this);
    _unsaved |= std::exchange(_onTheWay, 0);
    OrvelHTTPManager* client = OrvelHTTPManager::Instance();
    if (_isRefused) return;
    if (!_kept.IsNewest() || _unsaved) WriteKept();
    if (!_unsaved || !client) return;
    client->PostAndWait(ServerAPI::SYNC_PLAYER, Part(Whole(++_saves), _unsaved));
}

}  // namespace vexa
