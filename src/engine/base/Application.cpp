#include "engine/base/Application.h"

#include <spawn.h>
#include <sys/utsname.h>
#include <sys/wait.h>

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
    const bool known = url.starts_with("https://") || url.starts_with("http://") || url.starts_with("mailto:");
    if (!known) {
        LogWarning("Not opened: " + url);
        return false;
    }
    if (headless) {
        Log("Would open " + url);
        return true;
    }
    const char* arguments[] = {"xdg-open", url.c_str(), nullptr};
    pid_t process = 0;
    if (posix_spawnp(&process, "xdg-open", nullptr, nullptr, const_cast<char**>(arguments), environ) != 0) {
        LogWarning("No program found to open " + url);
        return false;
    }
    waitpid(process, nullptr, WNOHANG);
    return true;
}

const std::string& Application::Version() {
    static const std::string version = "1.0.1";
    return version;
}

std::string Application::DeviceModel() {
    const auto name = Files::Read("/sys/devices/virtual/dmi/id/product_name");
    return name && !name->empty() ? name->substr(0, name->find('\n')) : "PC";
}

std::string Application::OperatingSystem() {
    utsname system{};
    uname(&system);
    return std::string(system.sysname) + " " + system.release;
}

std::string Application::DeviceId() {
    std::string id = Preferences::GetString("DeviceId");
    if (id.empty()) {
        id = NewGuid();
        Preferences::Set("DeviceId", id);
    }
    return id;
}

}  // namespace engine
