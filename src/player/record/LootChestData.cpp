#include "player/record/LootChestData.h"

#include "core/values/TimeUtils.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

LootChestStates LootChestData::State() {
    using enum LootChestStates;
    const bool opensWithoutWait = _state == Premium || _state == Tutorial;
    if (opensWithoutWait) return _state;
    const bool hasWait = ReadyTime != 0;
    if (_state == Free)
        _state = Unlocking;  // a new player's free chest: its ReadyTime has passed, so the next call makes it Ready
    else if (hasWait)
        _state = TimeUtils::RemainingTime(OpensAt()) > 0 ? Unlocking : Ready;
    else if (_state != Ready)
        _state = Idle;
    return _state;
}

std::int64_t LootChestData::OpensAt() const {
    if (!MasterCatalog::ChestExists(Id)) return ReadyTime;
    return TimeUtils::NoFurtherThan(BaseData().BoxUnlockTime, ReadyTime);
}

const ChestAssetData& LootChestData::BaseData() const { return MasterCatalog::GetChest(Id); }

}  // namespace vexa
