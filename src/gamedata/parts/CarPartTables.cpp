#include "gamedata/parts/CarPartTables.h"

namespace vexa {

RarityTable::RarityTable(RarityId rarity, int partCount)
    : RarityTable(rarity, /*guaranteedCount=*/partCount, /*extraDropAmount=*/0, /*probability=*/0) {
    // This table is for a crate. A crate draws only once, so all `partCount` parts must come in that draw.
    ResultCount = partCount;
}

RarityTable::RarityTable(RarityId rarity, double probability)
    : RarityTable(rarity, /*guaranteedCount=*/0, /*extraDropAmount=*/0, probability) {}

RarityTable::RarityTable(RarityId rarity, int guaranteedCount, int extraDropAmount, double probability)
    : RGMTable({}, /*count=*/1, probability, /*unique=*/false, /*always=*/guaranteedCount > 0, /*enabled=*/true),
      Rarity(rarity),
      GuaranteedCount(guaranteedCount),
      ExtraDropAmount(extraDropAmount) {}

// Called each time that a draw takes this table. When it was taken GuaranteedCount times, no later draw takes it. This
// has no effect on a crate, for which there is no later draw.
void RarityTable::OnResultHit() {
    if (_isExhausted || GuaranteedCount <= 0) return;
    ++_timesTaken;
    if (_timesTaken < GuaranteedCount) return;
    _isExhausted = true;
    AlwaysDrops = false;
    Probability = 0;
}

// The tier is also the id by which Text names the table.
ItemTierTable::ItemTierTable(int tier, double probability, bool unique, bool alwaysDrops)
    : RGMTable({}, /*count=*/1, probability, unique, alwaysDrops, /*enabled=*/true), Tier(tier), Id(tier) {}

std::string ItemTierTable::Text() const {
    std::string text = "\n ItemTable " + std::to_string(Id) + " - Contents: \n";
    for (const RGMEntry& entry : Contents()) text += "        " + entry->Text() + "\n";
    return text + "--------------------\n";
}

CarPartTable::CarPartTable(vexa::CarPartType type, double probability)
    : RGMTable({}, /*count=*/1, probability, /*unique=*/false, /*always=*/false, /*enabled=*/true), CarPartType(type) {}

static std::shared_ptr<CarPartTable> PartsOf(CarPartType type, int tier, RarityId rarity,
                                             const CarPartWeights& weights) {
    constexpr int Level = 1, Experience = 0;
    constexpr auto AnySurface = CarPartSurfaceType::Tarmac;  // boosts don't differ by surface
    const PartQuality quality = weights.QualityOf(tier);
    const auto table = std::make_shared<CarPartTable>(type, weights.Types[static_cast<std::size_t>(type)]);
    if (type == CarPartType::Boost)
        for (std::size_t i = 0; i < weights.Boosts.size(); ++i)
            table->AddEntry(std::make_shared<BoostPartDrop>(type, AnySurface, static_cast<BoostSubType>(i), quality,
                                                            rarity, tier, weights.Boosts[i]));
    else
        for (std::size_t i = 0; i < weights.Surfaces.size(); ++i)
            table->AddEntry(std::make_shared<CarPartDrop>(type, static_cast<CarPartSurfaceType>(i), quality, rarity,
                                                          tier, weights.Surfaces[i], Level, Experience));
    return table;
}

void CarPartWeights::AddParts(RarityTable& table) const {
    for (std::size_t i = 0; i < Tiers.size(); ++i) {
        if (Tiers[i] == 0) continue;
        const int tier = FirstTier + static_cast<int>(i);
        const auto ofTier = std::make_shared<ItemTierTable>(tier, Tiers[i]);
        for (std::size_t type = 0; type < Types.size(); ++type)
            ofTier->AddEntry(PartsOf(static_cast<CarPartType>(type), tier, table.Rarity, *this));
        table.AddEntry(ofTier);
    }
}

}  // namespace vexa
