#pragma once

#include <algorithm>
#include <memory>

#include "gamedata/InventoryCardData.h"

namespace vexa {

// A colour or a skin as a card.
struct CustomizationAssetData {
    std::string Id;
    const RacingLeague* League = nullptr;
    const vexa::Rarity* Rarity = nullptr;
    vexa::UnlockType UnlockType = vexa::UnlockType::Career;
    int UnlockTrophies = 0;
    std::string StatId;
    Sprite CardIcon;
    bool IsFactory = false;  // there are no cards of it: a car that comes with it can always wear it

    virtual ~CustomizationAssetData() = default;
    virtual std::string Name() const { return Id; }
    virtual std::string Description() const { return Id; }
    bool IsUnlocked() const;

    vexa::RarityId RarityId() const { return _rarity; }

    static void Describe(auto& type) {
        type.Field("Id", &CustomizationAssetData::Id);
        type.Field("Name", &CustomizationAssetData::_name);
        type.Field("Description", &CustomizationAssetData::_description);
        type.Field("League", &CustomizationAssetData::_league);
        type.Field("Rarity", &CustomizationAssetData::_rarity);
        type.Field("UnlockType", &CustomizationAssetData::UnlockType);
        type.Field("UnlockTrophies", &CustomizationAssetData::UnlockTrophies);
        type.Field("StatId", &CustomizationAssetData::StatId);
        type.Field("CardIcon", &CustomizationAssetData::CardIcon);
        type.Field("IsFactory", &CustomizationAssetData::IsFactory);
    }

protected:
    friend class MasterCatalog;
    // These four are read from the catalog's file. Then MasterCatalog looks up `_league` and `_rarity`, and lets League
    // and Rarity point to what it finds.
    std::string _name;
    std::string _description;
    std::string _league;
    vexa::RarityId _rarity = vexa::RarityId::Common;
};

// A skin; also the base of ColorAssetData.
struct CarCustomizationAssetData : CustomizationAssetData {
    CarCustomizationData Data;

    std::string Name() const override;
    std::string Description() const override;

    static void Describe(auto& type) {
        CustomizationAssetData::Describe(type);
        type.Field("Data", &CarCustomizationAssetData::Data);
    }
};

// Dims light that is too bright for a pixel, all channels alike: if each were cut off at 1, orange would turn yellow.
inline engine::Color KeepHue(const engine::Color& light) {
    const float most = std::max({light.R, light.G, light.B});
    return most > 1 ? light * (1 / most) : light;
}

// The colour that a paint takes on in the sun. It is for drawn pictures, as on cards, where no light shines on the car.
engine::Color PaintInSun(engine::Color paint);

struct ColorAssetData : CarCustomizationAssetData {
    engine::Color Color;

    static void Describe(auto& type) {
        CarCustomizationAssetData::Describe(type);
        type.Field("Color", &ColorAssetData::Color);
    }
};

// The paints that a car can wear.
struct CustomizationCatalog {
    std::vector<ColorAssetData> AllColors;

    const ColorAssetData* FindColor(std::string_view id) const;
    // Null, with a warning, for an unknown id.
    const ColorAssetData* GetCustomization(const std::string& id) const;
    std::vector<std::string> GetRandomColors(int amount) const;  // ids; one may come more than once
    // Empty when no paint has that colour.
    std::string FindColorIdWithColor(Color color) const;

    static void Describe(auto& type) { type.Field("AllColors", &CustomizationCatalog::AllColors); }
};

}  // namespace vexa
