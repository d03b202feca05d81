#include "player/saving/MergeRecords.h"

#include <gtest/gtest.h>

namespace vexa {

using engine::Json;

TEST(MendRecord, MissesNoClaimsInARecordFromBeforeTheyWereNoted) {
    const auto stateWith = [](const char* tracks) { return Json::Object({{"JD", Json::Object({{"RT", tracks}})}}); };
    const Json earlier = stateWith(R"({"Progressions":[],"Completed":[]})"),
               later = stateWith(R"({"Progressions":[],"Completed":[],"Claims":[{"Id":"letter","Gained":{"SC":7}}]})");
    Mending found;
    EXPECT_EQ(MendRecord(earlier, later, found)["JD"].Text(), earlier["JD"].Text());
    EXPECT_EQ(MendRecord(later, earlier, found)["JD"].Text(), later["JD"].Text());
    EXPECT_FALSE(found.IsNeeded());
}

}  // namespace vexa
