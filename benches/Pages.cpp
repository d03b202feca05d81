/*
 * Times the menu in frames that each advance the world by 1/60 second. A sample covers the update,
 * the renderer's finish and the window swap, and only the largest is kept. The menu loads first,
 * then its pages are visited, then its popups are built and destroyed one by one.
 */
#include <algorithm>
#include <cstdlib>
#include <filesystem>

#include "app/Boot.h"
#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "engine/graphics/Renderer.h"
#include "engine/graphics/Window.h"
#include "menu/MenuController.h"
#include "menu/StateMainScreen.h"
#include "reports/GuestRace.h"

namespace vexa {

namespace {

double Frame() {
    return 1000 * SecondsOf([] {
               World::Instance().Frame(1 / 60.0f);
               Renderer::Finish();
               Window::Swap();
           });
}

double WorstOf(int frames) {
    double worst = 0;
    while (frames-- > 0) worst = std::max(worst, Frame());
    return worst;
}

// The longest frame while a new player looks at every page and popup of the menu for the first time.
double PageOpening() {
    // The 0 keeps a driver that the environment already names.
    setenv("SDL_VIDEODRIVER", "offscreen", 0);
    if (!Window::IsOpen() && !Window::Open({.WaitsForScreen = false})) return 0;
    Time::DriveByHand(Time::UnixNow());
    World& world = World::Instance();
    world.Clear();
    ConnectRooms();
    GuestRace::SignIn();
    world.LoadScene("MenuScene", [] { World::Instance().FindFirst<MenuController>()->ToMainMenu(); });
    // The scene opens at the end of a frame, so the lookup below needs these frames. Their times
    // are dropped.
    WorstOf(120);  // behind the curtain

    double worst = 0;
    StateMainScreen& pages = *world.FindFirst<MenuController>()->MainScreen;
    for (int page = 0; pages.OnPageChanged(page); ++page) worst = std::max(worst, WorstOf(40));
    std::vector<std::string> popups;
    for (const auto& file : std::filesystem::directory_iterator(Files::Content() / "popups"))
        popups.push_back("popups/" + file.path().stem().string());
    // A directory is listed in no fixed order.
    std::ranges::sort(popups);
    for (const std::string& name : popups) {
        Object* popup = nullptr;
        // Making the popup and a frame count as one: 20 ms and 15 ms give 35, over the goal of 33.
        worst = std::max(worst, 1000 * SecondsOf([&] {
                                    popup = Instantiate(name);
                                    popup->SetActive(true);
                                }) + Frame());
        worst = std::max(worst, WorstOf(10));
        popup->DestroyNow();
    }
    world.Clear();
    return worst;
}

const Bench opening("page-opening-ms", "ms", "<33", PageOpening);

}  // namespace

}  // namespace vexa
