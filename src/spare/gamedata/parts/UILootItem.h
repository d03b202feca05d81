#pragma once

#include "core/widgets/UICollectionItem.h"
#include "engine/ui/text/Text.h"
#include "spare/gamedata/parts/PartItems.h"

namespace vexa {

// A list row that shows the rarity and the quality of a piece of loot.
class UILootItem : public UICollectionItem {
public:
    Ref<Text> RarityLabel, QualityLabel;

    using UICollectionItem::OnCreation;
    void OnCreation(const Drop& drop);

    static void Describe(auto& type) {
        type.Field("RarityLabel", &UILootItem::RarityLabel);
        type.Field("MakerLabel", &UILootItem::QualityLabel);  // templates call the quality label "MakerLabel"
    }

protected:
    void ShowWorth(RarityId rarity, PartQuality quality);
};

// A row for a cosmetic that the player owns.
class UICustomizationItem : public UILootItem {
public:
    Ref<Text> ItemTypeLabel;

    using UILootItem::OnCreation;
    void OnCreation(std::shared_ptr<const CustomizationItemData> item);
    // Shows the cosmetic as it is now.
    void Refresh();

    static void Describe(auto& type) {
        UILootItem::Describe(type);
        type.Field("ItemTypeLabel", &UICustomizationItem::ItemTypeLabel);
    }

private:
    std::shared_ptr<const CustomizationItemData> _item;
};

}  // namespace vexa
