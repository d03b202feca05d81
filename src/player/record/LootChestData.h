#pragma once

#include "gamedata/ChestAssetData.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

enum class LootChestStates {
    Idle,       // its wait hasn't begun
    Unlocking,  // opens when its wait is over
    Ready,
    Free,      // a new player's free chest; the first call of State() makes it Unlocking
    Tutorial,  // opens without a wait
    Premium    // opens without a wait, too
};

// A chest that the player owns.
class LootChestData {
public:
    std::string Id;  // recipe in the catalog
    ChestTypes ChestType = ChestTypes::Drop;
    std::int64_t ReadyTime = 0;  // server time at which its wait ends; 0 while no wait has begun
    std::vector<LeagueProgressDTO> LeagueProgressionsAtChestGain;  // unused

    LootChestData() = default;
    explicit LootChestData(std::string id) : Id(std::move(id)) {}
    LootChestData(std::string id, ChestTypes type, LootChestStates state)
        : Id(std::move(id)), ChestType(type), _state(state) {}
    LootChestData(std::string id, ChestTypes type, std::int64_t readyTime, LootChestStates state)
        : Id(std::move(id)), ChestType(type), ReadyTime(readyTime), _state(state) {}

    // Follows the clock: a chest that is unlocking becomes ready by itself.
    LootChestStates State();
    // The server time at which the chest opens. Usually that is ReadyTime. But a wrong clock may have set ReadyTime
    // further ahead than such a chest ever waits. Then the chest opens one whole wait after the moment at which the
    // game noticed the mistake.
    std::int64_t OpensAt() const;
    const ChestAssetData& BaseData() const;

    static void Describe(auto& type) {
        type.Field("Id", &LootChestData::Id);
        type.Field("ChestType", &LootChestData::ChestType);
        type.Field("ReadyTime", &LootChestData::ReadyTime);
        type.Field("LeagueProgressionsAtChestGain", &LootChestData::LeagueProgressionsAtChestGain);
        type.Field("State", &LootChestData::_state);
    }

private:
    LootChestStates _state = LootChestStates::Idle;
};

}  // namespace vexa
