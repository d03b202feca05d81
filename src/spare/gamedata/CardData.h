#pragma once

#include <filesystem>

#include "gamedata/CarValues.h"
#include "gamedata/CustomizationCatalog.h"
#include "gamedata/SpriteCatalog.h"

namespace vexa {

// A card that is locked until the player has enough trophies. The catalog has no such cards: there, every card is a
// plain CardAssetData, which is never locked.
struct CardData : CardAssetData {
    bool IsUnlocked() const;
};

// A car as it was authored before cars became cards.
struct CarAssetData {
    std::string CarId, CarName;
    int Speed = 0, Acceleration = 0, Handling = 0, Boost = 0;
    const vexa::CarValues* CarValues = nullptr;
    std::string CarChassis, GhostCarChassis;  // templates
    std::string FrontLeftWheel, FrontRightWheel, RearLeftWheel, RearRightWheel;
    // The car's paints. CarColorRed covers the car where its skin's picture is red, and so on.
    Color CarColorRed, CarColorGreen, CarColorBlue;
};

// A skin as it was authored before the game itself drew the skins: a texture for the car, a texture for lists, and the
// skin's own colours.
struct SplatmapAssetData : CarCustomizationAssetData {
    Sprite CarSplatmap, UISplatmap;
    Color DefaultColorChannelRed, DefaultColorChannelGreen, DefaultColorChannelBlue;

    static void Describe(auto& type) {
        using S = SplatmapAssetData;
        CarCustomizationAssetData::Describe(type);
        type.Field("CarSplatmap", &S::CarSplatmap);
        type.Field("UISplatmap", &S::UISplatmap);
        type.Field("DefaultColorChannelRed", &S::DefaultColorChannelRed);
        type.Field("DefaultColorChannelGreen", &S::DefaultColorChannelGreen);
        type.Field("DefaultColorChannelBlue", &S::DefaultColorChannelBlue);
    }
};

// A career rank with a picture and a colour of its own.
struct RankLook : RankAssetData {
    Sprite RankSprite;
    Color RankColor;

    static void Describe(auto& type) {
        RankAssetData::Describe(type);
        type.Field("RankSprite", &RankLook::RankSprite);
        type.Field("RankColor", &RankLook::RankColor);
    }
};

// A row of a table of card values, as designers export it.
struct ImportCardData {
    std::string Id, Type, Rarity;
    float MaxLevel = 0, IncreasePerLevel = 0;
    float SpeedBase = 0, AccelerationBase = 0, HandlingBase = 0, BoostBase = 0;

    // Comma-separated, with a header line. Throws std::runtime_error for a damaged row. A missing file gives no rows.
    static std::vector<ImportCardData> FromFile(const std::filesystem::path& file);
    static ImportCardData FromValues(const std::vector<std::string>& fields);
};

// The table from which a catalog's cards get their values. Nothing fills it yet.
class CardDataImport : public Component {
public:
    std::string CatalogName;
    std::vector<ImportCardData> ImportedData;
};

}  // namespace vexa
