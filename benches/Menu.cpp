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

// Draws so many frames, and returns how many milliseconds the longest took.
double LongestOf(int frames) {
    double longest = 0;
    while (frames-- > 0) longest = std::max(longest, DrawFrame());
    return longest;
}
void Draw(int frames) { LongestOf(frames); }

void OpenMenu() {
    Time::DriveByHand(Time::UnixNow());
    World& world = World::Instance();
    world.Clear();
    ConnectRooms();
    GuestRace::SignIn();
    world.LoadScene("MenuScene", [] { World::Instance().FindFirst<MenuController>()->ToMainMenu(); });
    DrawFrame();  // the scene opens at the end of this frame
    // As in the game, everything is loaded while the menu is still hidden behind the curtain.
    Renderer::SetHidden(true);
    while (!Renderer::IsReady()) DrawFrame();
    Renderer::SetHidden(false);
    Draw(120);
}

// Processor time of the calling thread, which other programs and a software renderer's own threads don't stretch.
double ProcessorMilliseconds() {
    timespec now;
    clock_gettime(CLOCK_THREAD_CPUTIME_ID, &now);
    return 1000 * static_cast<double>(now.tv_sec) + static_cast<double>(now.tv_nsec) / 1e6;
}

// A finger scrolls through 300 cards of the garage in five seconds. Returns the processor time of the second longest
// frame, in milliseconds. The longest frame doesn't count, because the texture that holds all pictures may grow in it.
double CardList() {
    OpenUnseenWindow();
    OpenMenu();
    World& world = World::Instance();
    auto* page = dynamic_cast<ViewCollection*>(
        world.FindFirst<MenuController>()->MainScreen->OnPageChanged(StateMainScreen::GaragePage));
    Draw(60);
    const auto cars = MasterCatalog::AllCars();
    RecyclingList& list = *page->InventoryScroller;
    list.Bind = [&cars](Object& row, int index) {
        const CardAssetData& car = *cars[static_cast<std::size_t>(index) % cars.size()];
        const int amount = index;  // each card shows another number
        row.Get<UICard>()->OnCreation(std::make_shared<InventoryCarData>(car.Id, amount), CardStatus::Owned);
    };
    constexpr int Cards = 300, Seconds = 5;
    list.Reset(Cards);
    Draw(30);
    list.SmoothScrollTo(Cards - 1, Seconds);
    std::vector<double> frames(Seconds * 60);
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

// Opens each popup of the game for the first time. Returns the longest frame, in milliseconds.
double PopupOpening() {
    OpenUnseenWindow();
    OpenMenu();
    World& world = World::Instance();
    // One popup shows the picture of the start screen. In the game it is loaded already, so it is loaded here, too.
    Object* picture = Instantiate("widgets/transition")->Find("Start Screen");
    picture->SetActive(true);
    Draw(3);
    picture->SetActive(false);
    double longest = 0;
    for (const std::string& name : Files::List("popups")) {
        Object* popup = nullptr;
        const double making = 1000 * SecondsOf([&] {
                                  popup = Instantiate(name);
                                  popup->SetActive(true);
                              });
        const double firstFrame = making + DrawFrame();
        longest = std::max({longest, firstFrame, LongestOf(10)});
        popup->DestroyNow();
    }
    world.Clear();
    return longest;
}

const Bench opening("popup-opening-ms", "ms", "<33", PopupOpening);

}  // namespace

}  // namespace vexa
