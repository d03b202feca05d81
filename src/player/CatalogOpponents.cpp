#include "player/CatalogOpponents.h"

#include <algorithm>
#include <set>

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "protocol/DriverByName.h"

namespace vexa {

// A driver as content/catalog/opponents.json describes him. The file has no names: DriverByName leads each name to
// one of these entries, always the same one.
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
    if (!faces.empty()) faces = faces.subspan(1);  // the first face is for players who haven't chosen one yet
    PlayerProfile profile;
    profile.Id = "driver " + name;
    profile.Name = name;
    profile.Avatar = DriverByName::FaceOf(name, faces);
    profile.CountryCode = DriverByName::PersonOf(name, People()).CountryCode;
    return profile;
}

// The opponent's car, with its level, parts and trophies, comes from `carSource`. All else follows from his name: his
// face, his flag and how the car is painted.
static std::shared_ptr<PlayerData> MakeOpponent(const std::string& name, const OpponentTemplate& carSource,
                                                int mostParts) {
    const OpponentTemplate& person = DriverByName::PersonOf(name, People());
    auto player = std::make_shared<PlayerData>();
    player->Profile = ProfileOfDriver(name);
    player->Progression.Level = 1;
    player->Progression.CareerTrophies = carSource.Trophies;

    constexpr int NoCards = 0;
    const auto car = std::make_shared<InventoryCarData>(carSource.Car, NoCards, carSource.Level);
    car->Trophies = carSource.Trophies;
    car->ColorIds = person.Colors;
    car->SplatMapId = person.Skin;
    player->Inventory.CarDatas = {car};
    const auto build = std::make_shared<CarPartBuild>();
    build->LeagueId = car->BaseData()->League->Id;
    build->Car = car;
    for (const std::string& part : carSource.Parts)
        if (static_cast<int>(build->Parts.size()) < mostParts)
            build->Parts.push_back(std::make_shared<InventoryPartData>(part, NoCards, carSource.Level));
    player->Inventory.CarPartDatas = build->Parts;
    player->PlayerBuilds.PlayerCarBuilds = {build};
    return player;
}

std::vector<std::string> PickDrivers(int amount, Random& random, const std::vector<std::string>& invited) {
    constexpr int FurtherNames = 60;  // drawn beyond the needed ones, because some of the names are passed over
    const std::string playersName = PlayerData::Self ? PlayerData::Self->Profile.Name : "";
    std::vector<std::string> names;
    std::set<std::string> takenFacesAndFlags;
    // A driver may have the player's flag. But if he had the player's face, he would be taken for the player.
    if (PlayerData::Self) takenFacesAndFlags.insert(PlayerData::Self->Profile.Avatar);
    const auto add = [&](const std::string& name) {
        const PlayerProfile driver = ProfileOfDriver(name);
        names.push_back(name);
        takenFacesAndFlags.insert({driver.Avatar, driver.CountryCode});
    };
    const auto isLikeSomebody = [&](const std::string& name) {
        const PlayerProfile driver = ProfileOfDriver(name);
        return takenFacesAndFlags.contains(driver.Avatar) || takenFacesAndFlags.contains(driver.CountryCode);
    };
    const auto needsMore = [&] { return static_cast<int>(names.size()) < amount; };
    // The caller wants the invited drivers to take part, even if they look like each other.
    for (const std::string& name : invited)
        if (needsMore() && name != playersName) add(name);
    std::vector<std::string> others =
        MasterCatalog::GetOpponentNames(amount + static_cast<int>(invited.size()) + FurtherNames, random);
    std::erase_if(others,
                  [&](const std::string& name) { return name == playersName || std::ranges::count(invited, name); });
    std::vector<std::string> lookalikes;
    for (const std::string& name : others) {
        if (!needsMore()) break;
        if (isLikeSomebody(name))
            lookalikes.push_back(name);
        else
            add(name);
    }
    // Only when there are too few drivers who look different, lookalikes fill the places that are left.
    for (const std::string& name : lookalikes)
        if (needsMore()) add(name);
    return names;
}

// The file's drivers, and one more for each common or rare car that none of them drives. The additional driver is as
// good as the first driver of the car's league. Epic and legendary cars have only the drivers that the file gives them.
static std::vector<OpponentTemplate> AllDrivers() {
    const std::vector<OpponentTemplate>& people = People();
    std::vector<OpponentTemplate> drivers = people;
    for (const CarValues* car : MasterCatalog::AllCars()) {
        const bool isCommonOrRare = car->RarityId() <= RarityId::Rare;
        const bool hasDriver = std::ranges::count(drivers, car->Id, &OpponentTemplate::Car) > 0;
        if (!isCommonOrRare || hasDriver) continue;
        const auto firstInLeague = std::ranges::find_if(people, [&](const OpponentTemplate& each) {
            return MasterCatalog::GetCarAssetData(each.Car).League == car->League;
        });
        drivers.push_back(firstInLeague == people.end() ? OpponentTemplate() : *firstInLeague);
        drivers.back().Car = car->Id;
    }
    return drivers;
}

std::vector<std::shared_ptr<PlayerData>> GetOpponents(int amount, int mostParts, const std::string& leagueId,
                                                      const std::vector<std::string>& invited) {
    static const std::vector<OpponentTemplate> drivers = AllDrivers();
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
