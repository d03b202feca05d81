#include <fstream>
#include <string>

#include "benches/Bench.h"
#include "benches/WholeGame.h"

// How long the game takes from its start to its first picture.
static const Bench firstPicture("first-picture-ms", "ms", "<500", [] {
    const std::string picture = engine::Files::Data() / "first.png";
    return MedianOf(7, [&] { return SecondsOf([&] { RunWholeGame({"--picture", picture, "--at", "0"}); }) * 1000; });
});

// The most memory that the game takes in its first 6 seconds. By then its first popup is open: the terms of service.
static const Bench memory("shell-memory-mb", "MB", "<150", [] {
    const std::string script = engine::Files::Data() / "wait.txt";
    std::ofstream(script) << "wait 6\nquit\n";
    const double mostMegabytes = RunWholeGame({"--script", script});
    return mostMegabytes;
});
