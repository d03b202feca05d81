/*
 * Writes the rarity and quality of a piece of loot into the row's labels. A cosmetic's row also
 * keeps its item, so that Refresh can read the values again after they have changed.
 */
#include "spare/gamedata/parts/UILootItem.h"

namespace vexa {

static RegisterComponent<UILootItem> registered("UILootItem");
static RegisterComponent<UICustomizationItem> cosmeticRegistered("UICustomizationItem");

void UILootItem::ShowWorth(RarityId rarity, PartQuality quality) {
    RarityLabel->Value = ValueName(rarity);
    QualityLabel->Value = ValueName(quality);
}

void UILootItem::OnCreation(const Drop& drop) { ShowWorth(drop.Rarity, drop.PartQuality); }

void UICustomizationItem::OnCreation(std::shared_ptr<const CustomizationItemData> item) {
    _item = std::move(item);
    Refresh();
}

void UICustomizationItem::Refresh() {
    // Without an item the labels keep their texts.
    if (!_item) return;
    ShowWorth(_item->Rarity, _item->PartQuality);
    ItemTypeLabel->Value = ValueName(_item->CustomizationType);
}

}  // namespace vexa
