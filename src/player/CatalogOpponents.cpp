#include "player/CatalogOpponents.h"

#include "engine/base/Files.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

// A driver as content/catalog/opponents.json describes him.
struct OpponentTemplate {
    std::string Car;
    int Level = 1;
    int Trophies = 0;
    std::string CountryCode;
    std::string Avatar;
    std::vector<std::string> Parts;
    std::vector<std::string> Colors;
    std::string Skin;

    static void Describe(auto& type) {
        type.Field("Car", &OpponentTemplate::Car);
        type.Field("Level", &OpponentTemplate::Level);
        type.Field("Trophies", &OpponentTemplate::Trophies);
        type.Field("CountryCode", &OpponentTemplate::CountryCode);
        type.Field("Avatar", &OpponentTemplate::Avatar);
        type.Field("Parts", &OpponentTemplate::Parts);
        type.Field("Colors", &OpponentTemplate::Colors);
        type.Field("Skin", &OpponentTemplate::Skin);
    }
};

static std::shared_ptr<PlayerData> MakeOpponent(const OpponentTemplate& from, const std::string& name, int mostParts) {
    auto player = std::make_shared<PlayerData>();
    player->Profile.Id = NewGuid();
    player->Profile.Name = name;
    player->Profile.Avatar = from.Avatar;
    player->Profile.CountryCode = from.CountryCode;
    player->Progression.Level = 1;
    player->Progression.CareerTrophies = from.Trophies;

    const auto car = std::make_shared<InventoryCarData>(from.Car, 0, from.Level);
    car->Trophies = from.Trophies;
    car->ColorIds = from.Colors;
    car->SplatMapId = from.Skin;
    player->Inventory.CarDatas = {car};
    const auto build = std::make_shared<CarPartBuild>();
    build->LeagueId = "street";
    build->Car = car;
    for (const std::string& part : from.Parts)
        if (static_cast<int>(build->Parts.size()) < mostParts)
            build->Parts.push_back(std::make_shared<InventoryPartData>(part, 0, from.Level));
    player->Inventory.CarPartDatas = build->Parts;
    player->PlayerBuilds.PlayerCarBuilds = {build};
    return player;
}

std::vector<std::shared_ptr<PlayerData>> GetOpponents(int amount, int mostParts) {
    static const auto templates =
        FromJson<std::vector<OpponentTemplate>>(Files::ReadJson(Files::Content() / "catalog/opponents.json"));
    std::vector<std::shared_ptr<PlayerData>> opponents;
    std::vector<OpponentTemplate> left;
    for (const std::string& name : MasterCatalog::GetOpponentNames(amount, Random::Shared())) {
        if (left.empty()) {
            left = templates;
            Random::Shared().Shuffle(left);
        }
        if (left.empty()) break;
        opponents.push_back(MakeOpponent(left.back(), name, mostParts));
        left.pop_back();
    }
    return opponents;
}

}  // namespace vexa
