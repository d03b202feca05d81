#include "player/record/LootChestData.h"

#include "core/values/TimeUtils.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

LootChestStates LootChestData::State() {
    using enum LootChestStates;
    if (_state == Premium || _state == Tutorial) return _state;
    if (_state == Free)
        _state = Unlocking;   // a new free chest: from the next call on it goes by ReadyTime
    else if (ReadyTime == 0)  // no wait runs
        _state = _state == Ready ? Ready : Idle;
    else
        _state = TimeUtils::RemainingTime(OpensAt()) > 0 ? Unlocking : Ready;
    return _state;
}

std::int64_t LootChestData::OpensAt() const {
    return MasterCatalog::ChestExists(Id) ? TimeUtils::NoFurtherThan(BaseData().BoxUnlockTime, ReadyTime) : ReadyTime;
}

const ChestAssetData& LootChestData::BaseData() const { return MasterCatalog::GetChest(Id); }

}  // namespace vexa
