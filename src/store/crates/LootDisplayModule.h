#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Veil.h"
#include "store/LootGrants.h"

namespace engine {
class Button;
class CanvasGroup;
class Image;
class Text;
}  // namespace engine

namespace vexa {

class ContainerShowcase;
class UICardFlippable;
class UICardLootCollection;

// Shows what the player got: a crate to open, and cards that fly out of it and are turned one by one. Everything is
// already his, except for locked cards: only a VIP gets those.
class LootDisplayModule : public Component {
public:
    Ref<UICardLootCollection> inspCardsCollection;
    Ref<Object> Crate;
    Ref<Image> inspLootBoxSprite;  // the closed crate
    Ref<Image> OpenCrate;
    Ref<Image> CrateFront;       // the open crate's front: cards rise behind it, then fly in front of it
    Ref<Image> inspChestOpenFx;  // the light that breaks out of the crate
    Ref<Object> inspHalo;
    Ref<CanvasGroup> Shade;  // darkens the menu behind the loot
    Ref<Veil> ShadeVeil;     // while enabled, the menu's stage is drawn out of focus
    Ref<Button> inspOpenButton;
    Ref<Button> inspRevealAllButton;
    Ref<Button> inspContinueButton;
    Ref<Button> VipButton;                         // opens the VIP offer; shown while a locked card lies here
    Ref<ContainerShowcase> inspShowcaseContainer;  // presents a new car on the menu's stage
    Ref<Text> Title, News;                         // texts that only some loot has, such as the name of a new rank
    // Templates of the cards.
    std::string inspUICardFlippable = "widgets/rewards/loot-card";                   // for a part or a car
    std::string inspUICardFlippableCurrency = "widgets/rewards/loot-card-currency";  // for coins or gems
    std::string PictureCard = "widgets/rewards/loot-card-picture";                   // for a new rank and the like

    void OnCreated() override;
    // Calls back when the player has seen enough, or at once when there is nothing to see.
    void DisplayLoot(const Loot& loot, std::function<void()> onFinished);
    // Turns all cards when the player comes back from a screen that has hidden this one. So far nothing hides it: the
    // VIP offer is a popup, which leaves it enabled.
    void OnEnabled() override;
    // Gives the player the locked cards as soon as he is a VIP.
    void OnFrame() override;

    static void Describe(auto& type) {
        type.Field("inspCardsCollection", &LootDisplayModule::inspCardsCollection);
        type.Field("Crate", &LootDisplayModule::Crate);
        type.Field("inspLootBoxSprite", &LootDisplayModule::inspLootBoxSprite);
        type.Field("OpenCrate", &LootDisplayModule::OpenCrate);
        type.Field("CrateFront", &LootDisplayModule::CrateFront);
        type.Field("inspChestOpenFx", &LootDisplayModule::inspChestOpenFx);
        type.Field("inspHalo", &LootDisplayModule::inspHalo);
        type.Field("Shade", &LootDisplayModule::Shade);
        type.Field("ShadeVeil", &LootDisplayModule::ShadeVeil);
        type.Field("inspOpenButton", &LootDisplayModule::inspOpenButton);
        type.Field("inspRevealAllButton", &LootDisplayModule::inspRevealAllButton);
        type.Field("inspContinueButton", &LootDisplayModule::inspContinueButton);
        type.Field("VipButton", &LootDisplayModule::VipButton);
        type.Field("inspShowcaseContainer", &LootDisplayModule::inspShowcaseContainer);
        type.Field("Title", &LootDisplayModule::Title);
        type.Field("News", &LootDisplayModule::News);
        type.Field("inspUICardFlippable", &LootDisplayModule::inspUICardFlippable);
        type.Field("inspUICardFlippableCurrency", &LootDisplayModule::inspUICardFlippableCurrency);
        type.Field("PictureCard", &LootDisplayModule::PictureCard);
    }

private:
    void Finish();
    void Clear();
    void HideCrateAndCar();

    void CreateCards(const Loot& loot);
    UICardFlippable* CreateCard(const std::shared_ptr<InventoryCardData>& stack);
    void FillCard(UICardFlippable& card, const std::shared_ptr<InventoryCardData>& stack);
    UICardFlippable* AddCard(const std::string& templateName, RarityId rarity);

    // Cards from a crate lie face down until the player turns them. Without a crate, all cards lie face up at once.
    Routine Reveal(bool isCrate);
    Routine RevealCrate();
    Routine RevealFaceUp();
    void ShowNews();
    // Ends when the player has tapped the crate.
    Routine ShowClosedCrate();
    Routine BurstCrateOpen();
    Routine OpenShowcase(std::string carId);
    void ThrowConfetti();

    struct LockedCard {
        Ref<UICardFlippable> Card;
        std::shared_ptr<InventoryCardData> Stack;  // what the player gets with it
    };

    std::function<void()> _onFinished;  // empty while nothing is shown
    std::vector<LockedCard> _lockedCards;
    bool _isOpened = false;    // the player has tapped the crate
    bool _showsCar = false;    // a new car is on the stage, or about to drive onto it
    bool _mayTurnAll = false;  // the button that turns all cards may be shown
};

}  // namespace vexa
