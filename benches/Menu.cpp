#include <algorithm>
#include <ctime>

#include "app/Boot.h"
#include "benches/Bench.h"
#include "core/UseEngine.h"
#include "engine/base/Files.h"
#include "engine/graphics/Renderer.h"
#include "engine/ui/RecyclingList.h"
#include "gamedata/MasterCatalog.h"
#include "garage/UICard.h"
#include "menu/ViewCollection.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"
#include "reports/GuestRace.h"

namespace vexa {

namespace {

// Draws so many frames, and tells how long the longest took.
double WorstOf(int frames) {
    double worst = 0;
    while (frames-- > 0) worst = std::max(worst, DrawFrame());
    return worst;
}

void OpenMenu() {
    Time::DriveByHand(Time::UnixNow());
    World& world = World::Instance();
    world.Clear();
    ConnectRooms();
    GuestRace::SignIn();
    world.LoadScene("MenuScene", [] { World::Instance().FindFirst<MenuController>()->ToMainMenu(); });
    // Behind the curtain, as the game does it.
    DrawFrame();
    Renderer::SetHidden(true);
    while (!Renderer::IsReady()) DrawFrame();
    Renderer::SetHidden(false);
    WorstOf(120);
}

// Processor time of the calling thread, which other programs and a software renderer's own threads don't stretch.
double ProcessorMilliseconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return 1000 * static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e6;
}

// What the longest frame but one takes of the game, while a finger flies through 300 cards of the garage in five
// seconds. In one of them the texture that holds all pictures may grow.
double CardList() {
    if (!OpenUnseenWindow()) return 0;
    OpenMenu();
    World& world = World::Instance();
    auto* page = dynamic_cast<ViewCollection*>(
        world.FindFirst<MenuController>()->MainScreen->OnPageChanged(StateMainScreen::GaragePage));
    WorstOf(60);
    const auto cars = MasterCatalog::AllCars();
    RecyclingList& list = *page->InventoryScroller;
    list.Bind = [&cars](Object& row, int index) {
        const CardAssetData& car = *cars[static_cast<std::size_t>(index) % cars.size()];
        row.Get<UICard>()->OnCreation(std::make_shared<InventoryCarData>(car.Id, index), CardStatus::Owned);
    };
    list.Reset(300);
    WorstOf(30);
    list.SmoothScrollTo(299, 5);
    std::vector<double> frames(300);
    std::ranges::generate(frames, [] {
        const double start = ProcessorMilliseconds();
        DrawFrame();
        return ProcessorMilliseconds() - start;
    });
    world.Clear();
    std::ranges::nth_element(frames, frames.begin() + 1, std::greater());
    return frames[1];
}

const Bench scrolling("card-list-frame-ms", "ms", "<16.7", CardList);

// The longest frame while each popup there is opens for the first time, as its template has it.
double PopupOpening() {
    if (!OpenUnseenWindow()) return 0;
    OpenMenu();
    World& world = World::Instance();
    // One popup shows the picture that the game began with, and which its curtain keeps.
    Object* picture = Instantiate("widgets/transition")->Find("Start Screen");
    picture->SetActive(true);
    WorstOf(3);
    picture->SetActive(false);
    double worst = 0;
    for (const std::string& name : Files::List("popups")) {
        Object* popup = nullptr;
        worst = std::max(worst, 1000 * SecondsOf([&] {
                                    popup = Instantiate(name);
                                    popup->SetActive(true);
                                }) + DrawFrame());
        worst = std::max(worst, WorstOf(10));
        popup->DestroyNow();
    }
    world.Clear();
    return worst;
}

const Bench opening("popup-opening-ms", "ms", "<33", PopupOpening);

}  // namespace

}  // namespace vexa
