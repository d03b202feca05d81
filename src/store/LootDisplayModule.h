#pragma once

#include "core/UseEngine.h"
#include "store/LootGrants.h"

namespace engine {
class Button;
class Image;
class Rect;
class Text;
}  // namespace engine

namespace vexa {

class UICardFlippable;

// Shows what the player got: a crate to open, cards that fly out of it and are turned one by one.
class LootDisplayModule : public Component {
public:
    Ref<Object> inspCardsCollection;  // the cards stand around its middle
    Ref<Image> inspLootBoxSprite;
    Ref<Object> inspHalo;
    Ref<Button> inspOpenButton;
    Ref<Button> inspRevealAllButton;
    Ref<Button> inspContinueButton;
    std::string inspUICardFlippable = "widgets/loot-card";
    std::string inspUICardFlippableCurrency = "widgets/loot-card-currency";

    void OnCreated() override;
    // Without a chest icon the cards come face up. Calls back when the player has seen enough.
    void DisplayLoot(const Loot& loot, const Sprite& chestIcon, std::function<void()> onFinished);

    static void Describe(auto& type) {
        type.Field("inspCardsCollection", &LootDisplayModule::inspCardsCollection);
        type.Field("inspLootBoxSprite", &LootDisplayModule::inspLootBoxSprite);
        type.Field("inspHalo", &LootDisplayModule::inspHalo);
        type.Field("inspOpenButton", &LootDisplayModule::inspOpenButton);
        type.Field("inspRevealAllButton", &LootDisplayModule::inspRevealAllButton);
        type.Field("inspContinueButton", &LootDisplayModule::inspContinueButton);
        type.Field("inspUICardFlippable", &LootDisplayModule::inspUICardFlippable);
        type.Field("inspUICardFlippableCurrency", &LootDisplayModule::inspUICardFlippableCurrency);
    }

private:
    void Clear();
    void CreateCards(const Loot& loot);
    void CreateCard(const std::shared_ptr<InventoryCardData>& stack);
    UICardFlippable* AddCard(const std::string& templateName, RarityId rarity);

    Routine Reveal(bool isChest);
    Routine OfferChest();
    Routine OpenChest();
    Routine DealCards();
    Routine TurnAll();
    bool AreAllTurned() const;
    void ThrowConfetti();

    std::vector<Ref<UICardFlippable>> _cards;
    std::function<void()> _onFinished;
    bool _isOpened = false;
};

}  // namespace vexa
