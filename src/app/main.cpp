#include <malloc.h>

#include <cstdio>
#include <filesystem>
#include <string_view>

#include "app/Boot.h"
#include "app/Command.h"
#include "app/Game.h"
#include "app/Options.h"
#include "app/OwnRelay.h"
#include "app/TemporaryPlayerFolder.h"
#include "core/values/Gval.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

// The lowest level of the log that reaches the terminal: errors always do, and information only for developers who
// watch.
static engine::LogLevel LowestShown(const vexa::Options& options) {
    if (!options.Command.empty()) return engine::LogLevel::Error;  // what a command prints is its result
    const bool isWatched = !options.Headless && options.Picture.empty();
    return options.Developer && isWatched ? engine::LogLevel::Info : engine::LogLevel::Warning;
}

// Tells in which folder the game plays: a good run prints nothing else.
static void TellWhere(const vexa::Options& options) {
    if (options.Headless || !options.Picture.empty() || !options.Script.empty() || options.Monkey) return;
    const std::string folder = options.Data.empty() ? engine::Files::Data().string() : options.Data;
    std::printf("Plays in %s%s\n", std::filesystem::absolute(folder).c_str(),
                options.Connect.empty() ? "" : (" on " + options.Connect).c_str());
    std::fflush(stdout);
}

int main(int count, char** arguments) {
    // A game starts this program a second time, as the relay for the players on this machine.
    if (count > 1 && std::string_view(arguments[1]) == vexa::OwnRelay::Command)
        return vexa::OwnRelay::Run({arguments + 2, arguments + count});
    // The software renderer allocates and frees large blocks in each frame: keeping them halves its time.
    mallopt(M_TRIM_THRESHOLD, 2000000000);
    mallopt(M_MMAP_THRESHOLD, 1 << 30);
    mallopt(M_TOP_PAD, 64 << 20);

    const auto options = vexa::Options::Parse({arguments + 1, arguments + count});
    if (!options) return 2;
    if (options->Help) {
        vexa::Options::PrintHelp();
        return 0;
    }
    engine::SetLogLevel(LowestShown(*options));
    if (!options->Content.empty()) engine::Files::SetContent(options->Content);
    if (!vexa::Gval::Read()) return 1;
    for (const vexa::Command& command : vexa::Commands())
        if (options->Command == command.Name) {
            const vexa::TemporaryPlayerFolder folder;  // so that a command changes nothing in the player's own folder
            vexa::ConnectRooms();
            const int result = command.Run(options->Arguments);
            if (std::fflush(stdout) == 0 && !std::ferror(stdout)) return result;
            std::perror("The result can't be written");
            return 1;
        }
    TellWhere(*options);
    return vexa::RunGame(*options);
}
