#include <fcntl.h>
#include <sys/resource.h>
#include <sys/wait.h>
#include <unistd.h>

#include <filesystem>
#include <fstream>
#include <string>
#include <vector>

#include "benches/Bench.h"
#include "engine/base/Files.h"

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
    rusage used{};
    int status = 0;
    wait4(child, &status, 0, &used);
    return static_cast<double>(used.ru_maxrss) / 1024;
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
