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

// A slot of the paint panel: what the car wears there.
class BodySkinSetupSlot : public Component {
public:
    int Slot = 0;  // in a CarCustomization
    Ref<Image> Icon;
    Ref<Image> Frame;        // marks the chosen slot
    Ref<Object> CancelIcon;  // shown while a new skin or paint is tried; a tap takes that off again

    static void Describe(auto& type) {
        type.Field("Slot", &BodySkinSetupSlot::Slot);
        type.Field("Icon", &BodySkinSetupSlot::Icon);
        type.Field("Frame", &BodySkinSetupSlot::Frame);
        type.Field("CancelIcon", &BodySkinSetupSlot::CancelIcon);
    }
};

// The panel in which a car tries skins and paints, and is painted for good.
class CardInfoPanelBodySkin : public Component {
public:
    Ref<RecyclingList> Scroller;
    Ref<Text> SlotName;
    Ref<LocalizedButton> BuyButton;

    void Initialize(std::shared_ptr<InventoryCarData> car);
    // The car shows again what it really wears.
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
    // The skins or paints for the chosen slot: first what the car came in, then those that the player has, then all
    // others.
    std::vector<std::string> _items;
    std::size_t _slot = 0;
};

}  // namespace vexa
