#include "app/PlayerFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <filesystem>
#include <system_error>
#include <thread>

#include "core/UseEngine.h"
#include "core/flow/StartTrouble.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"

namespace vexa {

struct PlayerFolder::Trouble {
    const char *Title, *Message;  // terms of Localization
};
const PlayerFolder::Trouble PlayerFolder::FolderTaken{"Popup/Start/Running Title", "Popup/Start/Running Description"};
// The same texts are shown when the game's built-in server can't run, so their terms say "Server".
const PlayerFolder::Trouble PlayerFolder::FolderUnusable{"Popup/Start/Server Title", "Popup/Start/Server Description"};
const PlayerFolder::Trouble PlayerFolder::DiskUnwritable{"Popup/Backend/Disk Title", "Popup/Backend/Disk Description"};

// The system releases the lock of a game however that game ends. If another game holds the lock, it may be just ending,
// so this waits for up to three seconds.
static bool Lock(int file) {
    using namespace std::chrono;
    const auto end = steady_clock::now() + seconds(3);
    while (flock(file, LOCK_EX | LOCK_NB) != 0) {
        // A file system without locks can't tell: the folder counts as free.
        if (errno != EWOULDBLOCK) return true;
        if (steady_clock::now() > end) return false;
        std::this_thread::sleep_for(milliseconds(50));
    }
    return true;
}

// Why the folder can't be used. `lockError` is the errno that opening the folder's lock file has given, or 0.
static std::error_code FindObstacle(const std::filesystem::path& folder, int lockError) {
    std::error_code folderError;
    // Files::Data has already tried to make the folder. Trying again tells why that failed.
    std::filesystem::create_directories(folder, folderError);
    if (!folderError && access(folder.c_str(), W_OK) != 0) folderError.assign(errno, std::generic_category());
    return folderError ? folderError : std::error_code(lockError, std::generic_category());
}

PlayerFolder::PlayerFolder() : _lock(open((Files::Data() / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    const int lockError = _lock < 0 ? errno : 0;
    const std::error_code obstacle = FindObstacle(Files::Data(), lockError);
    const bool isDiskUnwritable =
        obstacle == std::errc::no_space_on_device || obstacle == std::errc::read_only_file_system;
    if (obstacle && !isDiskUnwritable)
        GiveUp(FolderUnusable, obstacle.message());
    else if (obstacle || !Files::CanKeepData())
        GiveUp(DiskUnwritable);
    else if (!Lock(_lock))
        GiveUp(FolderTaken);
}

PlayerFolder::~PlayerFolder() {
    if (_lock >= 0) close(_lock);
}

void PlayerFolder::GiveUp(const Trouble& trouble, const std::string& why) {
    _trouble = &trouble;
    const std::string folder = Files::Data().string();
    if (!why.empty()) _reason = folder + ": " + why;
    _temporary.emplace();  // from here on, Files::Data() is the temporary folder
    LogError(Localization::Translate(trouble.Title) + " (" + folder + "): " + Localization::Translate(trouble.Message) +
             (why.empty() ? "" : " " + why));
}

void PlayerFolder::ShowTrouble() const { ShowStartTrouble(_trouble->Title, _trouble->Message, _reason); }

}  // namespace vexa
