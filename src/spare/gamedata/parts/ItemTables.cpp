#include "spare/gamedata/parts/ItemTables.h"

#include "spare/gamedata/parts/ItemDrops.h"

namespace vexa {

// For the constructor of RGMTable: how many entries each draw gives, and that the table takes part in draws.
static constexpr int OneEntry = 1;
static constexpr bool TakesPart = true;

// The table begins empty: its perks are added later. As an entry of another table, this one always drops while it gives
// its guaranteed perks. After that, `extraDropChance` is its weight there.
PerkTable::PerkTable(int strengthPoints, int guaranteedDropCount, int extraDropAmount, double extraDropChance)
    : RGMTable(/*contents=*/{}, guaranteedDropCount, extraDropChance, NotUnique, guaranteedDropCount > 0, TakesPart),
      GuaranteedDropCount(guaranteedDropCount),
      ExtraDropAmount(extraDropAmount),
      StrengthPoints(strengthPoints) {}

// Called after each drop of this table. A drop gives ResultCount perks, but here only the drops are counted: after
// GuaranteedDropCount drops the extra perks begin, and after ExtraDropAmount further drops nothing more comes.
void PerkTable::OnResultHit() {
    const int lastDrop = _isAtExtras ? ExtraDropAmount : GuaranteedDropCount;
    ++_drops;
    // Without guaranteed perks, `lastDrop` is 0 and never reached. So such a table never gets to the extra perks.
    if (_drops != lastDrop) return;
    _drops = 0;
    if (_isAtExtras) {
        Probability = 0;  // nothing more comes
        return;
    }
    _isAtExtras = true;
    AlwaysDrops = false;
    ResultCount = ExtraDropAmount;
}

MaterialTable::MaterialTable(PartQuality quality, double probability, bool unique, bool alwaysDrops)
    : RGMTable(/*contents=*/{}, OneEntry, probability, unique, alwaysDrops, TakesPart), Quality(quality) {}

template <class Drop>
static std::vector<RGMEntry> Cosmetics(std::initializer_list<const char*> ids) {
    constexpr double Weight = 1;
    std::vector<RGMEntry> drops;
    for (const char* id : ids)
        drops.push_back(std::make_shared<Drop>(id, Weight, /*isUnique=*/false, /*alwaysDrops=*/false));
    return drops;
}

StickerTable::StickerTable(double probability, bool unique, bool alwaysDrops)
    : RGMTable(Cosmetics<StickerDrop>({"Sticker 1", "Sticker 2", "Sticker 3"}), OneEntry, probability, unique,
               alwaysDrops, TakesPart) {}

CarBodyKitTable::CarBodyKitTable(double probability, bool unique, bool alwaysDrops)
    : RGMTable(Cosmetics<CarBodyKitDrop>({"BodyKit 1", "BodyKit 2", "BodyKit 3"}), OneEntry, probability, unique,
               alwaysDrops, TakesPart) {}

CarShaderTable::CarShaderTable(double probability, bool unique, bool alwaysDrops)
    : RGMTable(Cosmetics<CarShaderDrop>({"Shader 1", "Shader 2", "Shader 3"}), OneEntry, probability, unique,
               alwaysDrops, TakesPart) {}

TrackblockTable::TrackblockTable() {
    constexpr double Weight = 1;
    for (const char* id : {"Trackblock 1", "Trackblock 2", "Trackblock 3"})
        AddEntry(std::make_shared<TrackBlockDrop>(id, Weight, /*alwaysDrops=*/false));
}

}  // namespace vexa
