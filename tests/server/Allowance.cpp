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
    Household() { server::Allowance::Most = 300 << 10; }  // bytes that each address may store
    ~Household() override { server::Allowance::Most = _usual; }

    Player LogIn(const std::string& address, const Player& known = {}) {
        const Json login = Json::Object({{"_id", known.Id}, {"PPW", known.Password}});
        const auto answer = game.Handle(Endpoints::LOGIN, "", Json::Object({{"D", login}}).Text(), address);
        const Json record = engine::ParseJson(answer.Body).Value;
        return {record["_id"].AsString(), record["AD"]["T"].AsString(), record["A"]["PW"].AsString()};
    }
    // Returns the status of the answer.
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

// When an address has reached its limit, its players are told that the disk is full. Others can save as before.
TEST_F(Household, FillsOnlyItsShareOfTheDisk) {
    const std::string crowded = "1.2.3.4", quiet = "5.6.7.8";
    const Player ann = LogIn(quiet);
    std::vector<Player> crowd;
    int saved = 0;
    for (int i = 0; i < 10; ++i) {
        crowd.push_back(LogIn(crowded));
        if (!crowd.back().Id.empty()) saved += Save(crowd.back(), crowded, 60'000) == 200;
    }
    EXPECT_GE(saved, 3) << "300 KB hold five records of 60 KB, or fewer, because log-ins take room, too";
    EXPECT_LE(saved, 5);
    const Player& first = crowd.front();
    EXPECT_EQ(Save(first, crowded, 120'000), 503);
    EXPECT_EQ(Save(first, crowded, 59'000), 200) << "the record needs no more room than before";
    EXPECT_EQ(LogIn(crowded, first).Id, first.Id);
    int receipts = 0;
    for (int i = 0; i < 1000; ++i) {
        const Json receipt =
            Json::Object({{"R", vexa::Receipt{std::to_string(i) + std::string(90, 'a'), "p", 1}.Text()}});
        receipts += Ask(first, crowded, Endpoints::STORE_CHECK_RECEIPT, receipt) == 200;
    }
    EXPECT_LT(receipts, 1000) << "receipts take room, too";
    EXPECT_EQ(Save(ann, quiet, 60'000), 200);
    server::Clock::Skipped += 30 * 86400;
    EXPECT_EQ(Save(LogIn(crowded, first), crowded, 120'000), 200)
        << "a month later, the address may store as much again";
}

// Each address may fill only a 64th of the free space. So even many addresses leave some for players who came before
// them.
TEST(Allowance, ManyStrangersDontFillASmallDisk) {
    constexpr std::int64_t Disk = 200 << 20, Record = 100 << 10, Now = 1'800'000'000;
    server::Allowance allowance;
    std::int64_t stored = 0;  // bytes from all addresses together
    const auto store = [&](const std::string& address, std::int64_t bytes) {
        const bool may = allowance.Take(address, bytes, Now, static_cast<std::uintmax_t>(Disk - stored));
        if (may) stored += bytes;
        return may;
    };
    EXPECT_TRUE(store("ann", Record));
    for (int stranger = 0; stranger < 20; ++stranger)
        while (store("stranger " + std::to_string(stranger), Record)) {
        }
    EXPECT_GT(stored, Disk / 5);
    EXPECT_LT(stored, Disk / 3) << "the disk must also hold a copy of the records, and for a while the next copy";
    EXPECT_TRUE(store("ann", Record));
}

TEST(AnalyticsLog, KeepsEventsOfOthersWhenOneAddressSendsTooMany) {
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
