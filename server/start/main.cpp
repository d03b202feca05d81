#include <arpa/inet.h>
#include <ifaddrs.h>
#include <malloc.h>
#include <net/if.h>

#include <csignal>
#include <cstdio>
#include <optional>
#include <string>
#include <thread>

#include "engine/base/Files.h"
#include "server/http/Door.h"
#include "server/http/OpenFiles.h"
#include "server/start/FolderCopy.h"
#include "server/start/LocalServer.h"
#include "server/start/Options.h"
#include "server/start/RelayProcess.h"

// The program of a separate server: it keeps the players' garages. Unless told otherwise, it also runs a relay, through
// which players race each other.

using server::Options;

// The addresses by which other machines of the same network reach this one.
static std::vector<std::string> AddressesHere() {
    std::vector<std::string> addresses;
    ifaddrs* all = nullptr;
    if (getifaddrs(&all) != 0) return addresses;
    for (const ifaddrs* at = all; at; at = at->ifa_next) {
        if (!at->ifa_addr || at->ifa_addr->sa_family != AF_INET || (at->ifa_flags & IFF_LOOPBACK)) continue;
        char text[INET_ADDRSTRLEN];
        inet_ntop(AF_INET, &reinterpret_cast<const sockaddr_in*>(at->ifa_addr)->sin_addr, text, sizeof text);
        addresses.emplace_back(text);
    }
    freeifaddrs(all);
    return addresses;
}

static std::vector<int> RelayPorts(const Options& options) {
    if (!options.HasRelay) return {};
    const int races = options.Server.RelayPort, matchmaking = races + 1, chat = races + 2;
    return {races, matchmaking, chat};
}

static void TellHowToPlay(const Options& options) {
    const server::LocalServer::Settings& settings = options.Server;
    std::string name = settings.Names.empty() ? "127.0.0.1" : settings.Names.front();
    // Without brackets the end of an IPv6 address would be taken for the port.
    if (name.find(':') != std::string::npos) name = "[" + name + "]";
    const std::string password = settings.LoginPassword.empty() ? "" : " --password ...";
    std::string ports = std::to_string(settings.GamePort) + ", " + std::to_string(settings.BackendPort);
    for (const int port : RelayPorts(options)) ports += ", " + std::to_string(port);
    std::printf(
        "Players come to https://%s:%d. Give each of them %s, and they start with:\n\n"
        "    ./play --connect %s:%d --certificate certificate.pem%s\n\n"
        "These TCP ports must be open to them: %s\n",
        name.c_str(), settings.GamePort, std::filesystem::absolute(settings.Folder / "certificate.pem").c_str(),
        name.c_str(), settings.GamePort, password.c_str(), ports.c_str());
    std::fflush(stdout);
}

static int Copy(const Options& options) try {
    server::CopyFolder(options.Server.Folder, options.CopyTo);
    return 0;
} catch (const std::exception& failure) {
    std::fprintf(stderr, "Nothing was copied. %s\n", failure.what());
    return 1;
}

// The relay's arguments.
static std::vector<std::string> RelayLine(const server::LocalServer::Settings& settings) {
    std::vector<std::string> line = {"--listen",  settings.Address,
                                     "--port",    std::to_string(settings.RelayPort),
                                     "--content", std::filesystem::absolute(engine::Files::Content())};
    const std::filesystem::path list = settings.Folder / "relays.json";
    if (std::filesystem::exists(list)) line.insert(line.end(), {"--relays", list});
    // When players need a password, the relay lets in only those who are in the server's records.
    if (!settings.LoginPassword.empty()) line.insert(line.end(), {"--players", settings.Folder / "players.sqlite"});
    return line;
}

static volatile std::sig_atomic_t ending = 0;  // 1: the server was told to end

// Serves until it is told to end, or something fails. Returns the program's exit code.
static int Serve(const Options& options) {
    for (const int signal : {SIGINT, SIGTERM}) std::signal(signal, [](int) { ending = 1; });
    const server::LocalServer server(options.Server);
    std::optional<server::RelayProcess> relay;
    bool isOpen = false;  // players can come
    constexpr int TurnsPerSecond = 20;
    for (int turn = 0; !ending && !server.HasFailed(); ++turn) {
        if (!isOpen && server.IsReady()) {
            isOpen = true;
            if (options.HasRelay) relay.emplace(RelayLine(options.Server));
            TellHowToPlay(options);
        }
        if (relay && !relay->KeepRunning()) return 1;
        if (turn % TurnsPerSecond == 0) malloc_trim(0);  // gives back the memory that long answers took
        std::this_thread::sleep_for(std::chrono::milliseconds(1000 / TurnsPerSecond));
    }
    return server.HasFailed() ? 1 : 0;
}

int main(int count, char** arguments) {
    // Memory comes from pools, and a pool keeps the memory that its longest answer took. Without this limit, there
    // would be a pool for each thread.
    mallopt(M_ARENA_MAX, 4);
    auto parsed = Options::Parse({arguments + 1, arguments + count});
    if (!parsed) return 2;
    Options& options = *parsed;
    if (options.Help) {
        Options::PrintHelp();
        return 0;
    }
    if (!options.CopyTo.empty()) return Copy(options);
    if (engine::Files::List("tracks").empty()) {
        std::fputs("The game's content isn't here: name its folder with --content\n", stderr);
        return 1;
    }
    server::AskForOpenFiles();
    for (const int port : RelayPorts(options)) {
        const std::string trouble = server::DoorTrouble(options.Server.Address, port);
        if (trouble.empty()) continue;
        std::fprintf(stderr, "The relay can't run. %s\n", trouble.c_str());
        return 1;
    }
    const bool listensOnAllAddresses = options.Server.Address == "0.0.0.0" || options.Server.Address == "::";
    for (const std::string& address : listensOnAllAddresses ? AddressesHere() : std::vector{options.Server.Address})
        options.Server.Names.push_back(address);
    return Serve(options);
}
