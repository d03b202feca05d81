#pragma once

#include "core/UseEngine.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// Shows which car parts come out when their table is drawn from `DropRuns` times.
class LootTester : public Component {
public:
    Ref<Text> ResultLabel;
    int DropRuns = 100;
    int UnlockLevel = 1;  // the player's tier for which the table is made

    void RunMassiveBatchLootTest();

    static void Describe(auto& type) {
        type.Field("ResultLabel", &LootTester::ResultLabel);
        type.Field("DropRuns", &LootTester::DropRuns);
        type.Field("UnlockLevel", &LootTester::UnlockLevel);
    }
};

}  // namespace vexa
