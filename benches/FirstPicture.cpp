/*
 * Runs the game nine times as a process of its own and takes the median time until it has saved a
 * picture and ended.
 */
#include <cstdlib>
#include <filesystem>
#include <string>

#include "benches/Bench.h"

// From the start of the process until its first picture is drawn, saved, and the process gone.
static double FirstPicture() {
    namespace fs = std::filesystem;
    const fs::path game = fs::read_symlink("/proc/self/exe").parent_path() / "skidmoor";
    const fs::path folder = fs::temp_directory_path() / "skidmoor-first-picture";
    const std::string command = "'" + game.string() + "' --data '" + (folder / "data").string() + "' --picture '" +
                                (folder / "picture.png").string() + "' >/dev/null 2>&1";
    fs::create_directories(folder);
    const double time = MedianOf(9, [&] {
        // Otherwise the picture of the run before would make a failed run look like a good one.
        fs::remove(folder / "picture.png");
        const double seconds = SecondsOf([&] { std::system(command.c_str()); });
        // A run without a picture counts as 1e9 ms, far over the goal of 500.
        return fs::exists(folder / "picture.png") ? seconds * 1000 : 1e9;
    });
    fs::remove_all(folder);
    return time;
}

static const Bench firstPicture("first-picture-ms", "ms", "<500", FirstPicture);
