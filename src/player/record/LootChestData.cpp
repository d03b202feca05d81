#include "player/record/LootChestData.h"

#include "core/values/TimeUtils.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

LootChestStates LootChestData::State() {
    using enum LootChestStates;
    const bool opensWithoutWait = _state == Premium || _state == Tutorial;
    if (opensWithoutWait) return _state;
    // A new player's free chest counts as unlocking at the first call. Its ReadyTime has already passed, so from the
    // second call on it is ready. Nobody notices the delay, because the menu asks every second.
    if (_state == Free) {
        _state = Unlocking;
        return _state;
    }
    const bool hasWait = ReadyTime != 0;
    if (hasWait)
        _state = TimeUtils::RemainingTime(OpensAt()) > 0 ? Unlocking : Ready;
    else if (_state != Ready)
        _state = Idle;
    return _state;
}

std::int64_t LootChestData::OpensAt() const {
    if (!MasterCatalog::ChestExists(Id)) return ReadyTime;
    // This is ReadyTime, unless a wrong clock has set it further ahead than the whole wait.
    return TimeUtils::EndOfWait(BaseData().BoxUnlockTime, ReadyTime);
}

const ChestAssetData& LootChestData::BaseData() const { return MasterCatalog::GetChest(Id); }

}  // namespace vexa
