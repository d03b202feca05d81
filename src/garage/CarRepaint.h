#pragma once

#include <array>
#include <memory>

#include "gamedata/InventoryCardData.h"

namespace vexa {

// What a car wears, slot by slot: its skin, then the paints of the red, green and blue channel.
struct CarCustomization {
    static constexpr int SkinSlot = 0;
    std::array<std::string, 4> Ids;

    static CarCustomization Of(const InventoryCarData& car);
    // The look that the car came with.
    static CarCustomization FromFactory(const CarValues& car);
    CarLook Look() const { return {{Ids[1], Ids[2], Ids[3]}, Ids[SkinSlot]}; }
    bool operator==(const CarCustomization&) const = default;
};

// A car's new look while its owner tries it. Buying it costs a card of each colour and skin that the car didn't wear
// before. The look that it came with is always free.
class CarRepaint {
public:
    explicit CarRepaint(std::shared_ptr<InventoryCarData> car);

    const CarCustomization& Current() const { return _current; }
    const CarCustomization& FromFactory() const { return _factory; }
    bool IsChanged() const { return _current != _before; }
    bool IsChanged(std::size_t slot) const { return _current.Ids[slot] != _before.Ids[slot]; }
    // The car's picture as it would look in that skin.
    Sprite PictureIn(const std::string& skin) const;
    // The ids of the skin and the paints that differ from what the car wore before, in the order of the slots.
    std::vector<std::string> GetChangedItems() const;
    // The changed items that cost a card: all but those with which the car came.
    std::vector<std::string> CardsToSpend() const;
    // How many cards of that id the player would have left if he bought the look that he tries.
    int ItemCards(const std::string& id) const;

    // Tries a skin or a paint in that slot. False, with nothing changed, when the player has no card of it left.
    bool SetNewCustomization(std::size_t slot, const std::string& id);
    // These put back what the car wore before, in one slot or in all.
    void SetDefaultCosmetic(std::size_t slot) { _current.Ids[slot] = _before.Ids[slot]; }
    void SetDefaultCustomizations() { _current = _before; }

    // Takes the cards, paints the car and saves the player. False when nothing has changed, or when the player has
    // too few coins: the rules may set a price for each repaint (`customizationCost`).
    bool BuyCustomization();

private:
    std::shared_ptr<InventoryCarData> _car;
    CarCustomization _factory, _before, _current;
};

}  // namespace vexa
