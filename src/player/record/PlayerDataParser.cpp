#include "player/record/PlayerDataParser.h"

#include <algorithm>

#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "protocol/CompactText.h"

namespace vexa {

using std::to_string;
using Texts = PlayerDataParser::Texts;

static constexpr std::size_t FieldsBeforeLeagues = 6;  // in the text of a LootBoxData
static constexpr std::size_t PaintChannels = 3;

static Texts Split(const std::string& text) { return CompactText::Split(text, PlayerDataParser::PRIMARY_SEPARATOR); }
static Texts SplitList(const std::string& text) {
    return CompactText::Split(text, PlayerDataParser::SECONDARY_SEPARATOR);
}
static std::string Join(const Texts& fields) { return CompactText::Join(fields, PlayerDataParser::PRIMARY_SEPARATOR); }

// A missing field reads as empty, which is no number.
static const std::string& Field(const Texts& fields, std::size_t index) {
    static const std::string none;
    return index < fields.size() ? fields[index] : none;
}

// All channels are written, also those without a colour, so that each colour stays in its own.
static std::string ColorText(const std::vector<std::string>& colors) {
    std::string text;
    for (std::size_t i = 0; i < PaintChannels; ++i) text += Field(colors, i) + PlayerDataParser::SECONDARY_SEPARATOR;
    return text;
}
static std::vector<std::string> Colors(const std::string& text) {
    std::vector<std::string> colors = SplitList(text);
    colors.resize(PaintChannels);
    return colors;
}

template <class Item, class Write>
static Texts WriteAll(const std::vector<Item>& items, Write write) {
    Texts texts;
    std::ranges::transform(items, std::back_inserter(texts), write);
    return texts;
}
// The entries that can be read; `unreadable` gets the others.
template <class Read>
static auto ReadAllReadable(const Texts& texts, Problems* unreadable, Read read) {
    std::vector<decltype(read(std::string()))> items;
    for (const std::string& text : texts) try {
            items.push_back(read(text));
        } catch (const std::invalid_argument& why) {
            LogError("The player's record: \"" + text + "\" is left out: " + why.what());
            if (unreadable) unreadable->push_back(text);
        }
    return items;
}
template <class Read>
static auto ReadAll(const Texts& texts, Read read) {
    std::vector<decltype(read(std::string()))> items;
    std::ranges::transform(texts, std::back_inserter(items), read);
    return items;
}
template <class Item>
static std::shared_ptr<Item> FindOwned(const std::vector<std::shared_ptr<Item>>& items, const std::string& id) {
    const auto found = std::ranges::find_if(items, [&](const auto& item) { return item->Id == id; });
    return found == items.end() ? nullptr : *found;
}

static void ReadCard(const Texts& fields, InventoryCardData& card) {
    card.Id = fields[0];
    card.Amount = CompactText::Int(Field(fields, 1));
    card.StatLevel = CompactText::Int(Field(fields, 2));
    card.PerkLevel = CompactText::Int(Field(fields, 3));
}

std::string PlayerDataParser::CompressCarPartData(const InventoryPartData& part) const {
    return Join({part.Id, to_string(part.Amount), to_string(part.StatLevel), to_string(part.PerkLevel), ""});
}

std::shared_ptr<InventoryPartData> PlayerDataParser::ParseCarPartDataFromString(Text text) const {
    auto part = std::make_shared<InventoryPartData>();
    ReadCard(Split(text), *part);
    return part;
}

std::string PlayerDataParser::CompressCarData(const InventoryCarData& car) const {
    return Join({car.Id, to_string(car.Amount), to_string(car.StatLevel), to_string(car.PerkLevel),
                 ColorText(car.ColorIds), car.SplatMapId, to_string(car.Trophies)});
}

std::shared_ptr<InventoryCarData> PlayerDataParser::DecompressCarData(Text text) const {
    const Texts fields = Split(text);
    auto car = std::make_shared<InventoryCarData>();
    ReadCard(fields, *car);
    if (fields.size() > 5) {
        car->ColorIds = Colors(fields[4]);
        car->SplatMapId = fields[5];
        car->Trophies = std::max(0, CompactText::ToInt(Field(fields, 6)).value_or(0));
    }
    return car;
}

std::string PlayerDataParser::CompressCustomizationtData(const InventoryCustomizationData& customization) const {
    return Join({customization.Id, to_string(customization.Amount), ""});
}

std::shared_ptr<InventoryCustomizationData> PlayerDataParser::ParseCustomizationDataFromString(Text text) const {
    const Texts fields = Split(text);
    return std::make_shared<InventoryCustomizationData>(fields[0], CompactText::Int(Field(fields, 1)), 0);
}

Texts PlayerDataParser::CompressCarPartDataList(const Parts& parts) const {
    return WriteAll(parts, [this](const auto& part) { return CompressCarPartData(*part); });
}
Texts PlayerDataParser::CompressPlayerOwnedCarsToDTO(const Cars& cars) const {
    return WriteAll(cars, [this](const auto& car) { return CompressCarData(*car); });
}
Texts PlayerDataParser::CompressCustomizationDataList(const Customizations& customizations) const {
    return WriteAll(customizations, [this](const auto& item) { return CompressCustomizationtData(*item); });
}

PlayerInventoryDTO PlayerDataParser::CompressPlayerInventoryToDTO(const PlayerInventory& inventory) const {
    PlayerInventoryDTO data;
    data.CarParts = CompressCarPartDataList(inventory.CarPartDatas);
    data.Cars = CompressPlayerOwnedCarsToDTO(inventory.CarDatas);
    data.CarCustomizations = CompressCustomizationDataList(inventory.CustomizationDatas);
    return data;
}

DecompressedPlayerInventoryDTO PlayerDataParser::DecompressPlayerInventoryDTO(const PlayerInventoryDTO& data,
                                                                              Problems* unreadable) const {
    const auto read = [&](const Texts& texts, auto readOne) { return ReadAllReadable(texts, unreadable, readOne); };
    return {read(data.CarParts, [this](Text text) { return ParseCarPartDataFromString(text); }),
            {},
            read(data.CarCustomizations, [this](Text text) { return ParseCustomizationDataFromString(text); }),
            read(data.Cars, [this](Text text) { return DecompressCarData(text); })};
}

SortedPlayerInventoryDTO PlayerDataParser::SortPlayerInventoryDTO(const PlayerInventory& playerInventory) const {
    return {.parts = CompressCarPartDataList(playerInventory.CarPartDatas),
            .boosts = {},
            .customizations = {},
            .cars = CompressPlayerOwnedCarsToDTO(playerInventory.CarDatas)};
}

Texts PlayerDataParser::CompressModifiers(const std::vector<PlayerModifier>& modifiers) const {
    return WriteAll(modifiers, [](const PlayerModifier& modifier) {
        return Join({modifier.Id, CompactText::Text(modifier.Value)});
    });
}

std::vector<PlayerModifier> PlayerDataParser::DecompressModifiers(const Texts& texts, Problems* unreadable) const {
    return ReadAllReadable(texts, unreadable, [](Text text) {
        const Texts fields = Split(text);
        return PlayerModifier{fields[0], CompactText::Number(Field(fields, 1))};
    });
}

std::string PlayerDataParser::CompressCarPartBuild(const CarPartBuild& build) const {
    const Texts parts = WriteAll(build.Parts, [](const auto& part) { return part->Id; });
    return Join({build.LeagueId, build.Car ? build.Car->Id : "", CompactText::Join(parts, SECONDARY_SEPARATOR),
                 ColorText(build.Car ? build.Car->ColorIds : Texts()), build.Car ? build.Car->SplatMapId : "", ""});
}

Texts PlayerDataParser::CompressCarPartBuilds(const Builds& builds) const {
    return WriteAll(builds, [this](const auto& build) { return CompressCarPartBuild(*build); });
}

PlayerDataParser::Builds PlayerDataParser::DecompressCarPartBuildForPlayer(const Texts& compressedBuildStrings,
                                                                           const Parts& parts, const Cars& cars) const {
    Builds builds = ReadAll(compressedBuildStrings, [&](Text text) {
        const Texts fields = Split(text);
        auto build = std::make_shared<CarPartBuild>();
        build->LeagueId = fields[0];
        build->Car = FindOwned(cars, Field(fields, 1));
        for (const std::string& id : SplitList(Field(fields, 2)))
            if (const auto part = FindOwned(parts, id)) build->Parts.push_back(part);
        return build;
    });
    if (builds.empty()) {
        builds.push_back(std::make_shared<CarPartBuild>());
        builds[0]->LeagueId = Constants::LEAGUE_STREET;
        builds[0]->Car = FindOwned(cars, "v_str#3");  // every player has begun with this car
    }
    return builds;
}

PlayerDataParser::Builds PlayerDataParser::DecompressCarPartBuildForOpponent(
    const Texts& compressedBuildStrings) const {
    return ReadAll(compressedBuildStrings, [](Text text) {
        const Texts fields = Split(text);
        auto build = std::make_shared<CarPartBuild>();
        build->LeagueId = fields[0];
        build->Car = std::make_shared<InventoryCarData>(MasterCatalog::GetCarAssetData(Field(fields, 1)).Id, 1);
        if (fields.size() > 4) {
            build->Car->ColorIds = Colors(fields[3]);
            build->Car->SplatMapId = fields[4];
        }
        // A part that this version of the game doesn't know is left out.
        for (const std::string& id : SplitList(Field(fields, 2)))
            if (!id.empty() && MasterCatalog::CardExists(id))
                build->Parts.push_back(std::make_shared<InventoryPartData>(id, 1));
        return build;
    });
}

std::shared_ptr<CarPartBuild> PlayerDataParser::GetCarPartBuildFromJson(const Json& jtoken) const {
    const auto exists = [](const char* kind, const std::string& id) {
        if (MasterCatalog::CardExists(id)) return true;
        LogError(std::string("PlayerDataParser::GetCarPartBuildFromJson(): Failed to find ") + kind + " asset (id='" +
                 id + "') from master catalog.");
        return false;
    };
    const std::string& carId = jtoken.At("Car.Id").AsString();
    if (!exists("car", carId)) return nullptr;
    auto build = std::make_shared<CarPartBuild>();
    build->Car = std::make_shared<InventoryCarData>(carId, 1);
    for (const Json& part : jtoken["Parts"].Items()) {
        const std::string& partId = part["Id"].AsString();
        if (!exists("part", partId)) return nullptr;
        build->Parts.push_back(std::make_shared<InventoryPartData>(partId, 1));
    }
    return build;
}

std::string PlayerDataParser::CompressLootChestData(const LootChestData& chest) const {
    return Join({chest.Id, to_string(static_cast<int>(chest.ChestType)), to_string(chest.ReadyTime), ""});
}

LootChestData PlayerDataParser::ParseLootChestData(Text text) const {
    const Texts fields = Split(text);
    const auto ready = CompactText::ToTime(Field(fields, 2));
    if (!ready) throw std::invalid_argument("'" + Field(fields, 2) + "' is no time");
    return {fields[0], static_cast<ChestTypes>(CompactText::Int(Field(fields, 1))), *ready, LootChestStates::Idle};
}

std::string PlayerDataParser::CompressLootBoxData(const LootBoxData& data) const {
    Texts fields;
    for (const int number : {data.SilverChestPoints, data.SilverChestsUnlocked, data.GoldChestPoints,
                             data.GoldChestsUnlocked, data.UnclaimedChestPoints})
        fields.push_back(to_string(number));
    fields.push_back(to_string(data.LastUnclaimedChestPointGenerationTime));
    for (const std::int64_t time : data.LastLeagueLootboxGenerationTime) fields.push_back(to_string(time));
    for (const bool available : data.LeagueLootboxAvailable) fields.push_back(available ? "1" : "0");
    fields.insert(fields.end(), data.LeagueLootboxCarId.begin(), data.LeagueLootboxCarId.end());
    return Join(fields);
}

static std::int64_t FirstLeagueTime(std::size_t league, std::size_t leagues) {
    return TimeUtils::CurrentTime() + static_cast<int>(league) * Gval::leagueChestCycleTime / static_cast<int>(leagues);
}

static std::string RandomCar(const PlayerDataParser::Cars& cars) {
    return cars.empty() ? "" : Random::Shared().Pick(cars)->Id;
}

// One slot for each league, with a chest waiting.
static void MakeLeagueSlots(LootBoxData& data, const PlayerDataParser::Cars& cars) {
    const std::size_t leagues = MasterCatalog::AllLeagues().size();
    for (std::size_t i = 0; i < leagues; ++i) {
        data.LastLeagueLootboxGenerationTime.push_back(FirstLeagueTime(i, leagues));
        data.LeagueLootboxAvailable.push_back(true);
        data.LeagueLootboxCarId.push_back(RandomCar(cars));
    }
}

static LootBoxData NewLootBoxData(const PlayerDataParser::Cars& cars) {
    LootBoxData data;
    MakeLeagueSlots(data, cars);
    return data;
}

LootBoxData PlayerDataParser::ParseLootBoxData(Text compressedString, const Cars& carDatas) const {
    const Texts fields = Split(compressedString);
    if (fields.size() < FieldsBeforeLeagues) {
        LogError("Invalid LootBoxData, Returning new LootBoxData()");
        return NewLootBoxData(carDatas);
    }
    const auto number = [&](std::size_t field, int otherwise) {
        return CompactText::ToInt(Field(fields, field)).value_or(otherwise);
    };
    const auto time = [&](std::size_t field, std::int64_t otherwise) {
        return CompactText::ToTime(Field(fields, field)).value_or(otherwise);
    };
    LootBoxData data;
    data.SilverChestPoints = number(0, 0);
    data.SilverChestsUnlocked = number(1, 0);
    data.GoldChestPoints = number(2, 0);
    data.GoldChestsUnlocked = number(3, 0);
    data.UnclaimedChestPoints = number(4, Gval::maxChestPoints);
    data.LastUnclaimedChestPointGenerationTime = time(5, -1);

    const std::size_t leagues = MasterCatalog::AllLeagues().size();
    if ((fields.size() - FieldsBeforeLeagues) / 3 < leagues) {
        MakeLeagueSlots(data, carDatas);
        return data;
    }
    for (std::size_t i = 0; i < leagues; ++i) {
        const std::size_t field = FieldsBeforeLeagues + i;
        data.LastLeagueLootboxGenerationTime.push_back(time(field, FirstLeagueTime(i, leagues)));
        data.LeagueLootboxAvailable.push_back(number(field + leagues, 1) > 0);
        data.LeagueLootboxCarId.push_back(fields[field + 2 * leagues]);
    }
    return data;
}

// Looks at the numbers only: the cars of the leagues' chests stand behind them.
static bool HasReadableCounters(const std::string& text) {
    const Texts fields = Split(text);
    if (fields.size() < FieldsBeforeLeagues) return false;
    const std::size_t numbers = FieldsBeforeLeagues + (fields.size() - FieldsBeforeLeagues) / 3 * 2;
    return std::all_of(fields.begin(), fields.begin() + static_cast<std::ptrdiff_t>(numbers),
                       [](const std::string& field) { return CompactText::ToTime(field).has_value(); });
}

PlayerWalletDTO PlayerDataParser::CompressWallet(const std::vector<Currency>& currencies,
                                                 const LootChestData& chestData, const LootBoxData& lootBoxData) const {
    PlayerWalletDTO data;
    data.Currencies.emplace();
    for (const Currency& currency : currencies) data.Currencies->push_back({currency.Id, currency.Amount});
    data.Boxes = {CompressLootChestData(chestData)};
    data.LootBoxData = CompressLootBoxData(lootBoxData);
    return data;
}

void PlayerDataParser::DecompressWallet(const PlayerWalletDTO& data, const Cars& cars, Wallet& wallet,
                                        Problems* unreadable) const {
    if (data.Currencies && !data.Currencies->empty()) {
        wallet.Currencies.clear();
        for (const PlayerWalletCurrencyDTO& currency : *data.Currencies)
            wallet.Currencies.push_back({currency.Type, currency.Amount});
    }
    if (!data.LootBoxData) {
        wallet.LootBoxData = NewLootBoxData(cars);
        return;
    }
    wallet.LootBoxData = ParseLootBoxData(*data.LootBoxData, cars);
    LootBoxData& points = wallet.LootBoxData;
    if (!HasReadableCounters(*data.LootBoxData)) {
        LogError("The player's record: chest points \"" + *data.LootBoxData + "\" are read in part");
        if (unreadable) unreadable->push_back(*data.LootBoxData);
    }
    const auto chests = ReadAllReadable(data.Boxes.value_or(Texts()), unreadable,
                                        [this](Text text) { return ParseLootChestData(text); });
    const bool isKnown = !chests.empty() && MasterCatalog::ChestExists(chests.front().Id);
    wallet.FreeLootBox =
        isKnown ? chests.front()
                : LootChestData("fcDaily", ChestTypes::Free, TimeUtils::CurrentTime(), LootChestStates::Free);
    LootBoxData& shown = wallet.LootBoxDataDisplayValues;
    shown.SilverChestPoints = points.SilverChestPoints;
    shown.SilverChestsUnlocked = points.SilverChestsUnlocked;
    shown.GoldChestPoints = points.GoldChestPoints;
    shown.GoldChestsUnlocked = points.GoldChestsUnlocked;
    PlayerWalletManager::GenerateUnclaimedChestPoints(points);
    PlayerWalletManager::GenerateLeagueLootboxes(points, cars);
}

PlayerProgressionDTO PlayerDataParser::CompressProgression(const PlayerProgression& progression) const {
    return {.CareerTrophies = progression.CareerTrophies,
            .Experience = progression.Experience,
            .Level = progression.Level,
            .Rank = progression.Rank,
            .Modifiers = CompressModifiers(progression.Modifiers),
            .LeaguesProgression = progression.LeaguesProgression,
            .ChestListProgression = progression.ChestListProgression};
}

PlayerDTO PlayerDataParser::CompressPlayerData(const PlayerData& playerData) const {
    const PlayerProfile& profile = playerData.Profile;
    PlayerDTO data;
    data.Id = profile.Id;
    data.Profile = {profile.Name,      profile.CountryCode, profile.Avatar,
                    profile.IsCheater, profile.IsVIP,       profile.ShortId};
    data.Progression = CompressProgression(playerData.Progression);
    data.Inventory = CompressPlayerInventoryToDTO(playerData.Inventory);
    data.Setups.emplace().CarBuilds = CompressCarPartBuilds(playerData.PlayerBuilds.PlayerCarBuilds);
    const Wallet& wallet = playerData.Wallet;
    data.Wallet = CompressWallet(wallet.Currencies, wallet.FreeLootBox, wallet.LootBoxData);
    data.TeamInformation = playerData.TeamInfo;
    data.JSONData.emplace();
    if (playerData.RewardTracks) data.JSONData->RewardTracks = ToJson(playerData.RewardTracks->Stored()).Text();
    if (playerData.PlayerStatistics)
        data.JSONData->PlayerStats = StatsManager::SerializeJSON(*playerData.PlayerStatistics);
    return data;
}

// The strongest first; equal ones keep their order.
template <class Item>
static void SortBySpec(std::vector<std::shared_ptr<Item>>& cards) {
    std::vector<std::shared_ptr<Item>> sorted;
    for (const auto& card : cards) {
        card->UpdateSpec();
        const auto place =
            std::ranges::upper_bound(sorted, card->SPEC, std::greater(), [](auto& c) { return c->SPEC; });
        sorted.insert(place, card);
    }
    cards = std::move(sorted);
}

static PlayerProfile ReadProfile(const PlayerDTO& data) {
    PlayerProfile profile;
    profile.Id = data.Id;
    if (!data.Profile) return profile;
    profile.Name = data.Profile->Name;
    profile.CountryCode = data.Profile->CountryCode;
    profile.Avatar = data.Profile->Avatar;
    profile.IsVIP = data.Profile->IsVIP;
    profile.IsCheater = data.Profile->IsCheater;
    profile.ShortId = data.Profile->ShortId;
    return profile;
}

std::shared_ptr<PlayerData> PlayerDataParser::ParsePlayerData(const PlayerDTO& unparsedData,
                                                              Problems* unreadable) const {
    auto player = std::make_shared<PlayerData>();
    player->Profile = ReadProfile(unparsedData);
    player->TeamInfo = unparsedData.TeamInformation.value_or(PlayerTeamInformation());
    player->Mailbox = unparsedData.Messages.value_or(MailboxWrapperDTO());
    player->Account = unparsedData.Account.value_or(OrvelAccountDTO());

    const PlayerProgressionDTO progression = unparsedData.Progression.value_or(PlayerProgressionDTO());
    player->Progression.CareerTrophies = progression.CareerTrophies;
    player->Progression.Experience = progression.Experience;
    player->Progression.Level = std::max(progression.Level, 1);
    player->Progression.Rank = progression.Rank;
    player->Progression.ChestListProgression = progression.ChestListProgression;
    player->Progression.LeaguesProgression = progression.LeaguesProgression;
    player->Progression.Modifiers = DecompressModifiers(progression.Modifiers, unreadable);

    auto owned = DecompressPlayerInventoryDTO(unparsedData.Inventory.value_or(PlayerInventoryDTO()), unreadable);
    SortBySpec(owned.cars);
    SortBySpec(owned.inventory);
    DecompressWallet(unparsedData.Wallet.value_or(PlayerWalletDTO()), owned.cars, player->Wallet, unreadable);
    player->PlayerBuilds.PlayerCarBuilds = DecompressCarPartBuildForPlayer(
        unparsedData.Setups ? unparsedData.Setups->CarBuilds : Texts(), owned.inventory, owned.cars);
    player->Inventory.CarDatas = std::move(owned.cars);
    player->Inventory.CarPartDatas = std::move(owned.inventory);
    player->Inventory.CustomizationDatas = std::move(owned.customizationItems);
    return player;
}

std::shared_ptr<PlayerData> PlayerDataParser::ParseOpponentData(const PlayerDTO& unparsedData) const {
    auto player = std::make_shared<PlayerData>();
    player->Profile = ReadProfile(unparsedData);
    player->Profile.IsCheater = false;
    if (unparsedData.TeamInformation) player->TeamInfo.TeamId = unparsedData.TeamInformation->TeamId;
    if (unparsedData.Setups)
        player->PlayerBuilds.PlayerCarBuilds = DecompressCarPartBuildForOpponent(unparsedData.Setups->CarBuilds);
    return player;
}

std::vector<std::shared_ptr<PlayerData>> PlayerDataParser::ParseOpponentDataList(
    const std::vector<PlayerDTO>& opponents) const {
    std::vector<std::shared_ptr<PlayerData>> players;
    for (const PlayerDTO& opponent : opponents) players.push_back(ParseOpponentData(opponent));
    return players;
}

GhostDTO& PlayerDataParser::GenerateGhostDTO(GhostDTO& dto, Text ghostData, Text trackId, float time) const {
    dto.TrackId = trackId;
    dto.RaceType = RaceType::VexaEvent;
    dto.Time = time;
    dto.GhostData = ghostData;
    return dto;
}

}  // namespace vexa
