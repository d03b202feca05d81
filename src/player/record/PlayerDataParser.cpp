/*
 * Converts a player's record between compact texts and the objects that the game works with. The
 * Compress methods build one text per item and gather the texts into DTOs; the reading methods
 * split them again by field position, so both directions must change together. Reading the
 * player's own record starts with the inventory, because the wallet and the builds need the cars
 * and parts found there. His builds point to the objects of his garage, while an opponent's builds
 * get objects made just for them. The parser keeps no state between calls.
 */
#include "player/record/PlayerDataParser.h"

#include <algorithm>

#include "core/values/Constants.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/CompactFields.h"
#include "player/record/RewardTracks.h"
#include "player/record/StatsManager.h"
#include "protocol/CompactText.h"

namespace vexa {

using std::to_string;
using Texts = PlayerDataParser::Texts;
using namespace CompactFields;

// Writing and reading both rely on this number, so another value also changes the texts that get
// stored.
static constexpr std::size_t PaintChannels = 3;
// The stored texts of parts, customizations and builds end with a separator. Join writes it before this last, empty
// field.
static constexpr const char* EmptyLastField = "";

// All channels are written, also those without a colour, so that each colour stays in its own channel.
static std::string ColorText(const std::vector<std::string>& colors) {
    // A separator follows each channel, the last one too: red, none and blue give "red::blue:".
    std::string text;
    for (std::size_t i = 0; i < PaintChannels; ++i) text += Field(colors, i) + PlayerDataParser::SECONDARY_SEPARATOR;
    return text;
}
static std::vector<std::string> Colors(const std::string& text) {
    std::vector<std::string> colors = SplitList(text);
    // Pads a short list with empty texts and cuts a longer one, so that a colour list read here
    // has exactly one entry per channel.
    colors.resize(PaintChannels);
    return colors;
}

// Gives one text per item, in the same order.
template <class Item, class Write>
static Texts WriteAll(const std::vector<Item>& items, Write write) {
    Texts texts;
    std::ranges::transform(items, std::back_inserter(texts), write);
    return texts;
}
// The element type follows from what `read` returns. An exception from `read` ends the whole list
// here, whereas ReadAllReadable leaves out just the text that failed.
template <class Read>
static auto ReadAll(const Texts& texts, Read read) {
    std::vector<decltype(read(std::string()))> items;
    std::ranges::transform(texts, std::back_inserter(items), read);
    return items;
}
// Returns the list's own pointer and not a copy, so a build that keeps it sees later changes to
// the card. Null when no item has the id; the first one wins when several do.
template <class Item>
static std::shared_ptr<Item> FindOwned(const std::vector<std::shared_ptr<Item>>& items, const std::string& id) {
    const auto found = std::ranges::find_if(items, [&](const auto& item) { return item->Id == id; });
    return found == items.end() ? nullptr : *found;
}

// Cars and parts begin with the same four fields, so both are read here. A count or level that is
// no number throws, and the caller then returns no half-filled card.
static void ReadCard(const Texts& fields, InventoryCardData& card) {
    card.Id = fields[0];
    card.Amount = CompactText::Int(Field(fields, 1));
    card.StatLevel = CompactText::Int(Field(fields, 2));
    card.PerkLevel = CompactText::Int(Field(fields, 3));
}

// A part "p" with 4 cards, stat level 2 and perk level 1 becomes "p|4|2|1|".
std::string PlayerDataParser::CompressCarPartData(const InventoryPartData& part) const {
    return Join(
        {part.Id, to_string(part.Amount), to_string(part.StatLevel), to_string(part.PerkLevel), EmptyLastField});
}

// The empty field behind the last separator needs no care, as ReadCard looks only at fields 0 to
// 3.
std::shared_ptr<InventoryPartData> PlayerDataParser::ParseCarPartDataFromString(Text text) const {
    auto part = std::make_shared<InventoryPartData>();
    ReadCard(Split(text), *part);
    return part;
}

// Unlike a part's text, this one ends without a separator, because the trophies are the last
// field. A car "c" with one card, both levels 0, only a first colour "red", skin "s" and 35
// trophies becomes "c|1|0|0|red:::|s|35".
std::string PlayerDataParser::CompressCarData(const InventoryCarData& car) const {
    return Join({car.Id, to_string(car.Amount), to_string(car.StatLevel), to_string(car.PerkLevel),
                 ColorText(car.ColorIds), car.SplatMapId, to_string(car.Trophies)});
}

std::shared_ptr<InventoryCarData> PlayerDataParser::DecompressCarData(Text text) const {
    const Texts fields = Split(text);
    auto car = std::make_shared<InventoryCarData>();
    ReadCard(fields, *car);
    // Fields 4 and 5 are read by index below, so at least six must be there. A shorter text still
    // gives a car, with the look and trophies that a new InventoryCarData has.
    const bool tellsLook = fields.size() > 5;
    if (tellsLook) {
        car->ColorIds = Colors(fields[4]);
        car->SplatMapId = fields[5];
        // Damaged trophies count as none: the car itself isn't lost.
        car->Trophies = std::max(0, CompactText::ToInt(Field(fields, 6)).value_or(0));
    }
    return car;
}

// Only the id and the count are stored: 2 cards of "x" become "x|2|".
std::string PlayerDataParser::CompressCustomizationtData(const InventoryCustomizationData& customization) const {
    return Join({customization.Id, to_string(customization.Amount), EmptyLastField});
}

std::shared_ptr<InventoryCustomizationData> PlayerDataParser::ParseCustomizationDataFromString(Text text) const {
    constexpr int NoLevel = 0;  // cosmetics can't be upgraded
    const Texts fields = Split(text);
    return std::make_shared<InventoryCustomizationData>(fields[0], CompactText::Int(Field(fields, 1)), NoLevel);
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
    // All three lists report to the same `unreadable`, and a bad text costs only its own item, not
    // the rest of the list.
    const auto read = [&](const Texts& texts, auto readOne) { return ReadAllReadable(texts, unreadable, readOne); };
    return {
        // `inventory` is an old name: it holds only the parts.
        .inventory = read(data.CarParts, [this](Text text) { return ParseCarPartDataFromString(text); }),
        .builds = {},
        .customizationItems =
            read(data.CarCustomizations, [this](Text text) { return ParseCustomizationDataFromString(text); }),
        .cars = read(data.Cars, [this](Text text) { return DecompressCarData(text); }),
    };
}

// Boosts and customizations stay empty, because nothing asks for them.
SortedPlayerInventoryDTO PlayerDataParser::SortPlayerInventoryDTO(const PlayerInventory& playerInventory) const {
    return {.parts = CompressCarPartDataList(playerInventory.CarPartDatas),
            .boosts = {},
            .customizations = {},
            .cars = CompressPlayerOwnedCarsToDTO(playerInventory.CarDatas)};
}

// Two fields without a closing separator: the id, then the value as CompactText writes it.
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

// Parts are stored by id alone; their counts and levels stay in the inventory's texts. League "L",
// car "c" with a first colour "red" and skin "s", and parts "p1" and "p2" give
// "L|c|p1:p2|red:::|s|". Without a car its fields stay in place but empty, "L||p1:p2|:::||", so
// that the later ones keep their positions.
std::string PlayerDataParser::CompressCarPartBuild(const CarPartBuild& build) const {
    const Texts parts = WriteAll(build.Parts, [](const auto& part) { return part->Id; });
    return Join({build.LeagueId, build.Car ? build.Car->Id : "", CompactText::Join(parts, SECONDARY_SEPARATOR),
                 ColorText(build.Car ? build.Car->ColorIds : Texts()), build.Car ? build.Car->SplatMapId : "",
                 EmptyLastField});
}

Texts PlayerDataParser::CompressCarPartBuilds(const Builds& builds) const {
    return WriteAll(builds, [this](const auto& build) { return CompressCarPartBuild(*build); });
}

// Colours and skin in the text are not read, because the car from the garage already has its own.
// `cars` and `parts` must therefore be read before the builds. A car that isn't owned leaves the
// build's Car null, so callers have to check it.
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
    // Ensures that the result has at least one build. This one has no parts, and its Car is null
    // when the garage lacks the starting car. Builds that were read are never replaced by it.
    if (builds.empty()) {
        builds.push_back(std::make_shared<CarPartBuild>());
        builds[0]->LeagueId = Constants::LEAGUE_STREET;
        builds[0]->Car = FindOwned(cars, "v_str#3");  // every player has begun with this car
    }
    return builds;
}

// Cars and parts are created with a count of 1, since the text tells neither counts nor levels.
PlayerDataParser::Builds PlayerDataParser::DecompressCarPartBuildForOpponent(
    const Texts& compressedBuildStrings) const {
    return ReadAll(compressedBuildStrings, [](Text text) {
        const Texts fields = Split(text);
        auto build = std::make_shared<CarPartBuild>();
        build->LeagueId = fields[0];
        // A car that this version of the game doesn't know becomes one that it knows; unknown parts are left out.
        build->Car = std::make_shared<InventoryCarData>(MasterCatalog::GetCarAssetData(Field(fields, 1)).Id, 1);
        // Fields 3 and 4 are read by index, so five fields are needed; a shorter text leaves the
        // new car's look as it is.
        const bool tellsLook = fields.size() > 4;
        if (tellsLook) {
            build->Car->ColorIds = Colors(fields[3]);
            build->Car->SplatMapId = fields[4];
        }
        for (const std::string& id : SplitList(Field(fields, 2)))
            if (MasterCatalog::CardExists(id)) build->Parts.push_back(std::make_shared<InventoryPartData>(id, 1));
        return build;
    });
}

// All or nothing: the first unknown id ends the reading, and parts already added are dropped with
// the build. This differs from DecompressCarPartBuildForOpponent, which replaces an unknown car
// and skips unknown parts. The league isn't set here.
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

// Only the modifiers need turning into texts; the other values are copied as they are.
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
    // These values go by position. The two flags stand side by side and have the same type, so
    // swapping them would still compile.
    data.Profile = {profile.Name,      profile.CountryCode, profile.Avatar,
                    profile.IsCheater, profile.IsVIP,       profile.ShortId};
    data.Progression = CompressProgression(playerData.Progression);
    data.Inventory = CompressPlayerInventoryToDTO(playerData.Inventory);
    data.Setups.emplace().CarBuilds = CompressCarPartBuilds(playerData.PlayerBuilds.PlayerCarBuilds);
    const Wallet& wallet = playerData.Wallet;
    data.Wallet = CompressWallet(wallet.Currencies, wallet.FreeLootBox, wallet.LootBoxData);
    data.TeamInformation = playerData.TeamInfo;
    // Created even when neither text below is written, because both are set through it.
    data.JSONData.emplace();
    if (playerData.RewardTracks) data.JSONData->RewardTracks = ToJson(playerData.RewardTracks->Stored()).Text();
    if (playerData.PlayerStatistics)
        data.JSONData->PlayerStats = StatsManager::SerializeJSON(*playerData.PlayerStatistics);
    return data;
}

// The strongest first; equal ones keep their order.
template <class Item>
static void SortBySpec(std::vector<std::shared_ptr<Item>>& cards) {
    // SPEC has to be brought up to date first, as the sort below compares nothing else.
    for (const auto& card : cards) card->UpdateSpec();
    std::ranges::stable_sort(cards, std::greater(), [](const auto& card) { return card->SPEC; });
}

// Used for the player and for opponents. When the record has no profile, the result holds just the
// id.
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

// Leaves out the reward tracks and the statistics: PlayerReader reads them.
std::shared_ptr<PlayerData> PlayerDataParser::ParsePlayerData(const PlayerDTO& unparsedData,
                                                              Problems* unreadable) const {
    // Sections that the record lacks are replaced by default ones, so a nearly empty record still
    // gives a complete player.
    auto player = std::make_shared<PlayerData>();
    player->Profile = ReadProfile(unparsedData);
    player->TeamInfo = unparsedData.TeamInformation.value_or(PlayerTeamInformation());
    player->Mailbox = unparsedData.Messages.value_or(MailboxWrapperDTO());
    player->Account = unparsedData.Account.value_or(OrvelAccountDTO());

    const PlayerProgressionDTO progression = unparsedData.Progression.value_or(PlayerProgressionDTO());
    player->Progression.CareerTrophies = progression.CareerTrophies;
    player->Progression.Experience = progression.Experience;
    // Levels start at 1: a stored 0 or a negative level is raised to 1.
    player->Progression.Level = std::max(progression.Level, 1);
    player->Progression.Rank = progression.Rank;
    player->Progression.ChestListProgression = progression.ChestListProgression;
    player->Progression.LeaguesProgression = progression.LeaguesProgression;
    player->Progression.Modifiers = DecompressModifiers(progression.Modifiers, unreadable);

    // Comes before the wallet and the builds, which both take cards from these lists.
    auto owned = DecompressPlayerInventoryDTO(unparsedData.Inventory.value_or(PlayerInventoryDTO()), unreadable);
    SortBySpec(owned.cars);
    SortBySpec(owned.inventory);  // the parts
    // When the wallet lacks the leagues' chests, it gets new ones, each with cards of one of the player's cars.
    DecompressWallet(unparsedData.Wallet.value_or(PlayerWalletDTO()), owned.cars, player->Wallet, unreadable);
    // Without setups the empty list leads to the default build, so the player has at least one.
    player->PlayerBuilds.PlayerCarBuilds = DecompressCarPartBuildForPlayer(
        unparsedData.Setups ? unparsedData.Setups->CarBuilds : Texts(), owned.inventory, owned.cars);
    // Moved last, because the calls above still read these lists. Moving passes on the same
    // pointers, so the builds go on sharing their cards with the inventory.
    player->Inventory.CarDatas = std::move(owned.cars);
    player->Inventory.CarPartDatas = std::move(owned.inventory);
    player->Inventory.CustomizationDatas = std::move(owned.customizationItems);
    return player;
}

// An opponent without setups ends up with no builds at all, as no default build is made for him.
std::shared_ptr<PlayerData> PlayerDataParser::ParseOpponentData(const PlayerDTO& unparsedData) const {
    auto player = std::make_shared<PlayerData>();
    player->Profile = ReadProfile(unparsedData);
    player->Profile.IsCheater = false;  // only the player's own flag counts
    if (unparsedData.TeamInformation) player->TeamInfo.TeamId = unparsedData.TeamInformation->TeamId;
    if (unparsedData.Setups)
        player->PlayerBuilds.PlayerCarBuilds = DecompressCarPartBuildForOpponent(unparsedData.Setups->CarBuilds);
    return player;
}

// Keeps the order, so the player at index i belongs to the record at index i.
std::vector<std::shared_ptr<PlayerData>> PlayerDataParser::ParseOpponentDataList(
    const std::vector<PlayerDTO>& opponents) const {
    std::vector<std::shared_ptr<PlayerData>> players;
    for (const PlayerDTO& opponent : opponents) players.push_back(ParseOpponentData(opponent));
    return players;
}

// Sets these four fields and leaves the others as the caller filled them. The result is `dto`
// itself, not a copy.
GhostDTO& PlayerDataParser::GenerateGhostDTO(GhostDTO& dto, const std::string& ghostData, const std::string& trackId,
                                             float time) const {
    dto.TrackId = trackId;
    dto.RaceType = RaceType::VexaEvent;
    dto.Time = time;
    dto.GhostData = ghostData;
    return dto;
}

}  // namespace vexa
