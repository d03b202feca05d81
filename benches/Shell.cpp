#include <fcntl.h>
#include <sys/wait.h>
#include <unistd.h>

#include <chrono>
#include <filesystem>
#include <fstream>
#include <string>
#include <thread>
#include <vector>

#include "benches/Bench.h"
#include "engine/base/Files.h"

// The most that a process held at once, in megabytes; `otherwise` when it has ended. What the system tells at the end
// would count this program too, from which the child came.
static double MostMemory(pid_t process, double otherwise) {
    std::ifstream status("/proc/" + std::to_string(process) + "/status");
    for (std::string word; status >> word;)
        if (double kilobytes = 0; word == "VmHWM:" && status >> kilobytes) return kilobytes / 1024;
    return otherwise;
}

// Runs the game itself to its end; answers the megabytes that it took.
static double RunGame(std::vector<std::string> options) {
    const std::string game = std::filesystem::read_symlink("/proc/self/exe").parent_path() / "skidmoor";
    options.insert(options.begin(), game);
    options.insert(options.end(), {"--data", engine::Files::Data()});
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

static const Bench firstPicture("first-picture-ms", "ms", "<500", [] {
    const std::string picture = engine::Files::Data() / "first.png";
    return MedianOf(7, [&] { return SecondsOf([&] { RunGame({"--picture", picture, "--at", "0"}); }) * 1000; });
});

// Splash, main scene and the first popup.
static const Bench memory("shell-memory-mb", "MB", "<150", [] {
    const std::string script = engine::Files::Data() / "wait.txt";
    std::ofstream(script) << "wait 6\nquit\n";
    return RunGame({"--script", script});
});
