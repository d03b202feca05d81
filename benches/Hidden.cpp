#include <cstdlib>
#include <ctime>

#include "app/Game.h"
#include "benches/Bench.h"
#include "benches/WholeGame.h"
#include "core/UseEngine.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "engine/graphics/Window.h"

namespace vexa {
namespace {

constexpr double Settling = 5;   // seconds that the game gets to become calm, in the menu and after it was minimised
constexpr double Measured = 10;  // seconds

double CpuSeconds() {
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// Minimises the game once the menu is open, measures how much of a processor core the hidden game takes, and ends it.
class HiddenGameMeter : public Component {
public:
    static inline double Percent = -1;  // of one core

    void OnFrame() override {
        const double now = Time::UnscaledNow();
        if (_opened < 0 && World::Instance().SceneName() == Gval::MenuSceneName) _opened = now;
        if (_opened < 0 || now < _opened + Settling) return;
        if (!Window::IsHidden()) return Window::Hide();
        if (_hidden < 0) _hidden = now;
        if (now < _hidden + Settling) return;
        if (_from < 0) {
            _from = now;
            _cpu = CpuSeconds();
        }
        if (now < _from + Measured) return;
        Percent = (CpuSeconds() - _cpu) / (now - _from) * 100;
        Application::Quit();
    }

private:
    // Seconds of the game's clock; -1 until then.
    double _opened = -1;  // when the menu was opened
    double _hidden = -1;  // when the game was minimised
    double _from = -1;    // when the measurement began
    double _cpu = 0;      // processor seconds that the game had taken by then
};

// Counts everything that runs in the game's process, also the player's own server.
double MinimisedMenu() {
    // A new player's game begins with a cup. This script drives that cup, so that the next start opens the menu.
    RunWholeGame({"--headless", "--seed", "1", "--script", "benches/scripts/newcomer.script"});
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    Object& object = Object::Create("Meter");
    object.Persist();
    object.Add<HiddenGameMeter>();
    RunGame({});
    return HiddenGameMeter::Percent;
}

Bench hidden("hidden-cpu-percent", "%", "<5", &MinimisedMenu);

}  // namespace
}  // namespace vexa
