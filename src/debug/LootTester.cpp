#include "debug/LootTester.h"

#include "engine/scene/Call.h"
#include "gamedata/parts/LootGenerator.h"

namespace vexa {

static RegisterComponent<LootTester> registered("LootTester");
static RegisterCall<&LootTester::RunMassiveBatchLootTest> runs("LootTester.Run");

void LootTester::RunMassiveBatchLootTest() {
    // UnlockLevel never changes, so one table serves all runs.
    if (!LootGenerator::MasterCarPartDropTable) LootGenerator::GenerateCarPartTableTESTING(UnlockLevel);
    ResultLabel->Value = LootGenerator::GenerateCarPartBatchTest(DropRuns);
}

}  // namespace vexa
