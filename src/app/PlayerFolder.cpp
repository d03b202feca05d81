#include "app/PlayerFolder.h"

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

#include <cerrno>
#include <chrono>
#include <thread>

#include "core/UseEngine.h"
#include "core/flow/StartTrouble.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"

namespace vexa {

struct PlayerFolder::Trouble {
    const char *Title, *Message;  // terms of Localization
};
const PlayerFolder::Trouble PlayerFolder::IsTaken{"Popup/Start/Running Title", "Popup/Start/Running Description"};
const PlayerFolder::Trouble PlayerFolder::CantBeWritten{"Popup/Backend/Disk Title", "Popup/Backend/Disk Description"};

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

PlayerFolder::PlayerFolder() : _lock(open((Files::Data() / "lock").c_str(), O_RDWR | O_CREAT | O_CLOEXEC, 0600)) {
    if (_lock < 0 || !Files::CanKeepData())
        GiveUp(CantBeWritten);
    else if (!Lock(_lock))
        GiveUp(IsTaken);
}

PlayerFolder::~PlayerFolder() {
    if (_lock >= 0) close(_lock);
}

void PlayerFolder::GiveUp(const Trouble& trouble) {
    _trouble = &trouble;
    const std::string folder = Files::Data().string();
    _spare.emplace();  // from here on, Files::Data() is the spare folder
    LogError(Localization::Translate(trouble.Title) + " (" + folder + "): " + Localization::Translate(trouble.Message));
}

void PlayerFolder::ShowTrouble() const { ShowStartTrouble(_trouble->Title, _trouble->Message); }

}  // namespace vexa
