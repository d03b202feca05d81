#include "player/CatalogOpponents.h"

#include <algorithm>
#include <set>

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

static const OpponentTemplate& PersonOf(const std::string& name, const std::vector<OpponentTemplate>& people) {
    return people[NumberOf(name) % people.size()];
}

// Whoever is invited, and others. As long as there are such people, they have faces and flags that nobody there has.
static std::vector<std::string> NamesOfAll(int amount, const std::vector<std::string>& invited,
                                           const std::vector<OpponentTemplate>& people) {
    constexpr int Choice = 60;  // so many more than needed are looked at
    const std::string own = PlayerData::Self ? PlayerData::Self->Profile.Name : "";
    std::vector<std::string> names;
    std::set<std::string> seen;
    const auto add = [&](const std::string& name) {
        names.push_back(name);
        seen.insert({FaceOf(name), PersonOf(name, people).CountryCode});
    };
    const auto isLikeSomebody = [&](const std::string& name) {
        return seen.contains(FaceOf(name)) || seen.contains(PersonOf(name, people).CountryCode);
    };
    const auto isMissing = [&] { return static_cast<int>(names.size()) < amount; };
    for (const std::string& name : invited)
        if (isMissing() && name != own) add(name);
    std::vector<std::string> others =
        MasterCatalog::GetOpponentNames(amount + static_cast<int>(invited.size()) + Choice, Random::Shared());
    std::erase_if(others, [&](const std::string& name) { return name == own || std::ranges::count(invited, name); });
    std::vector<std::string> alike;
    for (const std::string& name : others)
        if (isMissing()) isLikeSomebody(name) ? alike.push_back(name) : add(name);
    for (const std::string& name : alike)
        if (isMissing()) add(name);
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
    for (const std::string& name : NamesOfAll(amount, invited, templates)) {
        opponents.push_back(
            MakeOpponent(PersonOf(name, templates), *driven[NumberOf(name) % driven.size()], name, mostParts));
    }
    return opponents;
}

}  // namespace vexa
