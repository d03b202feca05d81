#pragma once

#include "core/UseEngine.h"
#include "player/record/LootChestData.h"

namespace engine {
class Image;
}

namespace vexa {

// A slot for a crate that opens with time.
class TimedLootBoxItem : public Component {
public:
    Ref<Image> inspSpriteHalo;
    std::function<void(LootChestData&)> OnLootBoxOpen;  // called to open the crate

    // Opens the crate if its wait is over. Otherwise nothing happens.
    void OnLootBoxClicked(LootChestData* boxData);
    // Lights up a halo behind the crate for two seconds.
    void FlashHaloEffect();

    static void Describe(auto& type) { type.Field("inspSpriteHalo", &TimedLootBoxItem::inspSpriteHalo); }
};

}  // namespace vexa
