/*
 * Covers the garage's spare parts: scrolling lists of cards, the making of a default build, car
 * lookup, preview cars and the arithmetic of upgrade cards. The list tests build a small canvas
 * with real card templates and press the cards' own buttons, so a click travels through the card
 * to the scroller's callback. The other tests change the signed-in player's inventory or read the
 * catalog, then call free functions that look at this shared state.
 */
#include "career/CupManager.h"
#include "engine/graphics/MeshRenderer.h"
#include "engine/scene/Template.h"
#include "engine/ui/Button.h"
#include "engine/ui/Canvas.h"
#include "gamedata/MasterCatalog.h"
#include "garage/UICard.h"
#include "spare/garage/BuildPartScroller.h"
#include "spare/garage/CarFinder.h"
#include "spare/garage/CarLevels.h"
#include "spare/garage/DefaultBuild.h"
#include "spare/garage/HorizontalScroller.h"
#include "spare/garage/PreviewCars.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

struct SpareGarage : SignedIn {
    // Works for any component with a `List` pointer. The fixed size of the object matters because
    // the number of columns depends on the room there is. The world keeps the objects, so the
    // returned reference is valid until it is cleared.
    template <class Scroller>
    static Scroller& MakeList(const char* card) {
        Object& sheet = Object::Create("Sheet");
        sheet.Add<Canvas>();
        Object& object = Object::Create("Cards", &sheet);
        object.Add<Rect>().Size = {1200, 600};
        auto& list = object.Add<RecyclingList>();
        list.Templates = {card};
        list.Columns = 0;  // as many as fit
        auto& scroller = object.Add<Scroller>();
        scroller.List = &list;
        return scroller;
    }
    // `index` counts from zero and must belong to a card that has a row, since the result is
    // dereferenced.
    static UICard& CardAt(const CardScroller& scroller, int index) {
        return *scroller.List->RowAt(index)->Get<UICard>();
    }
};

TEST_F(SpareGarage, OnlyTheTouchedCardIsChosenAndOffersToFitItsPart) {
    auto& scroller = MakeList<BuildPartScroller>("widgets/garage/build-card");
    std::string done;
    // Appends rather than assigns, so the last check also proves that the three touches fitted
    // nothing and that the button did so exactly once.
    scroller.OnEquip = [&](const auto& card) { done += "fit " + card->Id + " "; };
    scroller.SetItems({std::make_shared<InventoryPartData>("cp_eng#1", 5),
                       std::make_shared<InventoryPartData>("cp_eng#2", 5),
                       std::make_shared<InventoryPartData>("cp_eng#5", 5)});
    const auto chosen = [&] {  // a digit for each card: '1' when it is chosen
        std::string all;
        for (int i = 0; i < 3; ++i) all += CardAt(scroller, i).Selected() ? '1' : '0';
        return all;
    };
    const auto touch = [&](int index) { CardAt(scroller, index).Owner().Get<Button>()->Click(); };
    touch(0);
    EXPECT_EQ(chosen(), "100");
    touch(2);
    EXPECT_EQ(chosen(), "001");
    CardAt(scroller, 2).OnEquipButtonClicked();
    EXPECT_FALSE(CardAt(scroller, 2).inspUpgradeButton->IsActive()) << "OnUpgrade is empty";
    // Touching the chosen card again takes the choice back, so no card is left chosen.
    touch(2);
    EXPECT_EQ(chosen(), "000");
    EXPECT_EQ(done, "fit cp_eng#5 ");
}

TEST_F(SpareGarage, CardsOfAStripTellWhichWasTouched) {
    auto& scroller = MakeList<HorizontalScroller>("widgets/garage/list-card");
    std::string touched;
    scroller.OnClick = [&](const auto& card) { touched = card->Id; };
    scroller.SetItems({std::make_shared<InventoryCarData>("v_str#3", 10)});
    // Inserting at 0 moves v_str#3 to place 1. The click there has to report the card that is now
    // in that place, not the one just added.
    scroller.AddItemsAt(0, {std::make_shared<InventoryCarData>("v_str#1", 10)});
    World::Instance().Frame(0.02f);
    CardAt(scroller, 1).Owner().Get<Button>()->Click();
    EXPECT_EQ(touched, "v_str#3");
    // Removes one item from place 0 on, so v_str#3 moves back to the front.
    scroller.RemoveItemFrom(0, 1);
    World::Instance().Frame(0.02f);
    EXPECT_EQ(scroller.List->Count(), 1);
    EXPECT_EQ(CardAt(scroller, 0).StackData()->Id, "v_str#3");
}

// A new build gets the car and parts of the active league's default build, even when it is for another league.
TEST_F(SpareGarage, ABuildIsMadeOfWhatThePlayerOwns) {
    CupManager& cups = CupManager::Instance();
    cups.SetActiveLeague("street");
    const CarPartBuild& model = cups.ActiveLeague->DefaultLeagueBuild;
    // Fails as long as the player doesn't own the car of the model build. One card with the same
    // id is enough to make the next call succeed.
    EXPECT_FALSE(AddDefaultbuild("rally"));
    Player->Inventory.CarDatas = {std::make_shared<InventoryCarData>(model.Car->Id, 10)};
    ASSERT_TRUE(AddDefaultbuild("rally"));
    const auto& build = Player->PlayerBuilds.PlayerCarBuilds.back();
    EXPECT_EQ(build->LeagueId, "rally");
    // Both are pointers to one object: the build uses the player's own car, not the car of the
    // model.
    EXPECT_EQ(build->Car, Player->Inventory.CarDatas.front());
    EXPECT_TRUE(build->Parts.empty()) << "the default build of \"street\" is a car without parts";
}

TEST_F(SpareGarage, CarsAreFoundByTheirBody) {
    EXPECT_EQ(CarFinder::FindCar(BaseCar::Badger).Base, BaseCar::Badger);
    // The addresses are compared, which shows that an unknown body gives the first car of the
    // catalog itself and not a copy.
    EXPECT_EQ(&CarFinder::FindCar(99), MasterCatalog::AllCars().front()) << "no car has this body";
}

TEST_F(SpareGarage, OnlyTheGivenCarGetsRandomStrongColours) {
    const std::vector<Object*> cars = CreatePreviewCarsOnly();
    ASSERT_EQ(cars.size(), MasterCatalog::AllCars().size());
    // Finds the first material in the slot "paint" that also uses the shader "paint", looking at
    // inactive objects, too. It throws instead of returning null, so the callers can use the
    // result unchecked.
    const auto paintOf = [](const Object& car) {
        for (const MeshRenderer* renderer : car.GetAllInChildren<MeshRenderer>(InactiveToo))
            if (const auto paint = renderer->GetMaterial("paint"); paint->ShaderName() == "paint") return paint;
        throw std::logic_error("no paint");
    };
    // Noted before anything is painted. If the cars shared one material, painting the first would
    // change this colour as well, and the last check would fail.
    const Color others = paintOf(*cars[1])->GetColor("_ColorRed");
    // One random colour could meet the conditions by luck, so twenty are drawn. For example, (0.7,
    // 0.2, 0) passes, but (0.7, 0.2, 0.1) doesn't.
    for (int i = 0; i < 20; ++i) {
        RandomizeSplatmap(*cars[0]);
        const Color color = paintOf(*cars[0])->GetColor("_ColorRed");
        EXPECT_EQ(std::min({color.R, color.G, color.B}), 0) << "a strong colour lacks red, green or blue";
        EXPECT_GE(std::max({color.R, color.G, color.B}), 0.5f);
        EXPECT_EQ(color.A, 1);
    }
    EXPECT_EQ(paintOf(*cars[1])->GetColor("_ColorRed"), others);
}

TEST_F(SpareGarage, CarsLackCardsUntilTheirHighestLevel) {
    const auto car = std::make_shared<InventoryCarData>("v_str#1", 100);
    Player->Inventory.CarDatas = {car};
    // Plenty of money, so that an empty wallet can't be the reason for a count of 0.
    PlayerWalletManager::Instance().SetCurrencyToValue({"SC", 1000000});
    struct Case {
        int Level, Cards;
        int Lacking;  // the cards for all levels after the next one, minus Cards; 0 at the highest level
        int Upgradeable;
    };
    // Level 9 needs 380 cards, and level 10 needs 500.
    for (const auto& [level, cards, lacking, upgradeable] : {Case{7, 100, 380 + 500 - 100, 0},
                                                             {8, 100, 500 - 100, 0},
                                                             {9, 499, -499, 0},
                                                             {9, 500, -500, 1},
                                                             {10, 900, 0, 0}}) {
        // The inventory holds this same object, so the functions below see the new values at once.
        car->StatLevel = level;
        car->Amount = cards;
        EXPECT_EQ(CarCardsForMaxLevel(car->Id, /*carUnlocked=*/true), lacking) << level;
        EXPECT_EQ(GetUpgradeableCarCount(), upgradeable) << level;
        EXPECT_EQ(CarIsMaxLevel(car->Id), level == 10);
    }

    constexpr const char* notOwned = "v_str#2";
    EXPECT_EQ(CarCardsForMaxLevel(notOwned, /*carUnlocked=*/true), 500) << "the cards for the last level";
    EXPECT_EQ(CarCardsForMaxLevel(notOwned, /*carUnlocked=*/false), 0);
    EXPECT_FALSE(CarIsMaxLevel(notOwned));
}

}  // namespace
}  // namespace vexa
