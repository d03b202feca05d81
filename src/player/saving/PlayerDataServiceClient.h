#pragma once

#include "backend/Result.h"
#include "engine/base/Random.h"
#include "player/saving/KeptRecord.h"
#include "player/saving/PlayerDataService.h"
#include "player/saving/PlayerReader.h"

namespace vexa {

// Keeps the player's record at the game server. All changes of one frame are sent together, in one save, and the next
// save waits until the server has answered. So the server never holds half of a change, even if the game is killed.
class PlayerDataServiceClient : public PlayerDataService {
public:
    // The server has answered the login.
    static Signal<> OnPlayerLogin;

    std::string DefaultPlayerDataAsset = "catalog/new-player.json";
    std::string OverridePlayerDataAsset;  // taken instead when the deployment settings say so

    // Doesn't call `onSuccess`: OnPlayerLogin tells when the answer is there.
    void Login(std::function<void()> onSuccess = {});
    void LoginCallback(const Result<PlayerDTO>& result);
    // Makes the player's record from the server's answer to the login. The configuration must be there before.
    Record ParseDownloadedPlayerDataDTO();

    // Calls neither `onSuccess` nor `onError`: IsSaved tells when the server has the record.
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
    // The player's whole record, ready to be sent. `save` is the number of the save that will contain it.
    PlayerDTO Whole(int save) const;
    // Removes from the record what doesn't belong to `parts`.
    static PlayerDTO LeaveOnly(Parts parts, PlayerDTO whole);
    void SendUnsaved();
    // What is on the way to the server counts as unsaved again: no answer will come.
    void TakeBack();
    void WriteKept();

    LoginRecord _login;  // the server's answer to the login, which is read once the configuration has come
    // True when the login has taken over changes from this device's file that the server didn't have. They are sent to
    // the server as soon as the record has been read.
    bool _hasTakenKept = false;
    // A build is a car with its parts. These are the builds whose car this version of the game doesn't know. Each save
    // contains them unchanged, for a version that knows the car.
    std::vector<std::string> _buildsOfUnknownCars;

    Record _player;           // the player whose changes are saved
    Parts _unsaved = 0;       // changed, and not sent yet
    Parts _onTheWay = 0;      // sent, and not answered yet
    double _nextTry = 0;      // when a lost save is sent again
    bool _wasCutOff = false;  // the server was out of reach in the last frame
    bool _isRefused = false;  // the server won't take the record: nothing is saved until the game has started again

    KeptRecord _kept;           // the file with the record on this device
    double _outdatedSince = 0;  // when the first change was made that the file doesn't have yet

    // Each save is marked with its run of the game and its number, to tell which of two records is newer.
    const std::string _thisRun = NewGuid().substr(0, 8);  // the name of this run of the game
    SavedRuns _runsBefore;                                // the earlier runs that saved the record
    int _saves = 0;  // the number of the last save; it goes on counting when the game starts again
};

}  // namespace vexa
