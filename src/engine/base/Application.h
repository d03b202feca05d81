#pragma once

#include <string>

namespace engine {

// The program itself, and the machine it runs on.
class Application {
public:
    // The loop ends after this frame.
    static void Quit();
    static bool IsQuitting();

    // How many pictures a second the game draws; with 0, as many as the screen shows.
    static void SetTargetFrameRate(int framesPerSecond);
    static int TargetFrameRate();

    // Opens a web page, a mail or a store page outside the game. Only http, https and mailto are passed on; false
    // when nothing could be opened.
    static bool OpenUrl(const std::string& url);

    static const std::string& Version();
    static std::string DeviceModel();
    static std::string OperatingSystem();
    // Stays the same on this device; kept with the preferences.
    static std::string DeviceId();

    // No window and no sound: everything else runs the same.
    static bool IsHeadless();
    static void SetHeadless(bool headless);
};

}  // namespace engine
