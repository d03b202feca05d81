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

constexpr double Settling = 5, Measured = 10;  // seconds

double CpuSeconds() {
    timespec time{};
    clock_gettime(CLOCK_PROCESS_CPUTIME_ID, &time);
    return static_cast<double>(time.tv_sec) + static_cast<double>(time.tv_nsec) / 1e9;
}

// Minimises the game once the menu stands, and ends it when the figure is known.
class Leaver : public Component {
public:
    static inline double Percent = -1;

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
    // When the menu stood, when the game was out of sight, and since when it is measured; -1: not yet.
    double _opened = -1, _hidden = -1, _from = -1;
    double _cpu = 0;  // processor seconds until _from
};

// With everything that runs in its process, the player's own server too.
double MinimisedMenu() {
    RunWholeGame({"--headless", "--seed", "1", "--script", "benches/scripts/newcomer.script"});
    setenv("SDL_VIDEODRIVER", "offscreen", 1);
    Object& object = Object::Create("Leaver");
    object.Persist();
    object.Add<Leaver>();
    RunGame({});
    return Leaver::Percent;
}

Bench hidden("hidden-cpu-percent", "%", "<5", &MinimisedMenu);

}  // namespace
}  // namespace vexa
