#pragma once

#include <algorithm>
#include <memory>

#include "gamedata/InventoryCardData.h"

namespace vexa {

// What the catalog says of a paint or a skin, of which the player can collect cards.
struct CustomizationAssetData {
    std::string Id;
    const RacingLeague* League = nullptr;
    const vexa::Rarity* Rarity = nullptr;
    vexa::UnlockType UnlockType = vexa::UnlockType::Career;
    int UnlockTrophies = 0;
    std::string StatId;  // the id in statistics
    Sprite CardIcon;
    // True for a paint or a skin that some cars have from the start. Such a car can always wear it, and there are no
    // cards of it.
    bool IsFactory = false;

    virtual ~CustomizationAssetData() = default;
    // CarCustomizationAssetData overrides these two with the texts that players read.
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
    std::string _name;
    std::string _description;
    // The file of the catalog names the league and the rarity. MasterCatalog looks for them, and then sets the pointers
    // League and Rarity.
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

// The colour that a paint takes on in the sun. It is for drawn pictures, as on cards, where no light shines on the car.
engine::Color PaintInSun(engine::Color paint);

// Dims a colour that is too bright for such a picture. All channels are dimmed alike: if each were cut off at 1, orange
// would turn yellow.
inline engine::Color KeepHue(const engine::Color& light) {
    const float most = std::max({light.R, light.G, light.B});
    return most > 1 ? light * (1 / most) : light;
}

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
