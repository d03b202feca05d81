#include "benches/WholeGame.h"

#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <fstream>
#include <thread>

// The most memory that the process has held at once so far, in megabytes. Returns `lastKnown` when the process has just
// ended. (getrusage would tell the memory of ended children, but would count this program's own memory, too: a child
// begins as a copy of it.)
static double MostMemory(pid_t process, double lastKnown) {
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    for (std::string word; status >> word;)
        if (double kilobytes = 0; word == "VmHWM:" && status >> kilobytes) return kilobytes / 1024;
    return lastKnown;
}

double RunWholeGame(std::vector<std::string> options, const std::filesystem::path& player) {
    const std::string game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "skidmoor";
    // The folder comes first: a command such as --race takes all that follows it.
    options.insert(options.begin(), {game, "--data", player});
    std::vector<char*> words;
    for (std::string& option : options) words.push_back(option.data());
    words.push_back(nullptr);
    const pid_t child = fork();
    if (child == 0) {
        const int nowhere = open("/dev/null", O_WRONLY);
        dup2(nowhere, STDOUT_FILENO);
        dup2(nowhere, STDERR_FILENO);
        setenv("SDL_VIDEODRIVER", "offscreen", 1);
        execv(game.c_str(), words.data());
        _exit(127);
    }
    double memory = 0;
    while (waitpid(child, nullptr, WNOHANG) == 0) {
        memory = MostMemory(child, memory);
        std::this_thread::sleep_for(std::chrono::milliseconds(2));
    }
    return memory;
}
