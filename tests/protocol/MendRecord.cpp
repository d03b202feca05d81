#include "protocol/MendRecord.h"

#include <gtest/gtest.h>

#include "protocol/TrackProgressions.h"

namespace vexa {

using engine::Json;

// The next day's claim may bring no money: that is no loss, and an older state doesn't bring it back.
TEST(MendRecord, LeavesYesterdaysPayBehind) {
    const auto stateWith = [](std::optional<std::map<std::string, int>> paid) {
        TrackProgressions tracks;
        tracks.Progressions.emplace_back("login").Paid = std::move(paid);
        Json data = Json::Object(), record = Json::Object();
        data.Set("RT", engine::ToJson(tracks).Text());
        record.Set("JD", std::move(data));
        return record;
    };
    const Json today = stateWith({}), yesterday = stateWith({{{"SC", 100}}});
    Mending found;
    EXPECT_EQ(MendRecord(today, yesterday, found)["JD"].Text(), today["JD"].Text());
    EXPECT_FALSE(found.IsNeeded());
    EXPECT_EQ(MendRecord(yesterday, today, found)["JD"].Text(), yesterday["JD"].Text());
    EXPECT_FALSE(found.IsNeeded());
}

}  // namespace vexa
