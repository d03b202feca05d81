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

    void KeepNow() override;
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
    using Members = unsigned;  // which of the record's members a save carries

    void Save(const Record& playerData, Members members);
    void SendUnsaved();
    // Writes the player's record into his folder.
    void WriteKept();
    // The whole record, as the save of that number.
    PlayerDTO Whole(int save) const;
    // Only these members of a whole record.
    static PlayerDTO Part(PlayerDTO record, Members members);
    Record Read(const LoginRecord& login);

    LoginRecord _login;  // waits here for the configuration
    // Builds of cars that the catalog lacks today, as they were saved.
    std::vector<std::string> _waitingBuilds;
    Record _player;  // the player whose changes wait
    Members _unsaved = 0;
    Members _onTheWay = 0;
    double _nextTry = 0;        // when a lost save is sent again
    double _outdatedSince = 0;  // since when the device's file lacks a change
    bool _wasCutOff = false;    // the server was out of reach in the last frame
    KeptRecord _kept;
    bool _hasTakenKept = false;  // a record that an earlier run kept was taken, and is yet to be sent
    bool _isRefused = false;     // the server has refused a record: the game starts again from the server's own
    // Tells this run's saves from those of another device.
    const std::string _writer = NewGuid().substr(0, 8);
    int _saves = 0;         // the number of the last save
    SavedRuns _runsBefore;  // the earlier runs of the game that made the record
};

}  // namespace vexa
