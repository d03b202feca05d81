#include "player/CatalogOpponents.h"

#include <algorithm>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "protocol/DriverByName.h"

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

static const std::vector<OpponentTemplate>& People() {
    static const auto people =
        FromJson<std::vector<OpponentTemplate>>(Files::ReadJson(Files::Content() / "catalog/opponents.json"));
    return people;
}

PlayerProfile ProfileOfDriver(const std::string& name) {
    std::span<const Sprite> faces = MasterCatalog::SpriteCatalog().Avatars;
    if (!faces.empty()) faces = faces.subspan(1);  // players have the first one until they choose
    PlayerProfile profile;
    profile.Id = "driver " + name;
    profile.Name = name;
    profile.Avatar = DriverByName::FaceOf(name, faces);
    profile.CountryCode = DriverByName::PersonOf(name, People()).CountryCode;
    return profile;
}

// The name decides who the opponent is: his face, his flag and how his car is painted. `driven` decides which car he
// has, with its level, parts and trophies.
static std::shared_ptr<PlayerData> MakeOpponent(const std::string& name, const OpponentTemplate& driven,
                                                int mostParts) {
    const OpponentTemplate& person = DriverByName::PersonOf(name, People());
    auto player = std::make_shared<PlayerData>();
    player->Profile = ProfileOfDriver(name);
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

std::vector<std::string> PickDrivers(int amount, Random& random, const std::vector<std::string>& invited) {
    constexpr int Choice = 60;  // names to choose from, beyond those that are needed
    const std::string own = PlayerData::Self ? PlayerData::Self->Profile.Name : "";
    std::vector<std::string> names;
    std::set<std::string> facesAndFlags;  // that are taken
    // A rival with the player's face would be taken for him.
    if (PlayerData::Self) facesAndFlags.insert(PlayerData::Self->Profile.Avatar);
    const auto add = [&](const std::string& name) {
        const PlayerProfile driver = ProfileOfDriver(name);
        names.push_back(name);
        facesAndFlags.insert({driver.Avatar, driver.CountryCode});
    };
    const auto isLikeSomebody = [&](const std::string& name) {
        const PlayerProfile driver = ProfileOfDriver(name);
        return facesAndFlags.contains(driver.Avatar) || facesAndFlags.contains(driver.CountryCode);
    };
    const auto needsMore = [&] { return static_cast<int>(names.size()) < amount; };
    for (const std::string& name : invited)
        if (needsMore() && name != own) add(name);
    std::vector<std::string> others =
        MasterCatalog::GetOpponentNames(amount + static_cast<int>(invited.size()) + Choice, random);
    std::erase_if(others, [&](const std::string& name) { return name == own || std::ranges::count(invited, name); });
    std::vector<std::string> alike;
    for (const std::string& name : others) {
        if (!needsMore()) break;
        if (isLikeSomebody(name))
            alike.push_back(name);
        else
            add(name);
    }
    for (const std::string& name : alike)
        if (needsMore()) add(name);
    return names;
}

// The file's drivers, and one more for each common or rare car that none of them drives. The additional driver is as
// good as the first driver of the car's league.
static std::vector<OpponentTemplate> DriversOfAllCars() {
    const std::vector<OpponentTemplate>& people = People();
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
    static const std::vector<OpponentTemplate> drivers = DriversOfAllCars();
    std::vector<const OpponentTemplate*> inLeague;
    for (const OpponentTemplate& each : drivers)
        if (MasterCatalog::CardExists(each.Car) &&
            (leagueId.empty() || MasterCatalog::GetCarAssetData(each.Car).League->Id == leagueId))
            inLeague.push_back(&each);
    std::vector<std::shared_ptr<PlayerData>> opponents;
    if (inLeague.empty()) return opponents;
    for (const std::string& name : PickDrivers(amount, Random::Shared(), invited))
        opponents.push_back(MakeOpponent(name, *inLeague[DriverByName::NumberOf(name) % inLeague.size()], mostParts));
    return opponents;
}

}  // namespace vexa
