#pragma once

#include <functional>
#include <memory>
#include <stdexcept>

#include "player/record/PlayerData.h"

namespace vexa {

// The one way by which the player's record is loaded and saved. Each update saves the part that its name says; it
// returns at once, and the saving goes on by itself. This base saves nothing: it serves until the first login.
class PlayerDataService : public Component {
public:
    using Record = std::shared_ptr<PlayerData>;
    using OnSuccess = std::function<void(Record)>;
    using OnError = std::function<void(const std::exception&)>;

    virtual void LoadPlayerData(const std::string& id, OnSuccess onSuccess = {}, OnError onError = {}) {}
    virtual void SavePlayerData(Record playerData, OnSuccess onSuccess = {}, OnError onError = {}) {}
    virtual void UpdateWallet() {}
    virtual void UpdateLootBoxes() {}
    virtual void UpdateProgression() {}
    virtual void UpdateRewardTracks() {}
    virtual void UpdatePlayerPublicInformation(Record playerData) {}
    virtual void UpdatePlayerTeamInformation(Record playerData) {}
    // Saves that the player is in no team any more.
    virtual void ClearPlayerTeamInformation(Record playerData) {}
    // Usually a change is written to this device's file within a second. This call has it written at the end of the
    // present frame. It is for changes that mustn't be lost, such as a race's pay.
    virtual void KeepNow() {}
    // True when the server has received every change.
    virtual bool IsSaved() const { return true; }
    // Makes the player out of a record as the server sends it.
    virtual Record ParsePlayerData(const PlayerDTO& unparsedData) { return nullptr; }

    // Loads several players at once; no service offers it yet.
    virtual void LoadPlayerDatas(const DynamicData& filter, std::function<void(std::vector<Record>)> onSuccess,
                                 OnError onError) {
        throw std::logic_error("players can't be loaded by a filter");
    }

    // Reads a record that designers wrote. Without a file name, the record is blank.
    static Record ReadTemplate(const std::string& contentFile);
};

}  // namespace vexa
