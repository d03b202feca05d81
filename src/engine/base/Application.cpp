/*
 * Keeps a few process-wide settings, opens links outside the game and describes the machine. The
 * settings are plain statics that are only stored and returned here, except that OpenUrl starts no
 * program while headless is set. DeviceId lives in the preferences, so it needs them to be
 * readable before its first call.
 */
#include "engine/base/Application.h"

#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>
#include <unistd.h>

#include <thread>

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/Preferences.h"
#include "engine/base/Random.h"

extern char** environ;

namespace engine {

static bool quitting = false;
static bool headless = false;
static int frameRate = 60;

void Application::Quit() { quitting = true; }
bool Application::IsQuitting() { return quitting; }
void Application::SetTargetFrameRate(int framesPerSecond) { frameRate = framesPerSecond; }
int Application::TargetFrameRate() { return frameRate; }
bool Application::IsHeadless() { return headless; }
void Application::SetHeadless(bool value) { headless = value; }

bool Application::OpenUrl(const std::string& url) {
    const bool isAllowed = url.starts_with("https://") || url.starts_with("http://") || url.starts_with("mailto:");
    if (!isAllowed) {
        LogWarning("Not opened: " + url);
        return false;
    }
    if (headless) {
        Log("Would open " + url);
        return true;
    }
    // A browser may outlive the game: it mustn't hold the game's connections open, nor end with the game's terminal.
    posix_spawn_file_actions_t files;
    posix_spawn_file_actions_init(&files);
    posix_spawn_file_actions_addclosefrom_np(&files, STDERR_FILENO + 1);
    posix_spawnattr_t how;
    posix_spawnattr_init(&how);
    posix_spawnattr_setflags(&how, POSIX_SPAWN_SETSID);
    const char* arguments[] = {"xdg-open", url.c_str(), nullptr};
    pid_t process = 0;
    // Returns the error number itself. The URL is a single argument and passes through no shell,
    // so signs such as & keep their plain meaning.
    const int failure = posix_spawnp(&process, "xdg-open", &files, &how, const_cast<char**>(arguments), environ);
    posix_spawnattr_destroy(&how);
    posix_spawn_file_actions_destroy(&files);
    if (failure != 0) {
        LogWarning("No program found to open " + url);
        return false;
    }
    // An ended child stays a zombie until it is waited for. A detached thread does this without
    // holding up the game, so true means only that xdg-open was started.
    std::thread([process] { waitpid(process, nullptr, 0); }).detach();
    return true;
}

const std::string& Application::Version() {
    static const std::string version = "1.0.1";
    return version;
}

std::string Application::DeviceModel() {
    const auto name = Files::Read("/sys/devices/virtual/dmi/id/product_name");
    // Without a line break, find gives npos and substr keeps the whole text.
    return name && !name->empty() ? name->substr(0, name->find('\n')) : "PC";
}

std::string Application::OperatingSystem() {
    // Zeroed, so that both names are empty strings if uname fails.
    utsname system{};
    uname(&system);
    return std::string(system.sysname) + " " + system.release;
}

std::string Application::DeviceId() {
    std::string id = Preferences::GetString("DeviceId");
    // Only the first call makes an id; later ones find it stored.
    if (id.empty()) {
        id = NewGuid();
        Preferences::Set("DeviceId", id);
    }
    return id;
}

}  // namespace engine
