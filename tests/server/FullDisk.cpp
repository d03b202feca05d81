#include <gtest/gtest.h>
#include <sys/mount.h>

#include <atomic>
#include <fstream>
#include <thread>

#include "engine/base/Files.h"
#include "protocol/Endpoints.h"
#include "server/calls/GameServer.h"
#include "server/start/LocalServer.h"

using engine::Json;
using vexa::Endpoints;

namespace {

// Each test gets a small disk of its own. Only root can make one.
class FullDisk : public testing::Test {
protected:
    FullDisk() {
        std::filesystem::create_directories(_place);
        _mounted = mount("tmpfs", _place.c_str(), "tmpfs", 0, "size=4m") == 0;
    }
    ~FullDisk() override {
        if (_mounted) umount2(_place.c_str(), MNT_DETACH);
    }

    // Fills the disk until the server refuses another save, then frees it. Does so several times.
    void FillAndFree(int times, const std::atomic<int>& refused) const {
        for (int i = 0; i < times; ++i) {
            const int before = refused;
            const std::filesystem::path filler = _place / "filler";
            std::ofstream stream(filler);
            while (stream << std::string(4096, 'x') << std::flush) {
            }
            stream.close();
            for (int wait = 0; wait < 300 && refused == before; ++wait)
                std::this_thread::sleep_for(std::chrono::milliseconds(1));
            std::filesystem::remove(filler);
            std::this_thread::sleep_for(std::chrono::milliseconds(30));
        }
    }

    const std::filesystem::path _place = engine::Files::Data() / "small-disk";
    bool _mounted = false;
};

struct Saver {
    std::string Id, Token;
    int Acknowledged = 0;  // number of the last save that the server has accepted

    void LogIn(server::GameServer& game) {
        const Json answer = engine::ParseJson(game.Handle(Endpoints::LOGIN, "", R"({"D":{}})").Body).Value;
        Id = answer["_id"].AsString();
        Token = answer["AD"]["T"].AsString();
    }
    // Saves a wallet whose text BD begins with the save's number. Up to a limit, each text is a little longer than the
    // one before, so that it needs new room on the disk.
    bool Save(server::GameServer& game, int number) {
        const Json wallet = Json::Object(
            {{"BD", std::to_string(number) + std::string(4000 + static_cast<std::size_t>(number % 500) * 20, '.')}});
        const Json body = Json::Object({{"D", Json::Object({{"_id", Id}, {"W", wallet}})}});
        if (game.Handle(Endpoints::SYNC_PLAYER, Token, body.Text()).Status != 200) return false;
        Acknowledged = number;
        return true;
    }
};

TEST_F(FullDisk, LosesNoSaveThatWasAcknowledged) {
    if (!_mounted) GTEST_SKIP() << "needs a disk of its own, which only root can make";
    std::vector<Saver> players(12);
    std::atomic<int> refused = 0;
    {
        server::GameServer game(_place / "server");
        for (Saver& player : players) player.LogIn(game);
        std::atomic<bool> ended = false;
        std::vector<std::thread> threads;
        for (Saver& player : players)
            threads.emplace_back([&] {
                for (int number = 1; !ended; ++number) refused += !player.Save(game, number);
            });
        FillAndFree(20, refused);
        ended = true;
        for (std::thread& thread : threads) thread.join();
    }
    server::GameServer again(_place / "server");
    for (const Saver& player : players) {
        const Json record = engine::ParseJson(again.Handle(Endpoints::GET_PLAYER, player.Token, "{}").Body).Value;
        EXPECT_EQ(std::atoi(record["W"]["BD"].AsString().c_str()), player.Acknowledged);
        EXPECT_GT(player.Acknowledged, 10);
    }
    EXPECT_GT(refused, 0) << "the disk never was full";
}

TEST_F(FullDisk, IsTheReasonThatTheServerGivesWhenItCannotStart) {
    if (!_mounted) GTEST_SKIP() << "needs a disk of its own, which only root can make";
    {
        const server::GameServer game(_place / "server");  // makes its files while there is room
    }
    // A start writes several files. How much room is free decides which of them finds the disk full. So the test tries
    // several amounts, and more than one of them must be too small.
    int failed = 0;
    for (const std::uintmax_t freeKB : {0, 40, 80, 120, 160, 260, 300}) {
        const std::filesystem::path filler = _place / "filler";
        std::ofstream stream(filler);
        while (stream << std::string(4096, 'x') << std::flush) {
        }
        stream.close();
        std::filesystem::resize_file(filler, std::filesystem::file_size(filler) - (freeKB << 10));
        const server::LocalServer server({.Folder = _place / "server"});
        while (!server.HasFailed() && !server.IsReady()) std::this_thread::yield();
        if (!server.HasFailed()) continue;
        ++failed;
        EXPECT_NE(server.Trouble().find("is full"), std::string::npos) << freeKB << " KB free: " << server.Trouble();
    }
    EXPECT_GT(failed, 1);
}

}  // namespace
