#include "app/OwnRelay.h"

#include <fcntl.h>
#include <spawn.h>
#include <unistd.h>

#include <array>
#include <filesystem>
#include <system_error>

#include "core/UseEngine.h"
#include "core/values/EnvironmentSettings.h"
#include "engine/base/Files.h"
#include "protocol/relay/Asio.h"
#include "server/relay/RelayServer.h"

namespace vexa {

using asio::ip::tcp;

// The relay's process finds its listening sockets under these file descriptors: for race rooms, matchmaking and chats.
static constexpr std::array<int, 3> Doors = {3, 4, 5};
static constexpr int FirstClosed = 6;  // the relay's process gets no open file from this number on
// When the game that started the relay has ended, the relay ends after this many seconds without players. It can't end
// at once: players who change from one room to another are gone for a moment.
static constexpr int LongestAlone = 5;

// Starts the relay's process and hands the listening sockets to it. The process shares nothing else with this game: it
// has no terminal, doesn't hold the lock of the player's folder, and goes on when the game ends. Returns false when it
// can't be started.
static bool StartProcess(const std::vector<tcp::acceptor>& doors) {
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    for (const int file : {STDIN_FILENO, STDOUT_FILENO, STDERR_FILENO})
        posix_spawn_file_actions_addopen(&files, file, "/dev/null", O_RDWR, 0);
    // A socket of this game may have a number from `Doors` that is meant for another socket. So each socket is first
    // copied to a number above `Doors`: then none is overwritten.
    std::array<int, Doors.size()> copies{};
    for (std::size_t i = 0; i < Doors.size(); ++i) {
        copies[i] = fcntl(const_cast<tcp::acceptor&>(doors[i]).native_handle(), F_DUPFD_CLOEXEC, FirstClosed);
        posix_spawn_file_actions_adddup2(&files, copies[i], Doors[i]);
    }
    posix_spawn_file_actions_addclosefrom_np(&files, FirstClosed);
    posix_spawnattr_t how;
    posix_spawnattr_init(&how);
    posix_spawnattr_setflags(&how, POSIX_SPAWN_SETSID);

    std::vector<std::string> words = {"skidmoor", OwnRelay::Command, std::to_string(getpid()),
                                      std::filesystem::absolute(Files::Content())};
    if (EnvironmentSetting::StartsWithCheats) words.emplace_back("developer");
    std::vector<char*> arguments;
    for (std::string& word : words) arguments.push_back(word.data());
    arguments.push_back(nullptr);
    pid_t process = 0;
    const int failure = posix_spawn(&process, "/proc/self/exe", &files, &how, arguments.data(), environ);
    posix_spawnattr_destroy(&how);
    posix_spawn_file_actions_destroy(&files);
    for (const int copy : copies) close(copy);
    return failure == 0;
}

// Opens the relay's ports before its process starts. So a player who connects at once isn't refused: he waits until the
// relay answers.
void OwnRelay::Serve(const std::string& host, int port) {
    if (host != "127.0.0.1") return;  // another machine's relay can't be started from here
    asio::io_context context;
    std::vector<tcp::acceptor> doors;
    try {
        for (std::size_t i = 0; i < Doors.size(); ++i)
            doors.emplace_back(context, tcp::endpoint(asio::ip::address_v4::loopback(),
                                                      static_cast<unsigned short>(port + static_cast<int>(i))));
    } catch (const std::system_error&) {
        return;  // a relay is there already, started by this game or another
    }
    if (!StartProcess(doors)) LogWarning("No relay for online races can be started");
}

int OwnRelay::Run(const std::vector<std::string>& arguments) {
    if (arguments.size() < 2) return 2;
    const std::string& game = arguments[0];  // the number of its process
    const bool isForDevelopers = arguments.size() > 2;
    Files::SetContent(arguments[1]);
    std::filesystem::current_path("/");
    const server::RelayServer relay(Doors, isForDevelopers);
    if (relay.Port() == 0) return 1;
    const auto isGameRunning = [&] { return std::to_string(getppid()) == game; };
    while (isGameRunning() || relay.SecondsAlone() < LongestAlone) sleep(1);
    return 0;
}

}  // namespace vexa
