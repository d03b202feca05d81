#include "player/CatalogOpponents.h"

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"

namespace vexa {

// A driver as content/catalog/opponents.json describes him.
struct OpponentTemplate {
    std::string Car;
    int Level = 1;
    int Trophies = 0;
    std::string CountryCode;
    std::vector<std::string> Parts;
    std::vector<std::string> Colors;
    std::string Skin;

    static void Describe(auto& type) {
        type.Field("Car", &OpponentTemplate::Car);
        type.Field("Level", &OpponentTemplate::Level);
        type.Field("Trophies", &OpponentTemplate::Trophies);
        type.Field("CountryCode", &OpponentTemplate::CountryCode);
        type.Field("Parts", &OpponentTemplate::Parts);
        type.Field("Colors", &OpponentTemplate::Colors);
        type.Field("Skin", &OpponentTemplate::Skin);
    }
};

// The same number for a name in every game.
static std::size_t NumberOf(const std::string& name) {
    std::uint32_t number = 2166136261u;
    for (const char letter : name) number = (number ^ static_cast<std::uint8_t>(letter)) * 16777619u;
    return number >> 4;
}

// Never the player's own: he would look for himself in the results. Everybody else keeps his when the player changes.
static std::string FaceOf(const std::string& name) {
    const std::vector<Sprite>& faces = MasterCatalog::SpriteCatalog().Avatars;
    if (faces.empty()) return "";
    std::string own = PlayerData::Self ? PlayerData::Self->Profile.Avatar : "";
    if (own.empty()) own = faces.front();  // he hasn't chosen yet
    const std::size_t place = NumberOf(name + "'s portrait") % faces.size();
    return faces[faces[place] == own ? (place + 1) % faces.size() : place];
}

static std::shared_ptr<PlayerData> MakeOpponent(const OpponentTemplate& person, const OpponentTemplate& driven,
                                                const std::string& name, int mostParts) {
    auto player = std::make_shared<PlayerData>();
    player->Profile.Id = "driver " + name;
    player->Profile.Name = name;
    player->Profile.Avatar = FaceOf(name);
    player->Profile.CountryCode = person.CountryCode;
    player->Progression.Level = 1;
    player->Progression.CareerTrophies = driven.Trophies;

    const auto car = std::make_shared<InventoryCarData>(driven.Car, 0, driven.Level);
    car->Trophies = driven.Trophies;
    car->ColorIds = person.Colors;
    car->SplatMapId = person.Skin;
    player->Inventory.CarDatas = {car};
    const auto build = std::make_shared<CarPartBuild>();
    build->LeagueId = car->BaseData()->League->Id;
    build->Car = car;
    for (const std::string& part : driven.Parts)
        if (static_cast<int>(build->Parts.size()) < mostParts)
            build->Parts.push_back(std::make_shared<InventoryPartData>(part, 0, driven.Level));
    player->Inventory.CarPartDatas = build->Parts;
    player->PlayerBuilds.PlayerCarBuilds = {build};
    return player;
}

static std::vector<std::string> NamesOfAll(int amount, const std::vector<std::string>& invited) {
    std::vector<std::string> names(invited.begin(),
                                   invited.begin() + std::min(amount, static_cast<int>(invited.size())));
    for (const std::string& name :
         MasterCatalog::GetOpponentNames(amount + static_cast<int>(invited.size()), Random::Shared()))
        if (static_cast<int>(names.size()) < amount && std::ranges::find(invited, name) == invited.end())
            names.push_back(name);
    // The player may bear one of them himself.
    const auto namesake = std::ranges::find(names, PlayerData::Self ? PlayerData::Self->Profile.Name : "");
    if (namesake == names.end()) return names;
    const auto others = MasterCatalog::GetOpponentNames(amount + 1, Random::Shared());
    const auto free = std::ranges::find_if(others, [&](const auto& name) { return !std::ranges::count(names, name); });
    if (free == others.end())
        names.erase(namesake);
    else
        *namesake = *free;
    return names;
}

// Whoever is in the file, and for each car up to a rare one that nobody there drives, somebody who does: as good with
// it as the first of its league.
static std::vector<OpponentTemplate> DriversOf(const std::vector<OpponentTemplate>& people) {
    std::vector<OpponentTemplate> drivers = people;
    for (const CarValues* car : MasterCatalog::AllCars()) {
        if (car->RarityId() > RarityId::Rare || std::ranges::count(drivers, car->Id, &OpponentTemplate::Car)) continue;
        const auto alike = std::ranges::find_if(people, [&](const OpponentTemplate& each) {
            return MasterCatalog::GetCarAssetData(each.Car).League == car->League;
        });
        drivers.push_back(alike == people.end() ? OpponentTemplate() : *alike);
        drivers.back().Car = car->Id;
    }
    return drivers;
}

std::vector<std::shared_ptr<PlayerData>> GetOpponents(int amount, int mostParts, const std::string& leagueId,
                                                      const std::vector<std::string>& invited) {
    static const auto templates =
        FromJson<std::vector<OpponentTemplate>>(Files::ReadJson(Files::Content() / "catalog/opponents.json"));
    static const std::vector<OpponentTemplate> drivers = DriversOf(templates);
    std::vector<const OpponentTemplate*> driven;
    for (const OpponentTemplate& each : drivers)
        if (MasterCatalog::CardExists(each.Car) &&
            (leagueId.empty() || MasterCatalog::GetCarAssetData(each.Car).League->Id == leagueId))
            driven.push_back(&each);
    std::vector<std::shared_ptr<PlayerData>> opponents;
    if (driven.empty()) return opponents;
    for (const std::string& name : NamesOfAll(amount, invited)) {
        const std::size_t number = NumberOf(name);
        opponents.push_back(
            MakeOpponent(templates[number % templates.size()], *driven[number % driven.size()], name, mostParts));
    }
    return opponents;
}

}  // namespace vexa
