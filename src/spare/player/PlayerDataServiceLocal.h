#pragma once

#include "player/saving/PlayerDataService.h"

namespace vexa {

// Keeps the player's record as a file in the data folder, for playing without a server.
class PlayerDataServiceLocal : public PlayerDataService {
public:
    std::string PlayerDataTemplate;  // content file with the record that new players start from

    void LoadPlayerData(const std::string& id, OnSuccess onSuccess = {}, OnError onError = {}) override;
    void SavePlayerData(Record playerData, OnSuccess onSuccess = {}, OnError onError = {}) override;
    void UpdateWallet() override { SavePlayerData(PlayerData::Self); }
    void UpdateLootBoxes() override { SavePlayerData(PlayerData::Self); }
    void UpdateProgression() override { SavePlayerData(PlayerData::Self); }
    void UpdateRewardTracks() override { SavePlayerData(PlayerData::Self); }
    void UpdatePlayerPublicInformation(Record playerData) override { SavePlayerData(playerData); }
    void UpdatePlayerTeamInformation(Record playerData) override { SavePlayerData(playerData); }
    void ClearPlayerTeamInformation(Record playerData) override { SavePlayerData(playerData); }

    // A new record, from the template when there is one, with an id of its own.
    Record CreatePlayerData() const;

    static void Describe(auto& type) { type.Field("PlayerDataTemplate", &PlayerDataServiceLocal::PlayerDataTemplate); }
};

}  // namespace vexa
