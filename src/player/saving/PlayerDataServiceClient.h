#pragma once

#include "backend/Result.h"
#include "engine/base/Random.h"
#include "player/saving/KeptRecord.h"
#include "player/saving/PlayerDataService.h"
#include "player/saving/PlayerReader.h"

namespace vexa {

// Keeps the player's record at the game server. What changes in one frame is sent together, once the previous save
// has arrived: so the server holds the record of one moment, whenever the game ends.
class PlayerDataServiceClient : public PlayerDataService {
public:
    // The server has answered the login.
    static Signal<> OnPlayerLogin;

    std::string DefaultPlayerDataAsset = "catalog/new-player.json";
    std::string OverridePlayerDataAsset;  // taken instead when the deployment settings say so

    // Doesn't call `onSuccess`: OnPlayerLogin tells when the answer is there.
    void Login(std::function<void()> onSuccess = {});
    void LoginCallback(const Result<PlayerDTO>& result);
    // Called once the configuration is there.
    Record ParseDownloadedPlayerDataDTO();

    // Calls neither function back: IsSaved tells when the server has it.
    void SavePlayerData(Record playerData, OnSuccess onSuccess = {}, OnError onError = {}) override;
    void UpdateWallet() override;
    void UpdateLootBoxes() override;
    void UpdateProgression() override;
    void UpdateRewardTracks() override;
    void UpdatePlayerPublicInformation(Record playerData) override;
    void UpdatePlayerTeamInformation(Record playerData) override;
    void ClearPlayerTeamInformation(Record playerData) override;
    Record ParsePlayerData(const PlayerDTO& unparsedData) override;

    void KeepNow() override;  // by the end of this frame, the saved record lies on this device, too
    // The server holds everything that the player did.
    bool IsSaved() const override { return !_unsaved && !_onTheWay; }

    void OnCreated() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

    static void Describe(auto& type) {
        PlayerDataService::Describe(type);
        type.Field("DefaultPlayerDataAsset", &PlayerDataServiceClient::DefaultPlayerDataAsset);
        type.Field("OverridePlayerDataAsset", &PlayerDataServiceClient::OverridePlayerDataAsset);
    }

private:
    using Parts = unsigned;  // of the record, as a sum of flags

    Record Read(const LoginRecord& login);
    void Save(const Record& playerData, Parts parts);
    // The whole record, as the save of that number.
    PlayerDTO Whole(int save) const;
    static PlayerDTO LeaveOnly(Parts parts, PlayerDTO whole);
    void SendUnsaved();
    // What is on the way to the server counts as unsaved again: no answer will come.
    void TakeBack();
    void WriteKept();

    LoginRecord _login;          // what the login has brought, until the configuration is there, too
    bool _hasTakenKept = false;  // the login goes on with this device's record, and the server doesn't have it yet
    // Cars as the player has built them, of models that this version doesn't know. They stay in his record as they
    // came.
    std::vector<std::string> _waitingBuilds;

    Record _player;           // the player whose changes are saved
    Parts _unsaved = 0;       // changed, and not sent yet
    Parts _onTheWay = 0;      // sent, and not answered yet
    double _nextTry = 0;      // when a lost save is sent again
    bool _wasCutOff = false;  // the server was out of reach in the last frame
    bool _isRefused = false;  // the server won't take the record: nothing is saved until the game has started again

    KeptRecord _kept;           // on this device
    double _outdatedSince = 0;  // since when it lacks a change

    const std::string _writer = NewGuid().substr(0, 8);  // the name of this run of the game
    SavedRuns _runsBefore;                               // the earlier runs that saved the record
    int _saves = 0;                                      // the number of the last save, counted on from run to run
};

}  // namespace vexa
