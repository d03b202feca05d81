// Fills the MasterCatalog. First its files are read. Then ids are resolved: where a file names something of another
// file by its id, such as the league of a car, the object gets a pointer to it.
#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <functional>
#include <set>

#include "core/values/Constants.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "gamedata/CarCheck.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static void FillFrom(const Json& json, const std::string& file, auto& target, Problems& problems) {
    Problems found;
    FromJson(json, target, &found);
    for (const std::string& problem : found) problems.push_back(file + ": " + problem);
}

static void ReadFile(const std::string& file, auto& target, Problems& problems) {
    const Json json = Files::ReadJson(Files::Content() / file);
    if (!json.IsNull()) FillFrom(json, file, target, problems);  // a file that can't be read was logged by ReadJson
}

// Reads one item from each file of a folder. A file that lacks one of the `needed` fields is named and left out.
template <class T>
static void ReadEach(const std::string& folder, const std::vector<std::string_view>& needed, std::vector<T>& items,
                     Problems& problems, const std::function<void(const std::string& file, const Json&, T&)>& finish) {
    for (const std::string& name : Files::List(folder)) {
        const std::string file = name + ".json";
        const Json json = Files::ReadJson(Files::Content() / file);
        std::string missing;
        for (const std::string_view field : needed)
            if (!json.Has(field)) missing += (missing.empty() ? "" : ", ") + std::string(field);
        if (!missing.empty()) {
            problems.push_back(file + " is left out; it lacks " + missing);
            continue;
        }
        FillFrom(json, file, items.emplace_back(), problems);
        finish(file, json, items.back());
    }
}

// The key of a card's text: translations write the id "v_str#9" as "v_str 9".
static std::string TermOf(std::string_view prefix, std::string id) {
    std::ranges::replace(id, '#', ' ');
    return std::string(prefix) + id;
}

static void FinishCar(const std::string& file, const Json& json, CarValues& car, Problems& problems) {
    car.File = std::filesystem::path(file).stem().string();
    if (car.CardIcon.empty()) car.CardIcon = "car-" + car.File;
    std::ranges::copy(RepairCarValues(car), std::back_inserter(problems));
    // Reports fields that nobody reads. "Body" isn't a field of CarValues, but it is read elsewhere.
    for (const auto& [name, value] : json.Fields())
        if (name != "Body" && !TypeOf<CarValues>().Find(name)) problems.push_back(file + ": there is no field " + name);
}

static void FinishTrack(const std::string& file, const Json& json, TrackAssetData& track, Problems& problems) {
    if (file != "tracks/" + track.Id + ".json") problems.push_back(file + ": Id and file name differ");
    const TrackData record = FromJson<TrackData>(json);  // needed only for its texts
    Localization::Provide(record.NameTerm(), record.TrackName);
    Localization::Provide(record.DescriptionTerm(), json["Description"].AsString());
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
    ReadFile(folder + "/sprites.json", _sprites, problems);
    ReadFile(folder + "/rarities.json", _rarities, problems);
    ReadFile(folder + "/parts.json", _parts, problems);
    ReadFile(folder + "/chests.json", _chests, problems);
    ReadFile(folder + "/leagues.json", _leagues, problems);
    ReadFile(folder + "/tasks.json", _tasks, problems);
    ReadFile(folder + "/objectives.json", _objectives, problems);
    ReadFile(folder + "/colors.json", _customizations, problems);
    _opponentNames = ReadLines(folder + "/opponent-names.txt");
    ReadEach<CarValues>("cars",
                        {"Id", "Name", "Description", "League", "Rarity", "Speed", "Acceleration", "Handling", "Boost",
                         "NewSpeedCurve", "TurningSpeed", "Body"},
                        _cars, problems,
                        [&](auto& file, auto& json, auto& car) { FinishCar(file, json, car, problems); });
    // The shorter ids first, so that "v_str#10" follows "v_str#9".
    std::ranges::sort(_cars, {}, [](const CarValues& car) { return std::pair(car.Id.size(), car.Id); });
    // A car's file says "League", a track's file says "league".
    ReadEach<TrackAssetData>("tracks", {"Id", "TrackName", "Description", "league"}, _tracks, problems,
                             [&](auto& file, auto& json, auto& track) { FinishTrack(file, json, track, problems); });
}

// A car leaves the factory in three colours, and can always wear them. So each of them must be a paint of the catalog.
// A colour that no paint has yet gets a new one here, whose id tells the colour.
void MasterCatalog::AddFactoryPaints() {
    for (const CarValues& car : _cars)
        for (const Color color : {car.CarColorRed, car.CarColorGreen, car.CarColorBlue}) {
            if (!_customizations.FindColorIdWithColor(color).empty()) continue;
            const auto byte = [](float part) { return std::lround(part * 255); };
            ColorAssetData& paint = _customizations.AllColors.emplace_back();
            paint.Id = fmt::format("own#{:02X}{:02X}{:02X}", byte(color.R), byte(color.G), byte(color.B));
            paint.CardIcon = "round";
            paint.IsFactory = true;
            paint.Data.Type = CustomizationType::Color;
            paint.Color = color;
        }
}

template <class T>
static std::map<std::string, T*> ById(auto& items) {
    std::map<std::string, T*> byId;
    for (auto& item : items) byId[item.Id] = &item;
    return byId;
}

// The leagues page shows the default build of each league, even of a league that is still to come. The cards of such a
// league can't be found by id, so the build gets pointers to its cards here.
void MasterCatalog::ResolveDefaultBuild(RacingLeague& league, Problems& problems) {
    CarPartBuild& build = league.DefaultLeagueBuild;
    // False, with a problem, for an unknown card.
    const auto resolve = [&](InventoryCardData& card, auto& cards) {
        const auto found = std::ranges::find(cards, card.Id, [](auto& each) -> auto& { return each.Id; });
        if (found == cards.end()) {
            problems.push_back("DefaultLeagueBuild of league " + league.Id + " names the unknown card " + card.Id);
            return false;
        }
        card._baseData = &*found;
        return true;
    };
    std::erase_if(build.Parts, [&](auto& part) { return !resolve(*part, _parts); });
    if (!build.Car) problems.push_back("DefaultLeagueBuild of league " + league.Id + " names no car");
    const bool hasKnownCar = build.Car && resolve(*build.Car, _cars);
    if (hasKnownCar) return;
    // A build can't do without a car. So it gets another one of its league, or FallbackCar if the league has none.
    const auto other = std::ranges::find(_cars, &league, &CarValues::League);
    const bool hasOther = other != _cars.end();
    constexpr int Amount = 0;  // of the car's cards
    build.Car = std::make_shared<InventoryCarData>(hasOther ? other->Id : FallbackCar, Amount);
    if (hasOther) build.Car->_baseData = &*other;
}

void MasterCatalog::CompleteCards(Problems& problems) {
    const auto complete = [&](auto& card) {
        const auto rarity = std::ranges::find(_rarities, card._rarity, &Rarity::Id);
        card.Rarity = rarity == _rarities.end() ? nullptr : &*rarity;
        card.League = FindIn(_leaguesById, card._league);
        if (!card.Rarity) problems.push_back(card.Id + " has a rarity without an entry");
        if (!card._league.empty() && !card.League)
            problems.push_back(card.Id + " names the unknown league " + card._league);
        if (card.StatId.empty()) card.StatId = card.Id;
    };
    std::ranges::for_each(_cars, complete);
    std::ranges::for_each(_parts, complete);
    std::ranges::for_each(_customizations.AllColors, complete);
}

// A card's file has a name and a description of the card. Languages that don't translate these texts show them as they
// are. For that, both texts move from the card to Localization, where CardText finds them.
void MasterCatalog::ProvideCardTexts() {
    const auto provide = [](auto& card, std::string_view namePrefix, std::string_view descriptionPrefix) {
        Localization::Provide(TermOf(namePrefix, card.Id), std::exchange(card._name, ""));
        Localization::Provide(TermOf(descriptionPrefix, card.Id), std::exchange(card._description, ""));
    };
    for (CarValues& car : _cars) provide(car, Constants::CAR_NAME_PATH, Constants::CAR_DESCRIPTION_PATH);
    for (CarPartAssetData& part : _parts) provide(part, Constants::PART_NAME_PATH, Constants::PART_DESCRIPTION_PATH);
}

void MasterCatalog::FillLeague(RacingLeague& league) {
    for (const CarValues& car : _cars) {
        if (car.League != &league) continue;
        if (!league.CarsInLeague) league.CarsInLeague.emplace();
        league.CarsInLeague->CarList.push_back(&car);
    }
    for (CarPartAssetData& part : _parts) {
        if (part.League != &league) continue;
        if (!league.PartsInLeague) league.PartsInLeague.emplace();
        league.PartsInLeague->PartsInSet.push_back(&part);
    }
}

void MasterCatalog::Resolve(Problems& problems) {
    AddFactoryPaints();
    _chestsById = ById<const ChestAssetData>(_chests);
    _tracksById = ById<const TrackAssetData>(_tracks);
    _leaguesById = ById<const RacingLeague>(_leagues);
    _tasksById = ById<const TaskAssetData>(_tasks);
    CompleteCards(problems);
    ProvideCardTexts();
    for (RacingLeague& league : _leagues) {
        if (league.StatId.empty()) league.StatId = league.Id;
        league.LeagueUnlockChest = FindIn(_chestsById, league._unlockChestId);
        ResolveDefaultBuild(league, problems);
        FillLeague(league);
        if (league.LeagueAvailability == LeagueAvailability::ComingSoon) continue;
        if (league.PartsInLeague) std::ranges::copy(league.PartsInLeague->PartsInSet, std::back_inserter(_allParts));
        if (league.CarsInLeague) std::ranges::copy(league.CarsInLeague->CarList, std::back_inserter(_allCars));
    }
    for (const CarValues* car : _allCars) _carsById[car->Id] = car;
    for (CarPartAssetData* part : _allParts) _partsById[part->Id] = part;
}

// Reports unknown cards in a file that says what rivals or new players drive. `isCard` is true when `json` names a
// card: by the id itself, or as an object with the id in its field "Id". It is also true for a list of such names.
static void CheckCards(const Json& json, bool isCard, const std::string& file, Problems& problems) {
    static const std::set<std::string_view> Cards = {"Car", "CarDatas", "Parts", "CarPartDatas", "Colors", "ColorIds"};
    for (const Json& item : json.Items()) CheckCards(item, isCard, file, problems);
    for (const auto& [name, value] : json.Fields())
        CheckCards(value, Cards.contains(name) || (isCard && name == "Id"), file, problems);
    if (!isCard || !json.IsString()) return;
    const std::string& id = json.AsString();
    if (!MasterCatalog::CardExists(id) && !MasterCatalog::CustomizationCatalog().FindColor(id))
        problems.push_back(file + ": line " + std::to_string(json.Line) + ": there is no card " + id);
}

void MasterCatalog::CheckDrivers(const std::string& folder, Problems& problems) {
    // The file as a whole names no card, only parts of it do.
    for (const char* drivers : {"/opponents.json", "/new-player.json"})
        CheckCards(Files::ReadJson(Files::Content() / (folder + drivers)), /*isCard=*/false, folder + drivers,
                   problems);
}

}  // namespace vexa
