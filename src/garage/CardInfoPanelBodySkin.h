#pragma once

#include <array>
#include <optional>

#include "garage/CarRepaint.h"

namespace engine {
class Image;
class RecyclingList;
class Text;
}  // namespace engine

namespace vexa {

class LocalizedButton;

// One of the car's slots in the paint panel: the skin, or one of the three paints. Shows what the car wears there.
class BodySkinSetupSlot : public Component {
public:
    int Slot = 0;  // the slot's index in CarCustomization::Ids
    Ref<Image> Icon;
    Ref<Image> Frame;  // marks the chosen slot
    // Shown while the player tries on a new skin or paint in this slot. A tap on the chosen slot takes it off again.
    Ref<Object> CancelIcon;

    static void Describe(auto& type) {
        type.Field("Slot", &BodySkinSetupSlot::Slot);
        type.Field("Icon", &BodySkinSetupSlot::Icon);
        type.Field("Frame", &BodySkinSetupSlot::Frame);
        type.Field("CancelIcon", &BodySkinSetupSlot::CancelIcon);
    }
};

// The panel in which the player tries skins and paints on his car, and buys the ones that he likes.
class CardInfoPanelBodySkin : public Component {
public:
    Ref<RecyclingList> Scroller;
    Ref<Text> SlotName;
    Ref<LocalizedButton> BuyButton;

    void Initialize(std::shared_ptr<InventoryCarData> car);
    // Takes off everything that the player has tried on and not bought.
    void SetDefaultCustomizations();
    void OnBuyButtonPressed();

    static void Describe(auto& type) {
        type.Field("Scroller", &CardInfoPanelBodySkin::Scroller);
        type.Field("SlotName", &CardInfoPanelBodySkin::SlotName);
        type.Field("BuyButton", &CardInfoPanelBodySkin::BuyButton);
    }

private:
    void OnSlotPressed(int slot);
    void ShowSlot(int slot);
    void SetNewCustomization(const std::string& id);
    void ShowItem(Object& row, int index);
    void Refresh();
    void BuyCustomization();

    std::optional<CarRepaint> _repaint;
    // The ids of the skins or paints in the list. The first is the one with which the car came from the factory. Then
    // come those that the player owns, and then those that he doesn't.
    std::vector<std::string> _items;
    std::size_t _slot = 0;  // the chosen slot
};

}  // namespace vexa
