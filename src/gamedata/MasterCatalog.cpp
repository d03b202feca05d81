#include "gamedata/MasterCatalog.h"
#include "gamedata/EventTierCalculator.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "core/values/Gval.h"
#include "engine/base/Files.h"
#include "gamedata/SplatMapManager.h"

namespace vexa {

static const std::string FallbackCar = "v_str#6";

static std::unique_ptr<MasterCatalog>& Loaded() {
    static std::unique_ptr<MasterCatalog> loaded;
    return loaded;
}

MasterCatalog& MasterCatalog::Instance() {
    if (!Loaded()) {
        Problems problems;
        Load("catalog", problems);
        for (const std::string& problem : problems) LogError(problem);
    }
    return *Loaded();
}

void MasterCatalog::Load(const std::string& folder, Problems& problems) {
    auto catalog = std::make_unique<MasterCatalog>();
    catalog->Read(folder, problems);
    catalog->Resolve(problems);
    Loaded() = std::move(catalog);
}

// Gives what the file holds, for who wants to know more.
static Json ReadInto(const std::string& file, auto& target, Problems& problems) {
    Json json = Files::ReadJson(Files::Content() / file);
    if (json.IsNull()) return json;  // the reader has said why
    Problems found;
    FromJson(json, target, &found);
    for (const std::string& problem : found) problems.push_back(file + ": " + problem);
    return json;
}

// The rest of a car's card: how it drives, beside the body that another reader takes.
static void ReadCar(CarValues& car, Problems& problems) {
    const std::string file = "cars/" + car.File + ".json";
    if (!std::filesystem::exists(Files::Content() / file)) return;
    const Json json = ReadInto(file, car, problems);
    for (const auto& [name, value] : json.Fields())
        if (name != "Body" && !TypeOf<CarValues>().Find(name)) problems.push_back(file + ": there is no field " + name);
}

static std::vector<std::string> ReadLines(const std::string& file) {
    const std::string text = Files::Read(Files::Content() / file).value_or("");
    std::vector<std::string> lines;
    for (std::size_t start = 0; start < text.size();) {
        const std::size_t end = std::min(text.find_first_of("\r\n", start), text.size());
        if (end > start) lines.push_back(text.substr(start, end - start));
        start = end + 1;
    }
    return lines;
}

void MasterCatalog::Read(const std::string& folder, Problems& problems) {
    ReadInto(folder + "/sprites.json", _sprites, problems);
    ReadInto(folder + "/rarities.json", _rarities, problems);
    ReadInto(folder + "/cars.json", _cars, problems);
    ReadInto(folder + "/chests.json", _chests, problems);
    ReadInto(folder + "/tracks.json", _tracks, problems);
    ReadInto(folder + "/leagues.json", _leagues, problems);
    ReadInto(folder + "/tasks.json", _tasks, problems);
    ReadInto(folder + "/objectives.json", _objectives, problems);
    ReadInto(folder + "/colors.json", _customizations, problems);
    _opponentNames = ReadLines(folder + "/opponent-names.txt");
    for (CarValues& car : _cars) ReadCar(car, problems);
}

template <class T>
static std::map<std::string, T*> ById(auto& items) {
    std::map<std::string, T*> byId;
    for (auto& item : items) byId[item.Id] = &item;
    return byId;
}

template <class T>
static T* FindIn(const std::map<std::string, T*>& byId, const std::string& id) {
    const auto found = byId.find(id);
    return found == byId.end() ? nullptr : found->second;
}

void MasterCatalog::Resolve(Problems& problems) {
    _chestsById = ById<const ChestAssetData>(_chests);
    _tracksById = ById<const TrackAssetData>(_tracks);
    _leaguesById = ById<const RacingLeague>(_leagues);
    _tasksById = ById<const TaskAssetData>(_tasks);
    const auto everyCar = ById<CarValues>(_cars);
    const auto everyPart = ById<CarPartAssetData>(_parts);

    const auto complete = [&](auto& card) {
        const auto rarity = std::ranges::find(_rarities, card._rarity, &Rarity::Id);
        card.Rarity = rarity == _rarities.end() ? nullptr : &*rarity;
        card.League = FindIn(_leaguesById, card._league);
        if (!card.Rarity) problems.push_back(card.Id + " has a rarity without an entry");
        if (!card._league.empty() && !card.League)
            problems.push_back(card.Id + " names the unknown league " + card._league);
    };
    std::ranges::for_each(_cars, complete);
    std::ranges::for_each(_parts, complete);
    std::ranges::for_each(_customizations.AllColors, complete);

    for (RacingLeague& league : _leagues) {
        const auto gather = [&](const auto& ids, const auto& from, auto& list) {
            for (const std::string& id : ids) {
                if (auto* card = FindIn(from, id))
                    list.push_back(card);
                else
                    problems.push_back("league " + league.Id + " names the unknown card " + id);
            }
        };
        if (!league._carIds.empty()) gather(league._carIds, everyCar, league.CarsInLeague.emplace().CarList);
        if (!league._partIds.empty()) gather(league._partIds, everyPart, league.PartsInLeague.emplace().PartsInSet);
        league.LeagueUnlockChest = FindIn(_chestsById, league._unlockChestId);
        if (league.LeagueAvailability == LeagueAvailability::ComingSoon) continue;
        if (league.PartsInLeague) std::ranges::copy(league.PartsInLeague->PartsInSet, std::back_inserter(_allParts));
        if (league.CarsInLeague) std::ranges::copy(league.CarsInLeague->CarList, std::back_inserter(_allCars));
    }
    for (CarValues* car : _allCars) _carsById[car->Id] = car;
    for (CarPartAssetData* part : _allParts) _partsById[part->Id] = part;
}

template <class T>
static T& Get(const std::map<std::string, T*>& byId, const std::string& id) {
    T* found = FindIn(byId, id);
    if (!found) throw std::out_of_range("The catalog has no \"" + id + "\"");
    return *found;
}

const CarPartAssetData& MasterCatalog::GetPartAssetData(const std::string& id) {
    return Get(Instance()._partsById, id);
}

CarValues& MasterCatalog::GetCarAssetData(const std::string& id) {
    const auto& cars = Instance()._carsById;
    CarValues* car = FindIn(cars, id);
    return car ? *car : Get(cars, FallbackCar);
}

CarValues& MasterCatalog::GetRandomCarAssetData() { return *Random::Shared().Pick(AllCars()); }

const ChestAssetData& MasterCatalog::GetChest(const std::string& id) {
    if (!ChestExists(id)) LogError("No chest in catalog by id " + id);
    return Get(Instance()._chestsById, id);
}

const TrackAssetData& MasterCatalog::GetTrack(const std::string& id) { return Get(Instance()._tracksById, id); }

const TrackAssetData& MasterCatalog::GetRandomTrackFromLeague(League league) {
    std::vector<const TrackAssetData*> own, open;
    for (const TrackAssetData& track : AllTracks()) {
        if (track.league == League::Tutorial) continue;
        open.push_back(&track);
        if (track.league == league) own.push_back(&track);
    }
    return *Random::Shared().Pick(own.empty() ? open : own);
}

const RacingLeague& MasterCatalog::GetLeague(const std::string& id) { return Get(Instance()._leaguesById, id); }
const TaskAssetData& MasterCatalog::GetTaskAsset(const std::string& id) { return Get(Instance()._tasksById, id); }

const TaskAssetData& MasterCatalog::GetTaskAssetByStatId(const std::string& statId) {
    for (const auto& [id, task] : Instance()._tasksById)
        if (task->StatId == statId) return *task;
    throw std::out_of_range("The catalog has no task for \"" + statId + "\"");
}

const Rarity& MasterCatalog::GetRarity(RarityId rarity) {
    const auto& rarities = Instance()._rarities;
    const auto found = std::ranges::find(rarities, rarity, &Rarity::Id);
    if (found == rarities.end()) throw std::out_of_range("The catalog lacks a rarity");
    return *found;
}

const CardAssetData* MasterCatalog::FindCard(const std::string& id) {
    MasterCatalog& catalog = Instance();
    if (const CarValues* car = FindIn(catalog._carsById, id)) return car;
    if (const CarPartAssetData* part = FindIn(catalog._partsById, id)) return part;
    if (const auto made = catalog._cosmeticCards.find(id); made != catalog._cosmeticCards.end()) return &made->second;

    const auto& colors = catalog._customizations.AllColors;
    const auto color = std::ranges::find(colors, id, &ColorAssetData::Id);
    const CustomizationAssetData* cosmetic = color == colors.end() ? nullptr : &*color;
    if (!cosmetic && Gval::assetBundlesEnabled) cosmetic = SplatMapManager::Instance().FindSplatMapAsset(id);
    if (!cosmetic) {
        LogWarning("Could not find part/car in master catalog");
        return nullptr;
    }
    CardAssetData& card = catalog._cosmeticCards[id];
    card.Id = id;
    card._rarity = cosmetic->RarityId();
    card.Rarity = &GetRarity(card._rarity);
    card.CardIcon = cosmetic->CardIcon;
    card.Type = CarPartType::Cosmetic;
    return &card;
}

bool MasterCatalog::CardExists(const std::string& id) {
    return Instance()._carsById.contains(id) || Instance()._partsById.contains(id);
}

std::string MasterCatalog::GetCarIdByStatId(const std::string& statId) {
    const auto found = std::ranges::find(AllCars(), statId, [](auto* car) -> auto& { return car->StatId; });
    return found == AllCars().end() ? "anycar" : (*found)->Id;
}

std::string MasterCatalog::GetLeagueIdByStatId(const std::string& statId) {
    const auto found = std::ranges::find(AllLeagues(), statId, &RacingLeague::StatId);
    return found == AllLeagues().end() ? "anyleague" : found->Id;
}

std::string MasterCatalog::GetCarOrLeagueNameByStatId(const std::string& statId) {
    const auto car = std::ranges::find(AllCars(), statId, [](auto* each) -> auto& { return each->StatId; });
    if (car != AllCars().end()) return (*car)->Name();
    const auto league = std::ranges::find(AllLeagues(), statId, &RacingLeague::StatId);
    return league == AllLeagues().end() ? "" : league->Name();
}

std::vector<std::string> MasterCatalog::GetOpponentNames(int amount, Random& generator) {
    const std::vector<std::string>& names = Instance()._opponentNames;
    std::vector<std::string> drawn;
    std::set<int> used;
    while (!names.empty() && static_cast<int>(drawn.size()) < amount) {
        if (used.size() == names.size()) used.clear();  // more asked for than there are: they come again
        const int index = generator.Range(0, static_cast<int>(names.size()));
        if (used.insert(index).second) drawn.push_back(names[static_cast<std::size_t>(index)]);
    }
    return drawn;
}

Sprite MasterCatalog::GetRewardIcon(const std::string& id, RewardType rewardType) {
    switch (rewardType) {
        case RewardType::Car:
            return GetCarAssetData(id).Rarity->CardIconMystery;
        case RewardType::Chest:
            return GetChest(id).Icon;
        case RewardType::LeagueUnlock:
            return GetLeague(id).IconInLeagueSelect;
        case RewardType::Currency:
            return SpriteCatalog().GetCurrencyIconSprite(id);
        case RewardType::RareCard:
            return GetRarity(RarityId::Rare).CardIconMystery;
        case RewardType::EpicCard:
            return GetRarity(RarityId::Epic).CardIconMystery;
        case RewardType::LegendaryCard:
            return GetRarity(RarityId::Legendary).CardIconMystery;
        case RewardType::CardDrop:
            if (const CardAssetData* card = FindCard(id)) return card->CardIcon;
            break;
        case RewardType::Trophies:
            return SpriteCatalog().TrophyIcon;
        default:
            break;
    }
    return GetRarity(RarityId::Common).CardIconMystery;
}

const Sprite& MasterCatalog::GetEventPlacementIconByPosition(float position, int poolSize) {
    return GetEventPlacementIconByTier(
        position == 0 ? 0 : EventTierCalculator().CalculatePlayerEventTier(static_cast<int>(position), poolSize));
}

const Sprite& MasterCatalog::GetEventPlacementIconByTier(int tier) {
    return SpriteCatalog().PlacementIcons.at(static_cast<std::size_t>(tier));
}

}  // namespace vexa
