#include <fstream>
#include <string>

#include "benches/Bench.h"
#include "benches/WholeGame.h"

static const Bench firstPicture("first-picture-ms", "ms", "<500", [] {
    const std::string picture = engine::Files::Data() / "first.png";
    return MedianOf(7, [&] { return SecondsOf([&] { RunWholeGame({"--picture", picture, "--at", "0"}); }) * 1000; });
});

// Splash, main scene and the first popup.
static const Bench memory("shell-memory-mb", "MB", "<150", [] {
    const std::string script = engine::Files::Data() / "wait.txt";
    std::ofstream(script) << "wait 6\nquit\n";
    return RunWholeGame({"--script", script});
});
