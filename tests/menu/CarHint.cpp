#include "menu/career/CarHint.h"

#include "garage/StateCardInfo.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

TEST_F(SignedIn, TheButtonBelowTheCarNamesWhatMakesThePlayerQuicker) {
    static constexpr struct {
        int Trophies, Coins;
        int Level, Cards;  // of the car that the player drives
        int EngineCards;   // of the engine in that car
        bool HasGearbox;   // a gearbox lies ready, but isn't in the car
        int DroverCards;   // of the player's other car, the Drover
        const char* Hint;  // when it ends with a line break, only the first line is compared
    } cases[] = {
        // Rally opens at 300 trophies. Up to 360 the game tells this first of all, and up to 700 when nothing else is
        // ready.
        {310, 9000, 2, 99, 25, true, 1000, "Rally is open"},
        // The first upgrade of a car comes before a part that lies ready, later ones come after it.
        {900, 9000, 1, 99, 25, true, 1000, "Upgrade ready  ·  350<sprite=0>"},
        {900, 9000, 2, 99, 25, true, 1000, "Part ready"},
        {900, 9000, 2, 99, 25, false, 1000, "Upgrade ready  ·  500<sprite=0>"},
        {900, 9000, 2, 0, 25, false, 1000, "Engine: upgrade ready\n"},
        {900, 9000, 2, 0, 0, false, 1000, "Upgrade Drover\n"},
        {600, 0, 2, 99, 25, false, 0, "Rally is open"},
        {900, 0, 2, 99, 25, false, 0, "Next level: 500<sprite=0> short"},
        {200, 0, 2, 0, 0, false, 0, "Next level: 30 cards short"},
        {200, 0, 10, 0, 0, false, 0, ""},  // 10 is the highest level
    };
    for (const auto& c : cases) {
        SCOPED_TRACE(c.Hint);
        Player->Progression.CareerTrophies = c.Trophies;
        PlayerWalletManager::Instance().SetCurrencyToValue({"SC", c.Coins});
        const auto car = std::make_shared<InventoryCarData>("v_str#3", c.Cards, c.Level);
        const auto engine = std::make_shared<InventoryPartData>("cp_eng#1", c.EngineCards);
        const auto build = std::make_shared<CarPartBuild>("street", car);
        build->Fit(engine);
        Player->PlayerBuilds.PlayerCarBuilds = {build};
        Player->Inventory.CarDatas = {car, std::make_shared<InventoryCarData>("v_str#2", c.DroverCards)};
        Player->Inventory.CarPartDatas = {engine};
        if (c.HasGearbox) Player->Inventory.CarPartDatas.push_back(std::make_shared<InventoryPartData>("cp_gea#1", 1));
        const CarHint hint = CarHint::Now();
        const std::string_view expected = c.Hint;
        const bool isFirstLineOnly = expected.ends_with('\n');
        EXPECT_EQ(isFirstLineOnly ? hint.Text.substr(0, expected.size()) : hint.Text, expected);
        const bool isAboutEngine = expected.starts_with("Engine");
        EXPECT_EQ(hint.Card == engine, isAboutEngine) << "The button opens the page of the card that the hint names.";
        EXPECT_EQ(hint.Tab == CardInfoTab::Build, expected == "Part ready");
    }
}

}  // namespace
}  // namespace vexa
