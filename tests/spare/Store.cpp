/*
 * Checks two ways through the screens: from a tab to a bundle and its offer, and from the loot
 * screen to a car's page and back. The tests build the widgets and scenes from their templates,
 * press their buttons and let frames of the World pass so that the screens can catch up. What the
 * signed-in Player has decides part of what they show, such as the tabs.
 */
#include "core/popups/PopUpManager.h"
#include "engine/scene/Make.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "engine/ui/text/Text.h"
#include "garage/StateCardInfo.h"
#include "menu/main/MenuController.h"
#include "spare/store/GoToCardInfo.h"
#include "spare/store/UIStoreProductSetIAPBundles.h"
#include "store/PopupStoreOffer.h"
#include "store/Purchaser.h"
#include "store/UIStoreProductSet.h"
#include "store/crates/StateLootModule.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

struct SpareStore : SignedIn {
    static void Run(float seconds) {
        // Moves the World on in steps of 0.05 s instead of one long frame, so Run(0.6f) takes
        // about twelve.
        for (float left = seconds; left > 0; left -= 0.05f) World::Instance().Frame(0.05f);
    }
};

TEST_F(SpareStore, EachTabShowsItsSetOfBundles) {
    auto& popups = Object::Create("Popups").Add<PopUpManager>();
    // The names expected below come from FindBundle, so the Purchaser must have its bundles first.
    Purchaser::Instance().Initialize();
    Object& sheet = Object::Create("Sheet");
    sheet.Add<Canvas>();
    auto& row = Make<UIStoreProductSetIAPBundles>("../src/spare/store/bundle-row", &sheet);
    const std::vector<BundleSet> sets = ActiveBundleCatalogs();
    ASSERT_EQ(sets.size(), 2u);
    row.Initialize(sets);
    EXPECT_FALSE(row.Tabs->ActiveSelf()) << "the player hasn't raced in a league yet";
    // One league entry is enough for the tabs, and the row is initialized again to take it in.
    Player->Progression.LeaguesProgression.emplace_back();
    row.Initialize(sets);
    EXPECT_TRUE(row.Tabs->ActiveSelf());

    // Collects the names of active items only, in the order of the row.
    const auto shown = [&] {
        std::vector<std::string> names;
        for (Object* item : row.Row->Items->Children())
            if (item->ActiveSelf()) names.push_back(item->Get<UIStoreProductItem>()->Amount->Value);
        return names;
    };
    const std::string titles[] = {"Special offers", "Rally offers"};
    // Ends with set 0, which the check after the loop needs as the set on show.
    for (const std::size_t set : {1, 0}) {
        row.Tabs->Children()[set]->Get<Button>()->Click();
        EXPECT_EQ(row.Row->Title->Value, titles[set]);
        std::vector<std::string> names;
        for (const std::string& id : sets[set].BundleIds) names.push_back(Purchaser::Instance().FindBundle(id)->Name());
        EXPECT_EQ(shown(), names);
    }
    row.SwitchProductSet(2);
    EXPECT_EQ(shown().size(), sets[0].BundleIds.size())
        << "there is no third set, so the first one, which was clicked last, stays";

    Run(0.6f);  // the row takes no taps before the player has seen its new prices
    row.Row->Items->Children()[1]->Get<Button>()->Click();
    Run(0.3f);
    // The cast gives null for another kind of popup and for none, so either fails the check.
    EXPECT_TRUE(dynamic_cast<PopupStoreOffer*>(popups.ActivePopup()));
}

TEST_F(SpareStore, ACardsPageOpensAboveTheLootScreen) {
    Player->RewardTracks = std::make_shared<Vexa2RewardTracks>(TrackProgressions());
    const auto car = std::make_shared<InventoryCarData>("v_str#3", 10);
    Player->Inventory.CarDatas = {car};
    // The build points to the same car object as the inventory, not to a copy of it.
    Player->PlayerBuilds.PlayerCarBuilds = {std::make_shared<CarPartBuild>("street", car)};
    auto& menu = *Instantiate("scenes/MenuScene")->GetInChildren<MenuController>();
    menu.ToMainMenu();
    Run(0.5f);
    StateLootModule& loot = *menu.LootModule;
    menu.SetActiveState(&loot);
    loot.InitializeState(GiveRewards({{"v_str#3", RewardType::CardDrop, 5}}, /*source=*/""));
    Run(1);
    GoToCardInfo(loot, car);
    auto* page = dynamic_cast<StateCardInfo*>(menu.GetActiveState());
    ASSERT_TRUE(page);
    EXPECT_EQ(page->inspItemNameLabel->Value, "Tsubame");
    EXPECT_FALSE(loot.Owner().ActiveSelf());
    // If a second call put another page on top, a single OnBackPressed would no longer lead back
    // to the loot screen.
    GoToCardInfo(loot, car);
    EXPECT_EQ(menu.GetActiveState(), page) << "the page is open already";
    page->OnBackPressed();
    EXPECT_EQ(menu.GetActiveState(), &loot);
    EXPECT_TRUE(loot.Owner().ActiveSelf());
}

}  // namespace
}  // namespace vexa
