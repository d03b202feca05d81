#pragma once

#include "gamedata/CardTypes.h"

namespace vexa {

struct Rarity;
struct RacingLeague;

// A card's name or description in the player's language. `authored` is the text from the card's file. If it is empty,
// the text comes from the translations, which list it under `prefix` followed by `id`. There, the id has a space in
// place of each '#'.
std::string CardText(const std::string& authored, std::string_view prefix, std::string id);

// What the catalog says about something that players can own as a card, such as a car or a part. How many of these
// cards a player has is kept in his InventoryCardData, which names the CardAssetData by its id.
struct CardAssetData {
    std::string Id;
    // Attributes at level 1. On each further level they are a tenth larger than on the level before.
    int Speed = 0;
    int Acceleration = 0;
    int Handling = 0;
    int Boost = 0;
    const vexa::Rarity* Rarity = nullptr;
    const RacingLeague* League = nullptr;
    // The id of the league that the card's file names. It is known before the catalog has set `League`.
    const std::string& LeagueId() const { return _league; }
    vexa::UnlockType UnlockType = vexa::UnlockType::Career;
    int UnlockTrophies = 0;
    CarPartType Type = CarPartType::Car;
    std::string StatId;  // the card's id in statistics, mostly the same as `Id`
    Sprite CardIcon;
    Sprite ManufactorerIcon;
    Sprite ManufactorerIconSmall;
    Sprite TypeIconSmall;
    std::string Model;           // template
    std::string BoostParticles;  // template

    virtual ~CardAssetData() = default;
    // What the player reads. Each kind of card overrides these two, and finds its texts by CardText.
    virtual std::string Name() const { return Id; }
    virtual std::string Description() const { return Id; }
    // The type in the player's language, such as "Engine".
    std::string TypeName() const;
    // Always true: no card needs a number of trophies. UnlockTrophies only decides the order in the collection.
    bool IsUnlocked() const { return true; }
    // True while the player doesn't own the card.
    bool CanBeUnlocked() const;

    vexa::RarityId RarityId() const { return _rarity; }

    static void Describe(auto& type) {
        type.Field("Id", &CardAssetData::Id);
        type.Field("Name", &CardAssetData::_name);
        type.Field("Description", &CardAssetData::_description);
        type.Field("Speed", &CardAssetData::Speed);
        type.Field("Acceleration", &CardAssetData::Acceleration);
        type.Field("Handling", &CardAssetData::Handling);
        type.Field("Boost", &CardAssetData::Boost);
        type.Field("Rarity", &CardAssetData::_rarity);
        type.Field("League", &CardAssetData::_league);
        type.Field("UnlockType", &CardAssetData::UnlockType);
        type.Field("UnlockTrophies", &CardAssetData::UnlockTrophies);
        type.Field("Type", &CardAssetData::Type);
        type.Field("StatId", &CardAssetData::StatId);
        type.Field("CardIcon", &CardAssetData::CardIcon);
        type.Field("ManufactorerIcon", &CardAssetData::ManufactorerIcon);
        type.Field("ManufactorerIconSmall", &CardAssetData::ManufactorerIconSmall);
        type.Field("TypeIconSmall", &CardAssetData::TypeIconSmall);
        type.Field("Model", &CardAssetData::Model);
        type.Field("BoostParticles", &CardAssetData::BoostParticles);
    }

protected:
    friend class MasterCatalog;
    std::string _name;
    std::string _description;
    vexa::RarityId _rarity = vexa::RarityId::Common;
    std::string _league;
};

// A car part as a card.
struct CarPartAssetData : CardAssetData {
    std::vector<std::string> PerkIds;

    std::string Name() const override;
    std::string Description() const override;

    static void Describe(auto& type) {
        CardAssetData::Describe(type);
        type.Field("PerkIds", &CarPartAssetData::PerkIds);
    }
};

}  // namespace vexa
