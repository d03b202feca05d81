#pragma once

#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Draws `DropRuns` car parts at random, and shows how many of each tier and quality have come out.
class LootTester : public Component {
public:
    Ref<Text> ResultLabel;
    int DropRuns = 1;
    int UnlockLevel = 1;  // the player's tier, which decides how likely each part is

    void RunMassiveBatchLootTest();

    static void Describe(auto& type) {
        type.Field("ResultLabel", &LootTester::ResultLabel);
        type.Field("DropRuns", &LootTester::DropRuns);
        type.Field("UnlockLevel", &LootTester::UnlockLevel);
    }
};

}  // namespace vexa
