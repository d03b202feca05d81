#pragma once

#include <map>
#include <memory>

#include "backend/Rewards.h"
#include "engine/base/Random.h"
#include "gamedata/ChestAssetData.h"
#include "gamedata/CustomizationCatalog.h"
#include "gamedata/DailyObjectiveCatalog.h"
#include "gamedata/RacingLeague.h"
#include "gamedata/Rarity.h"
#include "gamedata/SpriteCatalog.h"
#include "gamedata/TaskAssetData.h"
#include "gamedata/TrackAssetData.h"

namespace vexa {

// Everything that designers author about the game's goods, by id: cars, chests, tracks, leagues, tasks,
// rarities, names. Read from content/catalog on first use and kept for good: pointers to it stay valid.
class MasterCatalog {
public:
    static vexa::SpriteCatalog& SpriteCatalog() { return Instance()._sprites; }
    static const vexa::DailyObjectiveCatalog& DailyObjectiveCatalog() { return Instance()._objectives; }
    static const vexa::CustomizationCatalog& CustomizationCatalog() { return Instance()._customizations; }

    // Cars and parts are listed league by league. A league whose LeagueAvailability is ComingSoon is left out.
    static const std::vector<const CarValues*>& AllCars() { return Instance()._allCars; }
    static const std::vector<CarPartAssetData*>& AllParts() { return Instance()._allParts; }
    static const std::vector<ChestAssetData>& AllChests() { return Instance()._chests; }
    static const std::vector<TrackAssetData>& AllTracks() { return Instance()._tracks; }
    static const std::vector<RacingLeague>& AllLeagues() { return Instance()._leagues; }
    static const std::vector<TaskAssetData>& AllTasks() { return Instance()._tasks; }

    // Unknown ids throw std::out_of_range, except where said.
    static const CarPartAssetData& GetPartAssetData(const std::string& id);
    // Returns the car "v_str#6" for an unknown id.
    static const CarValues& GetCarAssetData(const std::string& id);
    static const CarValues& GetRandomCarAssetData();
    // Finds a car by its file in content/cars, without the ending; null when there is none.
    static const CarValues* FindCarOfFile(std::string_view file);
    static const ChestAssetData& GetChest(const std::string& id);
    static const TrackAssetData& GetTrack(const std::string& id);
    // Draws one of the league's tracks, or one of all tracks when the league has none. Never draws a tutorial track.
    static const TrackAssetData& GetRandomTrackFromLeague(League league);
    static const RacingLeague& GetLeague(const std::string& id);
    static const TaskAssetData& GetTaskAsset(const std::string& id);
    static const TaskAssetData& GetTaskAssetByStatId(const std::string& statId);
    static const Rarity& GetRarity(RarityId rarity);

    // A car, a part or a cosmetic; null, with a warning, when there is none.
    static const CardAssetData* FindCard(const std::string& id);
    static bool CardExists(const std::string& id);  // a car or a part; cosmetics don't count
    static bool TrackExists(const std::string& id) { return Instance()._tracksById.contains(id); }
    static bool ChestExists(const std::string& id) { return Instance()._chestsById.contains(id); }

    // These find the car or the league that a statistic is about. A statistic about no single car or league gives
    // "anycar", "anyleague" or an empty name.
    static std::string GetCarIdByStatId(const std::string& statId);
    static std::string GetLeagueIdByStatId(const std::string& statId);
    static std::string GetCarOrLeagueNameByStatId(const std::string& statId);

    // Draws names for opponents. A name comes twice only when `amount` is larger than the number of names in the
    // catalog. Generators in the same state draw the same names.
    static std::vector<std::string> GetOpponentNames(int amount, Random& generator);

    // The rarity of the card that a reward of this type draws; common for a reward without a card.
    static RarityId RarityOf(RewardType rewardType);
    static Sprite GetRewardIcon(const std::string& id, RewardType rewardType);
    // The icon for a player's place among `poolSize` players. `position` is a whole number: 1 is the best place, and 0
    // stands for a player without a place.
    static const Sprite& GetEventPlacementIconByPosition(float position, int poolSize);
    static const Sprite& GetEventPlacementIconByTier(int tier);  // from 1, the best; 0 for a player without a place

    // From now on, the event packs that the shop sells hold cards of this car.
    static void FeatureCar(const std::string& carId);

    // Reads another folder in place of the loaded catalog; for tests and checks.
    static void Load(const std::string& folder, Problems& problems);

private:
    static constexpr const char* FallbackCar = "v_str#6";

    static MasterCatalog& Instance();
    template <class T>
    static T* FindIn(const std::map<std::string, T*>& byId, const std::string& id) {
        const auto found = byId.find(id);
        return found == byId.end() ? nullptr : found->second;
    }

    template <class T>
    static T& Get(const std::map<std::string, T*>& byId, const std::string& id);

    // All functions from here on are defined in ReadCatalog.cpp.
    void Read(const std::string& folder, Problems& problems);
    // Adds the colours that cars come in, unless a paint of the catalog has the same colour.
    void AddFactoryPaints();
    // Makes the maps below, and lets cards and leagues point to what their files name by id.
    void Resolve(Problems& problems);
    void CompleteCards(Problems& problems);  // lets each card point to its rarity and its league
    void ProvideCardTexts();                 // hands the cards' names and descriptions to Localization
    void FillLeague(RacingLeague& league);   // lists the league's cars and parts in it
    // Lets the car and the parts of the league's default build point to their cards.
    void ResolveDefaultBuild(RacingLeague& league, Problems& problems);
    // Reports unknown cards in the files that say what rivals and new players drive.
    static void CheckDrivers(const std::string& folder, Problems& problems);

    vexa::SpriteCatalog _sprites;
    vexa::DailyObjectiveCatalog _objectives;
    vexa::CustomizationCatalog _customizations;
    std::vector<Rarity> _rarities;
    std::vector<CarValues> _cars;
    std::vector<CarPartAssetData> _parts;
    std::vector<ChestAssetData> _chests;
    std::vector<TrackAssetData> _tracks;
    std::vector<RacingLeague> _leagues;
    std::vector<TaskAssetData> _tasks;
    std::vector<std::string> _opponentNames;

    std::vector<const CarValues*> _allCars;
    std::vector<CarPartAssetData*> _allParts;
    std::map<std::string, const CarValues*> _carsById;
    std::map<std::string, CarPartAssetData*> _partsById;
    std::map<std::string, const ChestAssetData*> _chestsById;
    std::map<std::string, const TrackAssetData*> _tracksById;
    std::map<std::string, const RacingLeague*> _leaguesById;
    std::map<std::string, const TaskAssetData*> _tasksById;
    std::map<std::string, CardAssetData> _cosmeticCards;  // made on demand
};

}  // namespace vexa
