/*
 * Builds opponents from a copy of the garage of `_self` and from names, faces and countries drawn
 * from the fixed tables below. GenerateOpponents calls the smaller Generate functions once for
 * each opponent and passes along a growing list of taken names, so the names differ as long as the
 * table lasts. GenerateDummyRivals goes another way: it needs no `_self`, takes drivers from the
 * catalog and compresses them into a RivalDTO. The tables are read through Random::Shared(), so
 * results differ from call to call.
 */
#include "spare/career/DummyOpponentGenerator.h"

#include <algorithm>

#include "core/values/Gval.h"
#include "engine/base/Random.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SplatMapManager.h"
#include "player/CatalogOpponents.h"
#include "player/record/PlayerDataParser.h"

namespace vexa {

// The order counts: PickTutorialName takes the opponent's number as the place, so 0 gives Tilda
// and 2 gives Benno.
static constexpr std::array<std::string_view, 3> tutorialNames{"Tilda", "Oskar", "Benno"};
static constexpr std::string_view avatars[] = {"UI_sprite_avatar_default"};
static constexpr std::string_view countryCodes[] = {"FI", "IN", "IE", "MA", "NL", "PK", "PH",
                                                    "UA", "GB", "US", "CA", "AU", "FR", "GR"};
// Some stand twice: they come up more often.
static constexpr std::string_view randomNames[] = {
    // clang-format off
    "Akererra", "ArsenalChat", "Aunikaze", "Blazedpited", "Celebiz", "Cellysok", "Drummerding", "Ectratic",
    "Fantasynang", "Freepbl", "Gurussmedi", "Helpfulface", "Iamanymyst", "Iwantumer", "JuzAsh", "Kotative", "Maxagen",
    "Musesco", "Nectchba", "Nicerydara", "PitcherGuitarist", "RacerOnline", "Rhetana", "Shinksnics", "StargalInspire",
    "Swansol", "Teenzickzwa", "Teenzipmeri", "ToolsTy", "Wannarchy", "Acquish", "Aliansrun", "Anelener", "Bolanity",
    "Bulletinsp", "ChattyFuzzy", "Easythinet", "Etissila", "Eyerekode", "Freezures", "GrundyTy", "Hyposeria",
    "Ludationor", "MansSolomon", "Planmimb", "RoachMore", "Scaleyarc", "Schniahas", "Schwing", "Shawnpour",
    "SkateLuke", "Sonartherli", "SoundOlympic", "SurrealLike", "Teoretten", "Toxicisto", "Triasole",
    "VampireFeatured", "WaveShow",
    "Acknomy", "Activeragi", "ActuallyRae", "AmyBrainy", "AprilReady", "BestIdeal", "Boconvi", "Catalarkett",
    "ChosenPro", "Cistererfl", "Damarlo", "DavJunky", "Drummerie", "Drummertzer", "Exalbana", "Fauquoro",
    "Gurlypneshw", "HipurExtra", "Kaptainesky", "MediumWacky", "MegsRadiant", "Mohawkerva", "Mohawkparo",
    "Newslanewm", "NotesMind", "Olympicar", "Omahackli", "Resouperr",
    "Acknomy", "Activeragi", "ActuallyRae", "AmyBrainy", "AprilReady", "BestIdeal", "Boconvi", "Catalarkett",
    "ChosenPro", "Cistererfl", "Damarlo", "DavJunky", "Drummerie", "Drummertzer", "Exalbana", "Fauquoro",
    "Gurlypneshw", "HipurExtra", "Kaptainesky", "MediumWacky", "MegsRadiant", "Mohawkerva", "Mohawkparo",
    "Newslanewm", "NotesMind", "Omahackli", "Rascarp", "Resouperr",
    "Boothmanch", "Centildict", "Conckens", "Datasso", "Dialdiom", "Exoticangl", "Flexion", "Hydroll", "Hylearwi",
    "Jinglensi", "Kurisutter", "NearlyGold", "Ponystonom", "Saberandbed", "Sacrideon", "Scutchi", "SlipkJava",
    "Snoopyrest", "Spatomex", "SupremePhat", "TrainWasabi", "Traumarket", "Twilighten", "UberVital", "Viasduer",
    "Washetmed", "WelSweet",
    // clang-format on
};

// The array's length is deduced from the argument, so a table can grow or shrink without a change
// here. Range has to leave out its upper end, because from[Count] would lie past the array.
template <std::size_t Count>
static std::string Draw(const std::string_view (&from)[Count]) {
    return std::string(from[Random::Shared().Range(0, static_cast<int>(Count))]);
}

std::vector<std::shared_ptr<PlayerData>> DummyOpponentGenerator::GenerateOpponents(int amount) const {
    std::vector<std::shared_ptr<PlayerData>> opponents;
    // The list starts with the player's own name, so that no opponent is given it while other
    // names are free.
    std::vector<std::string> takenNames{_self->Profile.Name};
    for (int i = 0; i < amount; ++i) {
        auto opponent = std::make_shared<PlayerData>();
        opponent->Profile.Id = NewGuid();
        opponent->Profile.Name = GenerateRandomName(takenNames);
        takenNames.push_back(opponent->Profile.Name);
        opponent->Profile.Avatar = GenerateRandomAvatar();
        opponent->Profile.CountryCode = GenerateCountryCode();
        opponent->PlayerBuilds.PlayerCharacter = _self->PlayerBuilds.PlayerCharacter;
        // He has the player's cars, and drives the active one in other colours.
        for (const auto& build : _self->PlayerBuilds.PlayerCarBuilds) {
            // Copying a build copies only its pointer to the car. The car needs a copy of its own,
            // or the new colours set below would also show on the player's car. A build without a
            // car stays without one.
            auto copy = std::make_shared<CarPartBuild>(*build);
            if (build->Car) copy->Car = std::make_shared<InventoryCarData>(*build->Car);
            opponent->PlayerBuilds.PlayerCarBuilds.push_back(std::move(copy));
        }
        // This has to follow the loop, because the active build is asked of the opponent, whose
        // garage is empty until then.
        if (const auto build = opponent->PlayerBuilds.ActiveBuild(); build->Car) {
            constexpr int ColorsOfCar = 3;
            build->Car->ColorIds = MasterCatalog::CustomizationCatalog().GetRandomColors(ColorsOfCar);
            // A splat map is a skin. The skins come in an asset bundle.
            if (Gval::assetBundlesEnabled) build->Car->SplatMapId = SplatMapManager::Instance().GetRandomSplatMap();
        }
        opponents.push_back(std::move(opponent));
    }
    return opponents;
}

RivalDTO DummyOpponentGenerator::GenerateDummyRivals(int amount) {
    RivalDTO rivals;
    // The result has one entry for each driver that GetOpponents returns, in the same order. Their
    // number isn't compared with `amount` here.
    for (const auto& catalogDriver : GetOpponents(amount))
        rivals.NewRivals.push_back(PlayerDataParser().CompressPlayerData(*catalogDriver));
    return rivals;
}

std::string DummyOpponentGenerator::GenerateRandomName(const std::vector<std::string>& excluded) const {
    std::vector<std::string_view> freeNames;
    // A name that stands twice in the table goes into `freeNames` twice and keeps its double
    // chance. Excluding it once drops both entries, as with "Acknomy".
    for (const std::string_view name : randomNames) {
        const bool isTaken = std::ranges::find(excluded, name) != excluded.end();
        if (!isTaken) freeNames.push_back(name);
    }
    // When every name is excluded, the draw falls back to the whole table: a repeated name is
    // accepted rather than an empty one. This lets GenerateOpponents make more opponents than
    // there are names.
    return freeNames.empty() ? Draw(randomNames) : std::string(Random::Shared().Pick(freeNames));
}

std::string DummyOpponentGenerator::GenerateRandomAvatar() const { return Draw(avatars); }
std::string DummyOpponentGenerator::GenerateCountryCode() const { return Draw(countryCodes); }

std::string DummyOpponentGenerator::PickTutorialName(int index) const {
    // A negative index turns into a huge unsigned number, so the one comparison below catches it
    // together with indexes that are too high. Both -1 and 3 lead to a random name, which is drawn
    // without exclusions and may therefore repeat one already in use.
    const auto place = static_cast<std::size_t>(index);
    return place < tutorialNames.size() ? std::string(tutorialNames[place]) : GenerateRandomName();
}

// The car Badger is left to the drivers of the catalog, so that it stays a rare sight.
static constexpr std::string_view Badger = "v_off#1";

std::string DummyOpponentGenerator::PickRandomCar(const std::string& leagueId, RarityId maxRarity) const {
    const auto& league = MasterCatalog::GetLeague(leagueId);
    // A league without a car list gives the same empty text as a league in which no car passes the
    // filter, so the caller has one case to test.
    if (!league.CarsInLeague) return "";
    std::vector<std::string> cars;
    for (const CarValues* car : league.CarsInLeague->CarList)
        if (car->RarityId() <= maxRarity && car->Id != Badger) cars.push_back(car->Id);
    return cars.empty() ? "" : Random::Shared().Pick(cars);
}

}  // namespace vexa
