#include <malloc.h>

#include <charconv>
#include <csignal>
#include <cstdio>
#include <string>
#include <string_view>

#include "engine/base/Files.h"
#include "server/http/Door.h"
#include "server/http/OpenFiles.h"
#include "server/relay/RelayRole.h"
#include "server/relay/RelayServer.h"

// The relay listens at three ports in a row. --port names the first one, for race rooms. The second one is for
// matchmaking, and the third one for chat.
static constexpr int PortsInUse = 3;

static int Help(int exitCode) {
    std::puts(
        "skidmoor-relay [--listen ADDRESS] [--port N] [--content DIR] [--relays FILE] [--players RECORDS]\n"
        "               [--developer]\n"
        "Carries the packets of online races between players. It listens at ADDRESS, an address of this machine.\n"
        "Races use port N, matchmaking N + 1 and chats N + 2. DIR is the folder with the game's content.\n"
        "FILE lists relays: each match goes to the nearest of them. Without FILE, all matches come to this relay.\n"
        "RECORDS is the players.sqlite of a game server: only its players may come.\n"
        "On a developer's relay the key B may end a race.");
    return exitCode;
}

// Reads the relay's first port. False when the text is no port, or one too high to leave room for the other two.
static bool ReadPort(std::string_view text, int& port) {
    const auto read = std::from_chars(text.data(), text.data() + text.size(), port);
    constexpr int LargestPort = 65535, LargestFirstPort = LargestPort - (PortsInUse - 1);
    return read.ec == std::errc() && read.ptr == text.data() + text.size() && port > 0 && port <= LargestFirstPort;
}

int main(int count, char** arguments) {
    // Packets for a player with a slow link pile up in a large block of memory. With this setting, a block of 32 KB or
    // more goes back to the system as soon as it is freed.
    mallopt(M_MMAP_THRESHOLD, 32 << 10);
    std::string address = "127.0.0.1";
    int port = 6000;
    engine::Json relays;
    bool isDevelopersRelay = false;
    for (int i = 1; i < count; i += 2) {
        const std::string_view name = arguments[i], value = i + 1 < count ? arguments[i + 1] : "";
        if (name == "--help") return Help(0);
        if (name == "--developer") {
            isDevelopersRelay = true;
            --i;  // --developer has no value
        } else if (name == "--listen" && !value.empty())
            address = value;
        else if (name == "--content" && !value.empty())
            engine::Files::SetContent(value);
        else if (name == "--relays" && !value.empty()) {
            relays = engine::Files::ReadJson(std::string(value));
            if (relays.IsNull()) return 2;
        } else if (name == "--players" && !value.empty())
            server::RelayRole::PlayersFile = value;
        else if (name == "--port") {
            if (!ReadPort(value, port)) return Help(2);
        } else
            return Help(2);
    }

    // Without tracks and cars any lap time would be believed, and all bots would drive the same car.
    if (engine::Files::List("tracks").empty()) {
        std::fputs("The relay can't run. The game's content isn't here: name its folder with --content\n", stderr);
        return 1;
    }
    for (int i = 0; i < PortsInUse; ++i)
        if (const std::string trouble = server::DoorTrouble(address, port + i); !trouble.empty()) {
            std::fprintf(stderr, "The relay can't run. %s\n", trouble.c_str());
            return 1;
        }

    server::AskForOpenFiles();

    // Two signals end the relay. They must be blocked in every thread, so that they wait until sigwait takes them
    // below. The relay's own thread blocks them, too, because it is started after this.
    sigset_t endSignals;
    sigemptyset(&endSignals);
    sigaddset(&endSignals, SIGINT);
    sigaddset(&endSignals, SIGTERM);
    pthread_sigmask(SIG_BLOCK, &endSignals, nullptr);

    const server::RelayServer relay(address, port, std::move(relays), isDevelopersRelay);
    if (relay.Port() == 0) return 1;  // another program has taken a port just now
    std::printf("%s:%d\n", address.c_str(), relay.Port());
    std::fflush(stdout);
    int signal = 0;
    sigwait(&endSignals, &signal);
    return 0;
}
