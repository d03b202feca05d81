#pragma once

#include "core/UseEngine.h"
#include "gamedata/CardTypes.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

// A paint or a skin as a small card.
class CosmeticItem : public Component {
public:
    Ref<Image> inspIcon;
    Ref<Image> inspRarity;  // the card's ground, in the colour of its rarity
    Ref<Text> inspAmount;
    Ref<Object> LockMask;  // covers a paint or skin of which the player has no card
    Ref<Object> Worn;      // marks the paint or skin that the car wears

    // Makes a card to look at.
    void OnCreation(const std::string& id);
    // Makes a card to choose. `amount` is how many cards of this paint or skin the player has left.
    void OnCreation(const std::string& id, int amount, bool isWorn, std::function<void()> onSelect);
    // Makes a card to choose the paint or skin that the car had when it was new. The player can always go back to it,
    // without using up a card.
    void OnCreationFree(const std::string& id, bool isWorn, std::function<void()> onSelect);

    static void Describe(auto& type) {
        type.Field("inspIcon", &CosmeticItem::inspIcon);
        type.Field("inspRarity", &CosmeticItem::inspRarity);
        type.Field("inspAmount", &CosmeticItem::inspAmount);
        type.Field("LockMask", &CosmeticItem::LockMask);
        type.Field("Worn", &CosmeticItem::Worn);
    }

private:
    void Show(Sprite picture, Color tint, Color ground);
};

}  // namespace vexa
