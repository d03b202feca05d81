#pragma once

#include "engine/base/Localization.h"
#include "gamedata/CardTypes.h"

namespace vexa {

// The name, colours and pictures of one rarity. There is one Rarity for each RarityId, and all cards of that rarity
// share it.
struct Rarity {
    RarityId Id = RarityId::Common;
    engine::Color Color;
    engine::Color ColorLighter;
    engine::Color ColorShadow;
    Sprite Stars;
    Sprite CardIconMystery;
    Sprite CardIcon;
    Sprite CardBackside;
    Sprite BundleItemBG;

    std::string Name() const { return Localization::Translate(_translationKey); }

    static void Describe(auto& type) {
        type.Field("Id", &Rarity::Id);
        type.Field("Color", &Rarity::Color);
        type.Field("ColorLighter", &Rarity::ColorLighter);
        type.Field("ColorShadow", &Rarity::ColorShadow);
        type.Field("Stars", &Rarity::Stars);
        type.Field("CardIconMystery", &Rarity::CardIconMystery);
        type.Field("CardIcon", &Rarity::CardIcon);
        type.Field("CardBackside", &Rarity::CardBackside);
        type.Field("BundleItemBG", &Rarity::BundleItemBG);
        type.Field("TranslationKey", &Rarity::_translationKey);
    }

private:
    std::string _translationKey;
};

}  // namespace vexa
