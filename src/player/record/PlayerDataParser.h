#pragma once

#include <memory>

#include "player/record/PlayerData.h"
#include "protocol/CompactText.h"
#include "protocol/EventRecords.h"

namespace vexa {

// What an inventory's compact texts hold.
struct DecompressedPlayerInventoryDTO {
    std::vector<std::shared_ptr<InventoryPartData>> inventory;
    std::vector<CarPartBuild> builds;  // stays empty: a record keeps the builds beside its inventory
    std::vector<std::shared_ptr<InventoryCustomizationData>> customizationItems;
    std::vector<std::shared_ptr<InventoryCarData>> cars;
};

// An inventory's compact texts by kind. Those of boosts and customizations stay empty, as nothing asks for them.
struct SortedPlayerInventoryDTO {
    std::vector<std::string> parts;
    std::vector<std::string> boosts;
    std::vector<std::string> customizations;
    std::vector<std::string> cars;
};

// Turns the game server's record of a player into the one that the game plays with, and back. Each car, part,
// customization, build, modifier and chest travels as one compact text. In such a text '|' separates the fields, and
// ':' separates the items of a list in one field. Reading a text whose count or level is no number throws
// std::invalid_argument. When a whole record is read, nothing is thrown: texts that can't be read are left out.
class PlayerDataParser {
public:
    static constexpr char PRIMARY_SEPARATOR = CompactText::Separator;
    static constexpr char SECONDARY_SEPARATOR = ':';
    static constexpr char TERTIARY_SEPARATOR = '-';  // unused

    using Cars = std::vector<std::shared_ptr<InventoryCarData>>;
    using Parts = std::vector<std::shared_ptr<InventoryPartData>>;
    using Customizations = std::vector<std::shared_ptr<InventoryCustomizationData>>;
    using Builds = std::vector<std::shared_ptr<CarPartBuild>>;
    using Texts = std::vector<std::string>;
    using Text = const std::string&;  // one compact text, as a parameter

    // The whole record.
    PlayerDTO CompressPlayerData(const PlayerData& playerData) const;
    // The player's own record, without reward tracks and statistics: PlayerReader adds these. `unreadable` gets the
    // compact texts that had to be left out.
    std::shared_ptr<PlayerData> ParsePlayerData(const PlayerDTO& unparsedData, Problems* unreadable = nullptr) const;
    // Another player: only his profile, his team's id and his builds.
    std::shared_ptr<PlayerData> ParseOpponentData(const PlayerDTO& unparsedData) const;
    std::vector<std::shared_ptr<PlayerData>> ParseOpponentDataList(const std::vector<PlayerDTO>& opponents) const;

    PlayerProgressionDTO CompressProgression(const PlayerProgression& progression) const;
    PlayerWalletDTO CompressWallet(const std::vector<Currency>& currencies, const LootChestData& chestData,
                                   const LootBoxData& lootBoxData) const;
    // `cars` are the player's. When the wallet lacks the leagues' chests, each league gets a new one, with cards of one
    // of these cars.
    void DecompressWallet(const PlayerWalletDTO& data, const Cars& cars, Wallet& wallet,
                          Problems* unreadable = nullptr) const;
    PlayerInventoryDTO CompressPlayerInventoryToDTO(const PlayerInventory& inventory) const;
    DecompressedPlayerInventoryDTO DecompressPlayerInventoryDTO(const PlayerInventoryDTO& data,
                                                                Problems* unreadable = nullptr) const;
    SortedPlayerInventoryDTO SortPlayerInventoryDTO(const PlayerInventory& playerInventory) const;

    // An opponent's garage isn't known, so each build gets a car and parts of its own.
    Builds DecompressCarPartBuildForOpponent(const Texts& compressedBuildStrings) const;
    // The builds share their cars and parts with the player's garage; what he doesn't own is left out.
    Builds DecompressCarPartBuildForPlayer(const Texts& compressedBuildStrings, const Parts& parts,
                                           const Cars& cars) const;
    Texts CompressCarPartBuilds(const Builds& builds) const;
    std::string CompressCarPartBuild(const CarPartBuild& build) const;
    // The build of another player in an online race, as his device tells it. Null, with an error line, when the catalog
    // lacks the car or a part.
    std::shared_ptr<CarPartBuild> GetCarPartBuildFromJson(const Json& jtoken) const;

    std::string CompressCarData(const InventoryCarData& car) const;
    std::shared_ptr<InventoryCarData> DecompressCarData(Text text) const;
    std::string CompressCarPartData(const InventoryPartData& part) const;
    std::shared_ptr<InventoryPartData> ParseCarPartDataFromString(Text text) const;
    std::string CompressCustomizationtData(const InventoryCustomizationData& customization) const;
    std::shared_ptr<InventoryCustomizationData> ParseCustomizationDataFromString(Text text) const;
    Texts CompressCarPartDataList(const Parts& parts) const;
    Texts CompressPlayerOwnedCarsToDTO(const Cars& cars) const;
    Texts CompressCustomizationDataList(const Customizations& customizations) const;
    Texts CompressModifiers(const std::vector<PlayerModifier>& modifiers) const;
    std::vector<PlayerModifier> DecompressModifiers(const Texts& texts, Problems* unreadable = nullptr) const;
    std::string CompressLootChestData(const LootChestData& chest) const;
    LootChestData ParseLootChestData(Text text) const;
    std::string CompressLootBoxData(const LootBoxData& data) const;
    // `carDatas` are the player's cars. When the text is damaged, each league gets a new chest with cards of one of
    // these cars.
    LootBoxData ParseLootBoxData(Text compressedString, const Cars& carDatas) const;

    // Fills in a lap of the daily hot laps, and returns it.
    GhostDTO& GenerateGhostDTO(GhostDTO& dto, const std::string& ghostData, const std::string& trackId,
                               float time) const;
};

}  // namespace vexa
