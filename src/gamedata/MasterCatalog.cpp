/*
 * Keeps the one loaded catalog and answers lookups in it. The first lookup makes Instance load the
 * catalog, and later ones share it. Load fills a new catalog, resolves its ids and only then puts
 * it in place of the old one. After that, the data stays as it was read, but for two things:
 * FeatureCar changes the event packs, and FindCard adds cards for cosmetics. An unknown id throws
 * in some lookups, while others fall back to a substitute, null or a placeholder text.
 */
#include "gamedata/MasterCatalog.h"

#include <algorithm>
#include <set>
#include <stdexcept>

#include "core/values/Gval.h"
#include "gamedata/EventTierCalculator.h"
#include "gamedata/SplatMapManager.h"

namespace vexa {

// The holder is made on the first call, so code that runs during static initialization can already
// ask for it. It is null until Load has filled it.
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

// Problems are collected and don't stop the load. If reading throws, the old catalog stays,
// because it is replaced only after Resolve.
void MasterCatalog::Load(const std::string& folder, Problems& problems) {
    auto catalog = std::make_unique<MasterCatalog>();
    catalog->Read(folder, problems);
    catalog->Resolve(problems);
    // This destroys the previous catalog, and with it all that references and pointers from
    // earlier lookups refer to. It must come before CheckDrivers, whose lookups call Instance:
    // with nothing loaded yet, Instance would start Load again, without end.
    Loaded() = std::move(catalog);
    CheckDrivers(folder, problems);  // asks the catalog that is loaded now
}

template <class T>
T& MasterCatalog::Get(const std::map<std::string, T*>& byId, const std::string& id) {
    T* found = FindIn(byId, id);
    if (!found) throw std::out_of_range("The catalog has no \"" + id + "\"");
    return *found;
}

const CarPartAssetData& MasterCatalog::GetPartAssetData(const std::string& id) {
    return Get(Instance()._partsById, id);
}

// Tries the id, then FallbackCar, then the first car in the map. The map sorts ids as text, so
// "v_str#10" would come before "v_str#9".
const CarValues& MasterCatalog::GetCarAssetData(const std::string& id) {
    const auto& cars = Instance()._carsById;
    for (const std::string& each : {id, std::string(FallbackCar)})
        if (const CarValues* car = FindIn(cars, each)) return *car;
    if (cars.empty()) throw std::out_of_range("The catalog has no cars");
    return *cars.begin()->second;
}

const CarValues* MasterCatalog::FindCarOfFile(std::string_view file) {
    const auto found = std::ranges::find(AllCars(), file, &CarValues::File);
    return found == AllCars().end() ? nullptr : *found;
}

const CarValues& MasterCatalog::GetRandomCarAssetData() { return *Random::Shared().Pick(AllCars()); }

// Changes the chests in place, so GetChest and AllChests both show the new car. Another Load
// brings back what the files say. Each event pack needs at least one predetermined stack, since
// front() has no defined result on an empty list.
void MasterCatalog::FeatureCar(const std::string& carId) {
    for (ChestAssetData& chest : Instance()._chests) {
        const bool isEventPack = chest.Id == "bcEventRare" || chest.Id == "bcEventEpic";
        if (isEventPack) chest.PredeterminedCardStacks.front().CardId = carId;
    }
}

const ChestAssetData& MasterCatalog::GetChest(const std::string& id) {
    if (!ChestExists(id)) LogError("No chest in catalog by id " + id);  // the next line throws then
    return Get(Instance()._chestsById, id);
}

const TrackAssetData& MasterCatalog::GetTrack(const std::string& id) { return Get(Instance()._tracksById, id); }

const TrackAssetData& MasterCatalog::GetRandomTrackFromLeague(League league) {
    std::vector<const TrackAssetData*> inLeague, inAnyLeague;
    for (const TrackAssetData& track : AllTracks()) {
        // Tutorial tracks are skipped before either list is filled, so asking for the Tutorial
        // league draws from all the other tracks.
        if (track.league == League::Tutorial) continue;
        inAnyLeague.push_back(&track);
        if (track.league == league) inLeague.push_back(&track);
    }
    return *Random::Shared().Pick(inLeague.empty() ? inAnyLeague : inLeague);
}

const RacingLeague& MasterCatalog::GetLeague(const std::string& id) { return Get(Instance()._leaguesById, id); }
const TaskAssetData& MasterCatalog::GetTaskAsset(const std::string& id) { return Get(Instance()._tasksById, id); }

const TaskAssetData& MasterCatalog::GetTaskAssetByStatId(const std::string& statId) {
    // Goes through the tasks in the order of their ids; if several share a statistic, the first
    // one is returned.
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

// Cars come first, then parts, then cosmetics. The card of a cosmetic is made on the first request
// and kept. Pointers to it stay valid when more are added, because a std::map doesn't move its
// elements.
const CardAssetData* MasterCatalog::FindCard(const std::string& id) {
    MasterCatalog& catalog = Instance();
    if (const CarValues* car = FindIn(catalog._carsById, id)) return car;
    if (const CarPartAssetData* part = FindIn(catalog._partsById, id)) return part;
    if (const auto made = catalog._cosmeticCards.find(id); made != catalog._cosmeticCards.end()) return &made->second;

    const CustomizationAssetData* cosmetic = catalog._customizations.FindColor(id);
    // What is no colour may be a skin, also called a splat map. Skins come in an asset bundle.
    if (!cosmetic && Gval::assetBundlesEnabled) cosmetic = SplatMapManager::Instance().FindSplatMapAsset(id);
    if (!cosmetic) {
        LogWarning("Could not find part/car in master catalog: " + id);
        return nullptr;
    }
    // Adds the entry. This waits until the cosmetic is found, so an unknown id leaves no empty
    // card behind.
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

// "anycar" and "anyleague" are no ids of the catalog. In the tasks of a team board, they stand for all cars and all
// leagues.
std::string MasterCatalog::GetCarIdByStatId(const std::string& statId) {
    const auto found = std::ranges::find(AllCars(), statId, [](auto* car) -> auto& { return car->StatId; });
    return found == AllCars().end() ? "anycar" : (*found)->Id;
}

std::string MasterCatalog::GetLeagueIdByStatId(const std::string& statId) {
    const auto found = std::ranges::find(AllLeagues(), statId, &RacingLeague::StatId);
    return found == AllLeagues().end() ? "anyleague" : found->Id;
}

// Cars are searched before leagues, so a car wins if both have the same statistic id.
std::string MasterCatalog::GetCarOrLeagueNameByStatId(const std::string& statId) {
    const auto car = std::ranges::find(AllCars(), statId, [](auto* each) -> auto& { return each->StatId; });
    if (car != AllCars().end()) return (*car)->Name();
    const auto league = std::ranges::find(AllLeagues(), statId, &RacingLeague::StatId);
    return league == AllLeagues().end() ? "" : league->Name();
}

// Draws an index again if its name is already used. With 3 names and an amount of 5, all 3 come
// once, then `used` is cleared and 2 different ones follow. An empty list of names gives an empty
// result.
std::vector<std::string> MasterCatalog::GetOpponentNames(int amount, Random& generator) {
    const std::vector<std::string>& names = Instance()._opponentNames;
    std::vector<std::string> drawn;
    std::set<int> used;
    while (!names.empty() && static_cast<int>(drawn.size()) < amount) {
        if (used.size() == names.size()) used.clear();  // more names are asked for than there are: some come again
        const int index = generator.Range(0, static_cast<int>(names.size()));
        if (used.insert(index).second) drawn.push_back(names[static_cast<std::size_t>(index)]);
    }
    return drawn;
}

RarityId MasterCatalog::RarityOf(RewardType rewardType) {
    if (rewardType < RewardType::CommonCard || rewardType > RewardType::LegendaryCard) return RarityId::Common;
    // Works only while the card rewards stand in the same order as the rarities, counted from 0:
    // CommonCard gives 0, the type after it 1.
    return static_cast<RarityId>(static_cast<int>(rewardType) - static_cast<int>(RewardType::CommonCard));
}

Sprite MasterCatalog::GetRewardIcon(const std::string& id, RewardType rewardType) {
    switch (rewardType) {
        case RewardType::Car:
            return GetCarAssetData(id).Rarity->CardIconMystery;  // cards of this car: the icon tells only their rarity
        case RewardType::Chest:
            return GetChest(id).Icon;
        case RewardType::LeagueUnlock:
            return GetLeague(id).IconInLeagueSelect;
        case RewardType::Currency:
            return SpriteCatalog().GetCurrencyIconSprite(id);
        case RewardType::CardDrop:
            if (const CardAssetData* card = FindCard(id)) return card->CardIcon;
            break;
        case RewardType::Trophies:
            return SpriteCatalog().TrophyIcon;
        default:
            break;
    }
    // Reached by reward types without a case of their own, and by a CardDrop whose card is
    // unknown.
    return GetRarity(RarityOf(rewardType)).CardIconMystery;
}

const Sprite& MasterCatalog::GetEventPlacementIconByPosition(float position, int poolSize) {
    return GetEventPlacementIconByTier(
        EventTierCalculator().CalculatePlayerEventTier(static_cast<int>(position), poolSize));
}

const Sprite& MasterCatalog::GetEventPlacementIconByTier(int tier) {
    // at() throws std::out_of_range for a tier without an icon. That includes negative tiers,
    // which the cast turns into huge numbers.
    return SpriteCatalog().PlacementIcons.at(static_cast<std::size_t>(tier));
}

}  // namespace vexa
