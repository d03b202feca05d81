#include "server/Allowance.h"

#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "protocol/Endpoints.h"
#include "protocol/Receipt.h"
#include "server/AnalyticsLog.h"
#include "server/Clock.h"
#include "server/calls/GameServer.h"

using engine::Json;
using vexa::Endpoints;

namespace {

class Household : public testing::Test {
protected:
    struct Player {
        std::string Id, Token, Password;
    };
    Household() { server::Allowance::Most = 300 << 10; }
    ~Household() override { server::Allowance::Most = _usual; }

    Player LogIn(const std::string& address, const Player& known = {}) {
        const Json login = Json::Object({{"_id", known.Id}, {"PPW", known.Password}});
        const auto answer = game.Handle(Endpoints::LOGIN, "", Json::Object({{"D", login}}).Text(), address);
        const Json record = engine::ParseJson(answer.Body).Value;
        return {record["_id"].AsString(), record["AD"]["T"].AsString(), record["A"]["PW"].AsString()};
    }
    int Ask(const Player& player, const std::string& address, const char* path, const Json& data) {
        return game.Handle(path, player.Token, Json::Object({{"D", data}}).Text(), address).Status;
    }
    int Save(const Player& player, const std::string& address, std::size_t size) {
        const Json texts = Json::Object({{"PS", std::string(size, 'x')}});
        return Ask(player, address, Endpoints::SYNC_PLAYER, Json::Object({{"_id", player.Id}, {"JD", texts}}));
    }

    server::GameServer game{engine::Files::Data()};
    const std::int64_t _usual = server::Allowance::Most;
};

// Whatever they leave: records, receipts, what they say. For them the disk is full; others notice nothing.
TEST_F(Household, LeavesOnlySoMuch) {
    const std::string crowded = "1.2.3.4", quiet = "5.6.7.8";
    const Player ann = LogIn(quiet);
    std::vector<Player> crowd;
    int saved = 0;
    for (int i = 0; i < 10; ++i) {
        crowd.push_back(LogIn(crowded));
        if (!crowd.back().Id.empty()) saved += Save(crowd.back(), crowded, 60'000) == 200;
    }
    EXPECT_GE(saved, 3);
    EXPECT_LE(saved, 5);
    const Player& first = crowd.front();
    EXPECT_EQ(Save(first, crowded, 120'000), 503);
    EXPECT_EQ(Save(first, crowded, 59'000), 200) << "what takes no more room";
    EXPECT_EQ(LogIn(crowded, first).Id, first.Id);
    int receipts = 0;
    for (int i = 0; i < 1000; ++i) {
        const Json receipt =
            Json::Object({{"R", vexa::Receipt{std::to_string(i) + std::string(90, 'a'), "p", 1}.Text()}});
        receipts += Ask(first, crowded, Endpoints::STORE_CHECK_RECEIPT, receipt) == 200;
    }
    EXPECT_LT(receipts, 1000);
    EXPECT_EQ(Save(ann, quiet, 60'000), 200);
    server::Clock::Skipped += 30 * 86400;
    EXPECT_EQ(Save(LogIn(crowded, first), crowded, 120'000), 200) << "a month later";
}

// However many they are, and earlier players go on.
TEST(Allowance, StrangersNeverFillASmallDisk) {
    constexpr std::int64_t Disk = 200 << 20, Record = 100 << 10, Now = 1'800'000'000;
    server::Allowance allowance;
    std::int64_t left = 0;
    const auto leave = [&](const std::string& address, std::int64_t bytes) {
        const bool may = allowance.Take(address, bytes, Now, static_cast<std::uintmax_t>(Disk - left));
        if (may) left += bytes;
        return may;
    };
    EXPECT_TRUE(leave("ann", Record));
    for (int stranger = 0; stranger < 20; ++stranger)
        while (leave("stranger " + std::to_string(stranger), Record)) {
        }
    EXPECT_GT(left, Disk / 5);
    EXPECT_LT(left, Disk / 3) << "the copy of the records needs as much again, and so does the next one";
    EXPECT_TRUE(leave("ann", Record));
}

TEST(AnalyticsLog, KeepsWhatOthersHaveTold) {
    server::AnalyticsLog log(engine::Files::Data());
    const std::string rubbish = R"({"Type":"x","Data":")" + std::string(2000, 'x') + "\"}";
    EXPECT_TRUE(log.Take(R"({"Type":"AppStarted"})", "5.6.7.8"));
    for (int i = 0; i < 20'000; ++i) log.Take(rubbish, "1.2.3.4");  // 40 MB
    EXPECT_TRUE(log.Take(R"({"Type":"AppQuit"})", "5.6.7.8"));
    const std::string kept = engine::Files::Read(engine::Files::Data() / "events.jsonl").value_or("");
    EXPECT_NE(kept.find("AppStarted"), std::string::npos);
    EXPECT_NE(kept.find("AppQuit"), std::string::npos);
}

}  // namespace
