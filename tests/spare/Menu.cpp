#include "core/flow/BaseController.h"
#include "engine/scene/Make.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/Rect.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "spare/menu/ChangeLeaguePanel.h"
#include "spare/menu/LeagueChangeButton.h"
#include "spare/menu/LeagueSelectScroller.h"
#include "spare/menu/RankMenuToggle.h"
#include "spare/menu/StateLeagueSelect.h"
#include "tests/player/Goods.h"

namespace vexa {
namespace {

struct SpareMenu : SignedIn {
    void SetUp() override {
        SignedIn::SetUp();
        Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    }
    static void Run(float seconds) {
        for (float left = seconds; left > 0; left -= 0.05f) World::Instance().Frame(0.05f);
    }
    static Object& Sheet() {
        Object& sheet = Object::Create("Sheet");
        sheet.Add<Canvas>();
        return sheet;
    }
};

TEST_F(SpareMenu, TheChosenLeagueGrowsAndShowsItsName) {
    auto& strip = Make<ChangeLeaguePanel>("../src/spare/menu/league-strip", &Sheet());
    int told = -1;
    strip.OnSetLeaguePressed = [&](int league) { told = league; };
    strip.Initialize();
    Run(0.3f);
    strip.Buttons[2]->Owner().Get<LeagueChangeButton>()->ChangeButton->Click();
    EXPECT_EQ(told, 2);
    Run(1.2f);
    for (std::size_t i = 0; i < strip.Buttons.size(); ++i) {
        EXPECT_EQ(strip.Buttons[i]->Size, Vector2(160, i == 2 ? 200.0f : 100.0f)) << i;
        EXPECT_EQ(strip.Buttons[i]->Owner().Get<LeagueChangeButton>()->LeagueNameText->IsActive(), i == 2) << i;
    }
}

TEST_F(SpareMenu, EachLeagueCanStandInTheMiddle) {
    auto& page = Make<StateLeagueSelect>("../src/spare/menu/league-select");
    page.Initialize([](const std::string&) {});
    Object::Create("Controller").Add<BaseController>().SetActiveState(&page);
    const std::vector<RacingLeague>& leagues = MasterCatalog::AllLeagues();
    for (std::size_t i = 0; i < leagues.size(); ++i) {
        page.scroller->ScrollToLeague(leagues[i].Id);
        Run(1);
        const Object* card = page.scroller->List->RowAt(static_cast<int>(i));
        ASSERT_TRUE(card) << leagues[i].Id;
        EXPECT_NEAR(card->Get<Rect>()->ScreenRectangle().Center().X, Canvas::ScreenSize().X / 2, 2) << leagues[i].Id;
    }
}

TEST_F(SpareMenu, AMenuOfRanksOpensAndCloses) {
    auto& toggle = Object::Create("Toggle").Add<RankMenuToggle>();
    toggle.RankMenu = &Object::Create("Menu");
    toggle.ToggleMenu();
    EXPECT_FALSE(toggle.RankMenu->IsActive());
    toggle.ToggleMenu();
    EXPECT_TRUE(toggle.RankMenu->IsActive());
}

}  // namespace
}  // namespace vexa
