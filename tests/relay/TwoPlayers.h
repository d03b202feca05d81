#pragma once

#include <gtest/gtest.h>

#include <chrono>
#include <thread>

#include "engine/base/Application.h"
#include "relay/room/NetClient.h"
#include "server/relay/RelayServer.h"

namespace vexa::relay {

// Two members of a room on a relay of their own.
struct TwoPlayers : testing::Test {
    static constexpr int AnyFreePort = 0;
    static inline const Json NoOtherRelays;

    // On a developer's relay, a player may end a race before it is driven.
    explicit TwoPlayers(bool isDevelopers = false) : Relay("127.0.0.1", AnyFreePort, NoOtherRelays, isDevelopers) {
        Application::SetHeadless(true);
        SetLogLevel(LogLevel::Error);
    }
    ~TwoPlayers() override {
        First.reset();
        Second.reset();
        World::Instance().Clear();
        SetLogLevel(LogLevel::Info);
    }

    // Runs frames until the condition holds. Returns false when that takes more than 20 seconds.
    template <class Condition>
    static bool Until(Condition condition) {
        const auto end = std::chrono::steady_clock::now() + std::chrono::seconds(20);
        while (!condition()) {
            if (std::chrono::steady_clock::now() > end) return false;
            World::Instance().Frame(1 / 60.0f);
            std::this_thread::sleep_for(std::chrono::milliseconds(1));
        }
        return true;
    }
    static std::size_t Members(const NetClient& client) { return client.Room->Clients.size(); }

    void Meet() {
        for (NetClient* client : {First.get(), Second.get()}) {
            client->Connect({"127.0.0.1", Relay.Port(), "lobby", Json::Object({{"is_ranked", false}})});
            ASSERT_TRUE(Until([=] { return client->Room->HasJoinedRoom; }));
        }
        ASSERT_TRUE(Until([this] { return Members(*First) == 2; }));
    }

    server::RelayServer Relay;
    std::unique_ptr<NetClient> First = std::make_unique<NetClient>(), Second = std::make_unique<NetClient>();
};

}  // namespace vexa::relay
