/*
 * Times how long it takes to draw the contents and the currency of 100,000 crates, with the game's
 * configuration loaded beforehand.
 */
#include "backend/GameConfig.h"
#include "benches/Bench.h"
#include "gamedata/MasterCatalog.h"
#include "player/DropGenerator.h"

// Milliseconds to open 100,000 crates. Every eighth is golden, the others are silver.
static double OpenChests() {
    using namespace vexa;
    Problems problems;
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), problems));
    const DropGenerator drops;
    return 1000 * SecondsOf([&] {
               for (int i = 0; i < 100'000; ++i) {
                   // The remainder is 0 for 0, 8, 16 and so on, which makes 12,500 golden crates.
                   const ChestAssetData& chest = MasterCatalog::GetChest(i % 8 ? "dcSilver" : "dcGold");
                   drops.GenerateChestContent(chest);
                   drops.GetCurrencyDrops(chest);
               }
           });
}

// Each of the three runs loads the configuration anew, outside its timed part.
static const Bench chests("chests-100k-ms", "ms", "<1000", [] { return MedianOf(3, OpenChests); });
