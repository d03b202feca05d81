#include "player/saving/PlayerDataServiceClient.h"

#include <algorithm>
#include <iterator>
#include <limits>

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

// The record is all that the game remembers of a player. When he changes something, the changed parts are marked as
// unsaved. At the end of the frame they go to the server together, as one save.
//
// The whole record also lies in a file on this device, `_kept`: the server may be lost, or come back with an older one.
//
// A run is one start of the game. The record lists the runs that have saved it, with the numbers of their last saves.
// So server and game can tell which of two records is newer.

static constexpr double PauseBetweenTries = 1;  // seconds
static constexpr double LongestOutdated = 1;    // seconds after which a change must be in the device's file

// The parts of the record: a save sends some of them.
enum RecordPart : unsigned {
    Progression = 1,
    Stats = 2,
    LootBoxes = 4,  // all but the free chest, which goes with Money
    Money = 8,
    Tracks = 16,
    Profile = 32,
    Team = 64,
    NoTeam = 128,  // the player has left his team
    Everything = 256,
};

void PlayerDataServiceClient::Login(std::function<void()>) {
    const Ref<PlayerDataServiceClient> self = this;
    const auto onAnswer = [self](const Result<PlayerDTO>& result) {
        if (self) self->LoginCallback(result);
    };
    // Should the device have lost its login, the server is told which player was here.
    std::string knownAs = KeptRecord::WhoPlayedHere();
    if (knownAs.empty()) knownAs = OrvelHTTPManager::PlayerId();
    ServerAPI::PlayerAPI::Login(onAnswer, knownAs);
}

// Opens a popup that tells the player that his password no longer opens his record on the server. `hasCopy` is true
// when he goes on with the copy of the record that this device has kept, and false when he must begin anew. When he
// closes the popup, the game goes on starting. Returns false when no popup can be shown.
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
    if (result.Error) {  // never set yet: after a failed call, no callback runs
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
    _runsBefore = _login.Record.History();
    _saves = CountSaves(_runsBefore);
    const bool isBeingTold = answer.AuthenticationData->IsLockedOut && ShowLockedOut(_hasTakenKept);
    if (!isBeingTold) OnPlayerLogin();
}

PlayerDataService::Record PlayerDataServiceClient::ParseDownloadedPlayerDataDTO() {
    Record player = Read(_login);
    // Only the record is kept. The rest of `_login` says what was damaged in it, and Read has already reported that.
    _login = {.Record = std::move(_login.Record)};
    if (_hasTakenKept) {
        _hasTakenKept = false;
        SavePlayerData(player);
        // The device's file must not stay as it was before the login: it may hold a reward that the player has claimed
        // on another device, too. The new record has that reward only once.
        KeepNow();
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
    _buildsOfUnknownCars = std::move(reader.BuildsOfUnknownCars);
    PlayerWalletManager::Instance().Initialize(player->Wallet);
    StatsManager::Instance().Complete(StatIds::FIRST_INTERACTION);
    PlayerData::OnLoaded(*player, login.Record.NewPlayer);
    if (reader.HasChanged) SavePlayerData(player);
    return player;
}

void PlayerDataServiceClient::OnCreated() {
    OrvelHTTPManager::OnRecordRefused.Add(this, [this] {
        // Another call may bring the same error. The record can only have been refused while a save is on the way.
        const bool isAnotherCall = !_onTheWay;
        if (isAnotherCall || _isRefused) return;
        _isRefused = true;
        // The refused record goes into a file of its own. When the game starts again, the player has the last record
        // that the server took.
        _kept.SetAside(Whole(_saves));
    });
    OrvelHTTPManager::OnCallsLost.Add(this, [this] {
        if (!_onTheWay) return;
        TakeBack();
        _nextTry = Time::UnscaledNow() + PauseBetweenTries;
    });
}

void PlayerDataServiceClient::Save(const Record& playerData, Parts parts) {
    if (!playerData) return;
    const bool wasUpToDate = _kept.IsNewest();
    if (wasUpToDate) _outdatedSince = RunningTime::Now();
    _player = playerData;
    _unsaved |= parts;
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
    _onTheWay &= ~NoTeam;  // a lost save is sent again, and mustn't take the new team away
    Save(playerData, Team | Stats);
}
void PlayerDataServiceClient::ClearPlayerTeamInformation(Record playerData) { Save(playerData, Team | NoTeam | Stats); }

void PlayerDataServiceClient::KeepNow() {
    // OnLateFrame writes the file when it has been outdated for longer than LongestOutdated. LongAgo makes it do so in
    // this frame.
    constexpr double LongAgo = std::numeric_limits<double>::lowest();
    _outdatedSince = LongAgo;
}

PlayerDTO PlayerDataServiceClient::Whole(int save) const {
    PlayerDTO record = PlayerDataParser().CompressPlayerData(*_player);
    std::ranges::copy(_buildsOfUnknownCars, std::back_inserter(record.Setups->CarBuilds));
    record.ContentVersion = ContentVersionConstants::PlayerDataContentVersion;
    record.Writer = _thisRun;
    record.Runs = WithSave(_runsBefore, _thisRun, save);
    return record;
}

PlayerDTO PlayerDataServiceClient::LeaveOnly(Parts parts, PlayerDTO whole) {
    PlayerDTO record = std::move(whole);
    if (parts & NoTeam) record.TeamInformation->TeamId = record.TeamInformation->TeamName = "";
    if (parts & Everything) return record;

    record.Inventory.reset();
    record.Setups.reset();
    record.TeamInformation->TeamInvitations.reset();
    if (!(parts & Progression)) record.Progression.reset();
    if (!(parts & Profile)) record.Profile.reset();
    if (!(parts & Team)) record.TeamInformation.reset();
    if (!(parts & (Money | LootBoxes))) record.Wallet.reset();
    if (!(parts & Money) && record.Wallet) {
        record.Wallet->Currencies.reset();
        record.Wallet->Boxes.reset();  // the free chest
    }
    if (!(parts & Tracks)) record.JSONData->RewardTracks.reset();
    if (!(parts & Stats)) record.JSONData.reset();  // no save has Tracks without Stats
    return record;
}

void PlayerDataServiceClient::OnLateFrame() {
    if (_isRefused) return;

    const OrvelHTTPManager* client = OrvelHTTPManager::Instance();
    const bool isCutOff = client && client->IsCutOff();
    const bool isBack = _wasCutOff && !isCutOff;
    _wasCutOff = isCutOff;
    // A server that comes back may hold an older record, on which a part wouldn't fit.
    if (isBack) Save(PlayerData::Self, Everything);

    const bool isLate = !_kept.IsNewest() && RunningTime::Now() > _outdatedSince + LongestOutdated;
    if (isLate && _kept.MayKeep()) WriteKept();
    KeptRecord::ShowNotice();  // if something went wrong with the record, the player reads it in the menu

    if (_unsaved && !_onTheWay && Time::UnscaledNow() >= _nextTry) SendUnsaved();
}

void PlayerDataServiceClient::WriteKept() {
    const int save = _unsaved ? _saves + 1 : _saves;  // what is unsaved will go with the next save
    _kept.Keep(Whole(save));
}

void PlayerDataServiceClient::SendUnsaved() {
    _onTheWay = _unsaved;
    _unsaved = 0;
    const PlayerDTO whole = Whole(++_saves);
    _kept.NoteSent(whole);
    PlayerDTO body = LeaveOnly(_onTheWay, whole);
    const Ref<PlayerDataServiceClient> self = this;
    const auto onAnswer = [self](const Result<PlayerDTO>& result) {
        if (!self) return;
        const bool wasPart = !(self->_onTheWay & Everything);
        self->_onTheWay = 0;
        // The server may hold an older record, on which this part doesn't fit. Then its answer has no Runs, and it gets
        // the whole record.
        if (wasPart && !result.Data.Runs)
            self->Save(self->_player, Everything);
        else
            self->_kept.NoteArrived();
    };
    ServerAPI::PlayerAPI::SyncPlayer(onAnswer, body);
}

void PlayerDataServiceClient::TakeBack() {
    _unsaved |= _onTheWay;
    _onTheWay = 0;
}

void PlayerDataServiceClient::OnDestroyed() {
    OrvelHTTPManager::OnCallsLost.RemoveOwner(this);
    OrvelHTTPManager::OnRecordRefused.RemoveOwner(this);
    if (_isRefused) return;
    TakeBack();
    // The save that is sent below has a new number. The file needs the same number, even if nothing else in it is out
    // of date: by the numbers, a later login tells which of the two records is newer.
    if (!_kept.IsNewest() || _unsaved) WriteKept();
    OrvelHTTPManager* client = OrvelHTTPManager::Instance();
    if (!_unsaved || !client) return;
    client->PostAndWait(ServerAPI::SYNC_PLAYER, LeaveOnly(_unsaved, Whole(++_saves)));
}

}  // namespace vexa
