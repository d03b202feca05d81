/*
 * Loads the game's configuration and catalog once for the whole suite and then checks them against
 * each other, against the translations and against ids that the code names. Loading fills two
 * shared collections: the problems that were met on the way, and the names of statistics that
 * entries may refer to. The helpers of the fixture report a wrong entry without ending the test,
 * so one run can list many mistakes. Tests that switch the language or the log listener set them
 * back, because the tests share one process.
 */
#include <gtest/gtest.h>

#include <algorithm>
#include <cmath>
#include <map>
#include <regex>
#include <set>
#include <sstream>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "engine/base/Application.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "engine/physics/Physics.h"
#include "engine/ui/Sprite.h"
#include "gamedata/MasterCatalog.h"
#include "player/DropGenerator.h"
#include "player/record/Statistics.h"
#include "services/TransitionScreenAds.h"
#include "track/records/LoadTrack.h"
#include "vehicle/body/CarMeshes.h"
#include "vehicle/drive/FrictionPreset.h"

// Checks what designers write: every id leads somewhere, every text exists, every table is long enough, and
// nothing can crash or stall the game.
namespace vexa {
namespace {

// GoogleTest makes a new object of this class for each test. What the tests share is therefore
// static, and SetUpTestSuite runs once, before the first of them.
class Content : public testing::Test {
protected:
    static void SetUpTestSuite() {
        // Problems are only collected here. AllDocumentsCanBeRead turns them into failures later,
        // so the setup itself doesn't need to judge them.
        GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), _problems));
        MasterCatalog::Load("catalog", _problems);
        // The names come from the type's own description, so a field that is added to Statistics
        // is accepted without a change here. The ids of cars and leagues can follow only because
        // the catalog has been loaded above.
        for (const FieldInfo& field : TypeOf<Statistics>().Fields) _statistics.insert(field.Name);
        // Cars and leagues without a field of their own in Statistics are counted by their ids.
        for (const CarValues* car : MasterCatalog::AllCars()) _statistics.insert(car->Id);
        for (const RacingLeague& league : MasterCatalog::AllLeagues()) _statistics.insert(league.Id);
    }

    static void ExpectText(const std::string& term) {
        EXPECT_TRUE(Localization::Find(term)) << "missing text: " << term;
    }
    // Takes the id by value, because the replacement changes it in place and the caller's id has
    // to keep its "#".
    static void ExpectText(std::string_view prefix, std::string id) {
        std::ranges::replace(id, '#', ' ');  // translations write the id "v_str#9" as "v_str 9"
        ExpectText(std::string(prefix) + id);
    }
    static void ExpectReadable(const std::string& name) {
        // Where a text is missing, its term is shown instead, such as "Career/League/Name/street".
        EXPECT_EQ(name.find('/'), std::string::npos) << "missing text: " << name;
    }
    static void ExpectStatistic(const std::string& stat, const std::string& where) {
        EXPECT_TRUE(_statistics.contains(stat)) << where << " names the unknown statistic " << stat;
    }
    // The list is closed: a new currency must be added here before a reward or a price may name
    // it. "AD" isn't in it, so the shop's test allows that one separately, and a reward of "AD"
    // fails.
    static bool IsCurrency(const std::string& id) { return id == "SC" || id == "HC" || id == "ET" || id == "CC"; }
    static bool IsLeague(const std::string& id) {
        return std::ranges::find(MasterCatalog::AllLeagues(), id, &RacingLeague::Id) !=
               MasterCatalog::AllLeagues().end();
    }

    // The kind of the reward decides what its id has to name: a currency, a chest, a card or a
    // league. The amount must be positive for every kind. The text in where tells the reader of a
    // failure which entry to look at.
    static void ExpectGrantable(const RewardDataDTO& reward, const std::string& where) {
        EXPECT_GT(reward.Amount, 0) << where;
        switch (reward.RewardType) {
            case RewardType::Currency:
                EXPECT_TRUE(IsCurrency(reward.Id)) << where << ": " << reward.Id;
                break;
            case RewardType::Chest:
                EXPECT_TRUE(MasterCatalog::ChestExists(reward.Id)) << where << ": " << reward.Id;
                break;
            case RewardType::Car:
            case RewardType::CardDrop:
                EXPECT_TRUE(MasterCatalog::CardExists(reward.Id)) << where << ": " << reward.Id;
                break;
            case RewardType::LeagueCardDrop:
                EXPECT_TRUE(IsLeague(reward.Id)) << where << ": " << reward.Id;
                break;
            // These kinds carry the rarity in the type itself, so there is no id to look up.
            case RewardType::CommonCard:
            case RewardType::RareCard:
            case RewardType::EpicCard:
            case RewardType::LegendaryCard:
                break;
            // The rank has to fit into RankAssets, and 0 is refused as well: with six assets, 1 to
            // 5 pass. std::ssize gives a signed size, so a negative rank isn't turned into a huge
            // number by the comparison.
            case RewardType::RewardTrackUnlock:
                EXPECT_GT(reward.Rank, 0) << where;
                EXPECT_LT(reward.Rank, std::ssize(MasterCatalog::SpriteCatalog().RankAssets)) << where;
                break;
            // A kind without a case of its own ends up here. Whoever adds one to RewardType and
            // uses it in the content has to decide above what makes it valid.
            default:
                ADD_FAILURE() << where << ": this kind of reward is never paid out";
        }
    }
    static void ExpectAllGrantable(const std::vector<RewardDataDTO>& rewards, const std::string& where) {
        for (const RewardDataDTO& reward : rewards) ExpectGrantable(reward, where);
    }

    // Both are written only while the suite is set up. The tests just read them, so it doesn't
    // matter in which order they run.
    static inline Problems _problems;
    static inline std::set<std::string> _statistics;
};

// Works for every type with a string called Id. The second value that insert returns is false when
// the id is in the set already, so the first owner passes and each later one is reported. An empty
// id fails even if it occurs only once.
template <class T>
void ExpectDifferentIds(const std::vector<T>& items, const char* what) {
    std::set<std::string> ids;
    for (const T& item : items) {
        EXPECT_FALSE(item.Id.empty()) << what;
        EXPECT_TRUE(ids.insert(item.Id).second) << what << " " << item.Id << " exists twice";
    }
}

// When many tests fail together, this one is the place to begin: a document that couldn't be read
// may be the cause of the other failures.
TEST_F(Content, AllDocumentsCanBeRead) {
    for (const std::string& problem : _problems) ADD_FAILURE() << problem;
}

TEST_F(Content, IdsAreUnique) {
    ExpectDifferentIds(MasterCatalog::AllChests(), "chest");
    ExpectDifferentIds(MasterCatalog::AllTracks(), "track");
    ExpectDifferentIds(MasterCatalog::AllLeagues(), "league");
    ExpectDifferentIds(MasterCatalog::AllTasks(), "task");
    ExpectDifferentIds(MasterCatalog::CustomizationCatalog().AllColors, "paint");
    ExpectDifferentIds(GameConfig::RewardTrackConfig, "reward track");
    // AllCars holds pointers, and ExpectDifferentIds reads item.Id from objects, so the cars get a
    // loop of their own.
    std::set<std::string> cars;
    for (const CarValues* car : MasterCatalog::AllCars())
        EXPECT_TRUE(cars.insert(car->Id).second) << car->Id << " twice";
}

TEST_F(Content, EveryCarIsComplete) {
    std::set<std::string> stats;
    for (const CarValues* car : MasterCatalog::AllCars()) {
        ExpectText(Constants::CAR_NAME_PATH, car->Id);
        ExpectText(Constants::CAR_DESCRIPTION_PATH, car->Id);
        ExpectStatistic(car->StatId, car->Id);
        // With one statistic for two cars, their counts would run together.
        EXPECT_TRUE(stats.insert(car->StatId).second) << car->Id << " shares its statistic";
        EXPECT_NE(car->League, nullptr) << car->Id;
        // Each attribute is checked at both ends: the plain value against the minimum, the value
        // of the top level against the maximum. The first level has the plain value, hence the
        // exponent of one less than the top level. If that were 11, the factor would be 1.1 to the
        // power of 10, about 2.59, and a value of 100 would grow to about 259.
        for (const int value : {car->Speed, car->Acceleration, car->Handling, car->Boost}) {
            EXPECT_GE(value, GameConfig::BuildGeneral.BuildAttributeMinimum) << car->Id;
            const double atTopLevel = value * std::pow(1.1, Gval::carMaxLevel - 1);  // each level adds a tenth
            EXPECT_LE(atTopLevel, GameConfig::BuildGeneral.BuildAttributeMaximum)
                << car->Id << " reaches the maximum before its top level";
        }
    }
    // The code names these cars: a new player's first car, the one that stands in for unknown cars, rewards of the
    // career, and the cars of bots.
    for (const char* id : {"v_str#1", "v_str#2", "v_str#3", "v_str#4", "v_str#5", "v_str#6", "v_str#7",
                           "v_str#8", "v_str#9", "v_ral#1", "v_ral#2", "v_ral#3", "v_ral#4", "v_ral#5",
                           "v_ral#6", "v_ral#7", "v_ral#8", "v_tou#1", "v_tou#2", "v_tou#3", "v_off#1"})
        EXPECT_TRUE(MasterCatalog::CardExists(id)) << id;
}

// Everything that a car's file names is there: the materials of its body, its skin, its decals and its grounds.
TEST_F(Content, EveryCarIsBuiltWithoutAComplaint) {
    for (const CarValues* car : MasterCatalog::AllCars()) {
        SCOPED_TRACE("cars/" + car->File + ".json");
        // While the meshes are built, whatever is logged at another level than Info becomes a
        // failure, and the trace above adds the car's file to it. SetLogListener returns the
        // listener that it replaces. That one has to come back before the next car, or the loop
        // would take its own listener for the former one.
        const LogListener before = SetLogListener([](LogLevel level, std::string_view text) {
            if (level != LogLevel::Info) ADD_FAILURE() << text;
        });
        // A body without indices has no triangles and would be invisible, even if nothing was
        // logged.
        EXPECT_FALSE(CarMeshes::Of(*car).Body[0]->Indices.empty());
        SetLogListener(before);
        const CarBodyDesign& body = CarBodyDesign::Of(*car);
        EXPECT_TRUE(engine::Sprite::Find(body.Skin)) << body.Skin;
        for (const std::string& decal : body.Decals.Texture) EXPECT_TRUE(engine::Sprite::Find(decal)) << decal;
        for (const FrictionValues& ground : car->Frictions)
            EXPECT_TRUE(std::ranges::count(FrictionPresetNames, ground.Name)) << ground.Name;
    }
}

TEST_F(Content, EveryLeagueHasAPartForEachSlotInEachRarity) {
    // ExpectDifferentIds needs objects, so the parts are copied out of their pointers.
    std::vector<CarPartAssetData> all;
    for (const CarPartAssetData* part : MasterCatalog::AllParts()) all.push_back(*part);
    ExpectDifferentIds(all, "part");

    // The key holds the address of the league, not its id. A part is found again below only
    // because part->League points to the very object that AllLeagues lists.
    std::set<std::tuple<const RacingLeague*, CarPartType, RarityId>> filled;
    for (const CarPartAssetData* part : MasterCatalog::AllParts()) {
        SCOPED_TRACE(part->Id);
        ExpectText(Constants::PART_NAME_PATH, part->Id);
        ExpectText(Constants::PART_DESCRIPTION_PATH, part->Id);
        // Only the sum counts, so a part may weaken one attribute for the sake of another: 5 for
        // speed and -3 for handling leave 2 and pass.
        EXPECT_GT(part->Speed + part->Acceleration + part->Handling + part->Boost, 0);
        filled.insert({part->League, part->Type, part->RarityId()});
    }
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
        // A league that is only announced may still lack parts.
        if (league.LeagueAvailability == LeagueAvailability::ComingSoon) continue;
        // Each pair of a type and a rarity needs at least one part. With four rarities, for
        // example, a league has to have 5 * 4 = 20 parts or more, and each gap is reported by
        // itself.
        for (const CarPartType type : {CarPartType::Engine, CarPartType::Gearbox, CarPartType::Suspension,
                                       CarPartType::Tires, CarPartType::Boost})
            for (int rarity = 0; rarity < RarityCount; ++rarity)
                EXPECT_TRUE(filled.contains({&league, type, static_cast<RarityId>(rarity)}))
                    << league.Id << " " << CarPartTypeNames[static_cast<std::size_t>(type)] << " " << rarity;
    }
}

TEST_F(Content, EveryRarityHasCarsAndPaintsToDraw) {
    for (int i = 0; i < RarityCount; ++i) {
        const auto rarity = static_cast<RarityId>(i);
        ExpectText("General/Rarity/" + std::string(RarityIdNames[static_cast<std::size_t>(i)]));
        // Takes an object of any kind of card. The paints are objects and can use it directly,
        // while the cars are pointers and need the small wrapper in the next line.
        const auto has = [&](const auto& card) { return card.RarityId() == rarity; };
        const auto cars = std::ranges::count_if(MasterCatalog::AllCars(), [&](auto* car) { return has(*car); });
        // A chest can draw two different cars of a rarity: one for every player, and one more for VIP players.
        EXPECT_GE(cars, 2) << RarityIdNames[static_cast<std::size_t>(i)];
        EXPECT_TRUE(std::ranges::any_of(MasterCatalog::CustomizationCatalog().AllColors, has));
    }
}

TEST_F(Content, EveryPaintHasItsTexts) {
    for (const ColorAssetData& paint : MasterCatalog::CustomizationCatalog().AllColors) {
        // Factory paints need no texts of their own, and NoTwoCardsShareAName leaves them out,
        // too.
        if (paint.IsFactory) continue;
        ExpectText(Constants::PART_NAME_PATH, paint.Id);
        ExpectText(Constants::PART_DESCRIPTION_PATH, paint.Id);
    }
}

TEST_F(Content, NoTwoCardsShareAName) {
    for (const auto& [code, language] : Localization::Languages()) {
        Localization::SetLanguage(code);
        // The map starts empty for each language, since only names within the same language can be
        // confused. Cars, parts and paints share it, so a part mustn't be called like a car
        // either.
        std::map<std::string, std::string> named;
        const auto add = [&](const std::string& name, const std::string& id) {
            // emplace leaves an entry that is there already untouched and returns it. So other
            // leads to the first card with this name, and the message can tell both ids.
            const auto [other, isNew] = named.emplace(name, id);
            EXPECT_TRUE(isNew) << language << ": " << id << " and " << other->second << " are both called " << name;
        };
        for (const CarValues* car : MasterCatalog::AllCars()) add(car->Name(), car->Id);
        for (const CarPartAssetData* part : MasterCatalog::AllParts()) add(part->Name(), part->Id);
        for (const ColorAssetData& paint : MasterCatalog::CustomizationCatalog().AllColors)
            if (!paint.IsFactory) add(paint.Name(), paint.Id);
    }
    // Later tests look up texts as well, and they must not find the last language of the list
    // still set.
    Localization::SetLanguage("en");
}

TEST_F(Content, TranslatedHotLapsAreThoseThatTheServerNames) {
    const std::string prefix = "Events/Daily/Name/";
    std::set<std::string> named;
    const Json names = Files::ReadJson(Files::Content() / "catalog/hot-laps.json");
    // The catalog lists bare names, while the translations use whole terms. With the prefix, a
    // name X becomes "Events/Daily/Name/X" and can be compared with them.
    for (const Json& name : names.Items()) named.insert(prefix + name.AsString());
    ASSERT_GT(named.size(), 1u) << "the first is for VIP players, the others are for everybody";
    for (const auto& [code, language] : Localization::Languages()) {
        // Only one direction is checked: a translated name has to be in the list, but a name in
        // the list may lack its translation. Terms with another beginning belong to other texts
        // and are passed over.
        const Json texts = Files::ReadJson(Files::Content() / "texts" / code / "events.json");
        for (const auto& [term, text] : texts.Fields())
            if (term.starts_with(prefix)) EXPECT_TRUE(named.contains(term)) << language << ": " << term;
    }
}

// The English words are the term of their translation: when they change, the term has to change, too.
TEST_F(Content, TranslatedPeopleSayWhatTheySayInEnglish) {
    std::set<std::string> said;
    const Json talk = Files::ReadJson(Files::Content() / "catalog/team-talk.json");
    for (const char* part : {"Talk", "Welcomes"})
        for (const Json& line : talk[part].Items()) said.insert("People/" + line.AsString());
    // Each line of teams.txt is a team's name, a "|" and its description.
    std::istringstream teams(Files::Read(Files::Content() / "catalog/teams.txt").value_or(""));
    // The search gives the position of the "|", and + 1 steps over it: "Foxes|We race at night"
    // adds "People/We race at night". In a line without a "|", npos + 1 wraps around to 0, so the
    // whole line is taken.
    for (std::string team; std::getline(teams, team);) said.insert("People/" + team.substr(team.find('|') + 1));
    for (const auto& [code, name] : Localization::Languages()) {
        const std::filesystem::path file = Files::Content() / "texts" / code / "people.json";
        // A language may do without this file. Once it has one, the file must be complete.
        if (!std::filesystem::exists(file)) continue;
        std::set<std::string> translated;
        const Json texts = Files::ReadJson(file);
        for (const auto& [term, text] : texts.Fields()) translated.insert(term);
        // Equal sets mean both directions: a line without a translation fails, and so does a
        // translation whose English line was changed or removed.
        EXPECT_EQ(translated, said) << name;
    }
}

// Marks are tags such as <sprite=2>, the place {0} for a value, and a blank at the beginning or the end.
TEST_F(Content, TranslationsKeepTheMarksOfTheirTexts) {
    // Joins the marks in the order in which they stand, so a translation must keep their order as
    // well as their number. "Hi {0} " gives "{0} ": the place and the blank at the end count,
    // while the blank in the middle doesn't. The expression is static because building a regex is
    // slow, and this runs for each text of each language.
    const auto marksOf = [](const std::string& text) {
        static const std::regex mark("<[^>]*>|\\{0\\}|^ | $");
        std::string marks;
        for (std::sregex_iterator at(text.begin(), text.end(), mark), end; at != end; ++at) marks += at->str();
        return marks;
    };
    for (const auto& [code, name] : Localization::Languages()) {
        // Find is to give the English text below, whichever language the loop has reached.
        Localization::SetLanguage("en");
        // List gives paths below the content folder without their extension, which is why ".json"
        // is added when the file is read.
        for (const std::string& file : Files::List("texts/" + code)) {
            const Json texts = Files::ReadJson(Files::Content() / (file + ".json"));
            for (const auto& [term, text] : texts.Fields()) {
                const auto english = Localization::Find(term);
                // A term that has no English text can't be compared and is passed over. The lines
                // of people.json may be such terms, as there the term itself carries the English
                // words.
                if (english) EXPECT_EQ(marksOf(text.AsString()), marksOf(*english)) << file << ": " << term;
            }
        }
    }
}

TEST_F(Content, EveryChestOpensAndOffersAChoice) {
    const DropGenerator generator;
    for (const ChestAssetData& chest : MasterCatalog::AllChests()) {
        SCOPED_TRACE(chest.Id);
        ExpectReadable(chest.Name());
        ExpectText(std::string(Constants::CHEST_DESCRIPTION_PATH) + chest.Id);
        for (const DropCardStack& stack : chest.PredeterminedCardStacks) {
            EXPECT_NE(MasterCatalog::FindCard(stack.CardId), nullptr) << stack.CardId;
            EXPECT_GT(stack.CardAmount, 0);
        }
        // What a chest holds can differ each time, so it is opened 50 times and the poorest result
        // counts. If the openings give cards of 3, 2 and 4 cars, 2 remains. The 100 is just a
        // start that the first opening is expected to undercut.
        std::size_t fewestCars = 100;
        for (int opened = 0; opened < 50; ++opened) {
            std::set<std::string> cars;
            for (const DropCardStack& stack : generator.GenerateChestContent(chest)) {
                EXPECT_GT(stack.CardAmount, 0);
                // Cards for VIP players are left out, because the choice has to be there for
                // everybody else, too. The set counts a car once, even if several stacks hold its
                // cards.
                if (stack.Type == CarPartType::Car && !stack.OnlyForVIP) cars.insert(stack.CardId);
            }
            fewestCars = std::min(fewestCars, cars.size());
            for (const CurrencyDrop& drop : generator.GetCurrencyDrops(chest)) EXPECT_GE(drop.Amount, 0);
        }
        // With cards of two cars, the player chooses which car to build up. A bundle may hold cards of a single one.
        const bool offersChoice = chest.ChestType != ChestTypes::Bundle;
        EXPECT_GE(fewestCars, offersChoice ? 2u : 1u);
    }
    // The code names these chests.
    for (const char* id : {"fcDaily", "dcSilver", "dcGold", "pcLarge", "pcHuge", "tc1"})
        EXPECT_TRUE(MasterCatalog::ChestExists(id)) << id;
}

TEST_F(Content, SimpleChestsNeverRunOutOfCards) {
    for (const ChestAssetData& chest : MasterCatalog::AllChests()) {
        if (chest.DropLogic != ChestDropLogic::Simple || chest.DropFocus == ChestDropFocus::Cosmetic) continue;
        EXPECT_GT(chest.Gold, 0) << chest.Id << " can't be opened without coins in it";
        int mostDrawn = 0;  // MaxCards itself is never drawn
        // Adds up the worst case of both lists. A stack from 2 to 6 counts 5, and one from 3 to 3
        // counts 3, since std::max keeps MinCards when MaxCards - 1 falls below it. Together that
        // is 8, so the chest needs at least 9 cards in total to have one left for the common ones.
        for (const auto* stacks : {&chest.Stacks, &chest.CosmeticStacks})
            for (const Stack& stack : *stacks) mostDrawn += std::max(stack.MinCards, stack.MaxCards - 1);
        EXPECT_LT(mostDrawn, chest.CardsInTotal) << chest.Id << " may have no room left for common cards";
    }
}

TEST_F(Content, EveryLeagueCanBeRaced) {
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
        SCOPED_TRACE(league.Id);
        ExpectReadable(league.Name());
        ExpectText("Career/League/Full Name/", league.Id);
        ExpectStatistic(league.StatId, league.Id);
        if (league.LeagueAvailability != LeagueAvailability::Open) ExpectText("Career/League/Promise/", league.Id);
        // The next line follows this pointer, so the test has to stop here if it is null. The
        // leagues after this one then stay unchecked until it is mended.
        ASSERT_NE(league.DefaultLeagueBuild.Car, nullptr);
        const CardAssetData* car = league.DefaultLeagueBuild.Car->BaseData();
        ASSERT_NE(car, nullptr) << "DefaultLeagueBuild names the unknown car " << league.DefaultLeagueBuild.Car->Id;
        EXPECT_TRUE(std::ranges::count(GameConfig::RewardTrackConfig, league.Id, &RewardTrackDTO::Id))
            << "no medal track";
        // The rules above hold for announced leagues as well. Those below need cars and cups,
        // which such a league may not have yet.
        if (league.LeagueAvailability == LeagueAvailability::ComingSoon) continue;
        EXPECT_TRUE(league.CarsInLeague);
        EXPECT_EQ(car->League, &league) << "DefaultLeagueBuild names a car of another league: " << car->Id;
        const auto cups = GameConfig::Cups.Cups.find(league.Id);
        ASSERT_NE(cups, GameConfig::Cups.Cups.end());
        // Exactly 0 is looked for. A negative requirement, as the first two cups of "street" have,
        // doesn't make a cup for beginners in this sense.
        EXPECT_TRUE(std::ranges::count(cups->second, 0, &CupConfigDTO::RankRequirement)) << "no cup for beginners";
        if (league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked)
            EXPECT_NE(league.LeagueUnlockChest, nullptr);
    }
}

TEST_F(Content, EveryCupLeadsToItsTracks) {
    // The set lies outside both loops, so a cup's id must be unique among the cups of all leagues,
    // not just within its own.
    std::set<std::string> ids;
    for (const auto& [league, cups] : GameConfig::Cups.Cups) {
        EXPECT_TRUE(IsLeague(league)) << "no league has the cups of " << league;
        for (const CupConfigDTO& cup : cups) {
            EXPECT_TRUE(ids.insert(cup.CupId).second) << cup.CupId << " twice";
            EXPECT_FALSE(cup.Tracks.empty()) << cup.CupId;
            for (const CupTrackConfigDTO& track : cup.Tracks) {
                // GetTrack reports an unknown id by throwing. Caught here, it becomes a failure
                // that names the cup, and the remaining tracks are still checked.
                EXPECT_NO_THROW(MasterCatalog::GetTrack(track.Id)) << cup.CupId << ": " << track.Id;
                EXPECT_GT(track.Laps, 0) << cup.CupId;
            }
        }
    }
    const std::vector<CupConfigDTO>& street = GameConfig::Cups.Cups.at("street");
    // Two entries are the versions of the first cup that are checked below, and at least one more
    // has to follow them. The order of the list matters, as the versions are found by their
    // positions 0 and 1.
    ASSERT_GE(street.size(), 3u);
    // There are two versions of a new player's first cup. Each player gets one of them.
    for (const std::size_t version : {0u, 1u}) {
        EXPECT_EQ(street[version].Tracks.size(), 3u) << "a new player's first cup has three races";
        EXPECT_LT(street[version].RankRequirement, 0) << "the cup would come again later";
    }
    const auto open = std::ranges::count_if(
        MasterCatalog::AllTracks(), [](const TrackAssetData& track) { return track.league != League::Tutorial; });
    EXPECT_GE(open, 2) << "friends race on another track each time";
}

// The track editor lists the looks by these names.
TEST_F(Content, EveryLookHasItsNameInEachLanguage) {
    const std::vector<std::string> looks = Files::List("themes/looks");
    // With an empty list, the loops below would check nothing and the test would pass, for example
    // after the folder was renamed.
    ASSERT_FALSE(looks.empty());
    for (const auto& [code, name] : Localization::Languages()) {
        const Json texts = Files::ReadJson(Files::Content() / "texts" / code / "editor.json");
        for (const std::string& look : looks) {
            // filename drops the folders, so a look in "themes/looks/desert" needs the term
            // "Editor/Place/desert".
            const std::string term = "Editor/Place/" + std::filesystem::path(look).filename().string();
            EXPECT_FALSE(texts[term].AsString().empty()) << name << " lacks " << term;
        }
    }
}

// Everything that a track's file names is there: its look, its blocks and its objects.
TEST_F(Content, EveryTrackIsBuiltWithoutAComplaint) {
    Application::SetHeadless(true);
    for (const TrackAssetData& track : MasterCatalog::AllTracks()) {
        // The listener refers to the track of this round, so it must be replaced again before the
        // loop moves on. Otherwise a later message would reach for a variable that is gone.
        const LogListener before = SetLogListener([&](LogLevel level, std::string_view text) {
            if (level != LogLevel::Info) ADD_FAILURE() << "tracks/" << track.Id << ".json: " << text;
        });
        EXPECT_TRUE(LoadTrack(track.Id, ObjectMode::Preview)) << track.Id;
        SetLogListener(before);
        // The world and the physics are shared by the whole process. Without clearing both, the
        // next track would be built into the remains of this one.
        World::Instance().Clear();
        Physics::Reset();
    }
}

TEST_F(Content, RewardTracksPayAndNeverLoopForFree) {
    // Sorted by id, so that NextTrackId can be followed. If two tracks had the same id, only the
    // later one would be kept; IdsAreUnique reports that.
    std::map<std::string, const RewardTrackDTO*> tracks;
    for (const RewardTrackDTO& track : GameConfig::RewardTrackConfig) tracks[track.Id] = &track;
    ASSERT_FALSE(tracks.empty());
    EXPECT_EQ(GameConfig::RewardTrackConfig.front().Id, "rt_career#1")
        << "the search for the career's next reward starts at the top";
    EXPECT_TRUE(tracks.contains("rt_login#0") && tracks.contains("rt_login_vip#0")) << "new players begin with these";
    for (const auto& [id, track] : tracks) {
        SCOPED_TRACE(id);
        // The two lists run side by side, a requirement and its reward at the same position, so
        // they must be equally long.
        EXPECT_EQ(track->UnlockRequirements.size(), track->TrackRewards.size());
        EXPECT_FALSE(track->TrackRewards.empty());
        // less_equal makes the check strict, because a neighbour that is equal counts as out of
        // order: 10, 20, 30 passes, and 10, 20, 20 fails. Two rewards can't share a requirement.
        EXPECT_TRUE(std::ranges::is_sorted(track->UnlockRequirements, std::ranges::less_equal())) << "not rising";
        ExpectAllGrantable(track->TrackRewards, id);
        if (!track->NextTrackId.empty()) EXPECT_TRUE(tracks.contains(track->NextTrackId)) << track->NextTrackId;
        // Tracks of other types may start over, so the rules below are for the career alone.
        if (track->TrackType != RewardTrackType::Career) continue;
        // A track that names no successor or itself has the same requirements again, and trophies
        // that met them once would meet them again. Its first requirement must therefore lie out
        // of reach. Any other track has to hand over to higher ones: after a last requirement of
        // 500, the next track may begin at 501 but not at 500.
        const bool startsOver = track->NextTrackId.empty() || track->NextTrackId == id;
        if (startsOver)
            EXPECT_GE(track->UnlockRequirements.front(), 1'000'000'000)
                << "players could reach these rewards, and claim them again and again";
        else
            EXPECT_GT(tracks.at(track->NextTrackId)->UnlockRequirements.front(), track->UnlockRequirements.back());
    }
}

TEST_F(Content, RulesAddUp) {
    EXPECT_EQ(Gval::trophyRankLimits.at(0), 0) << "a car without trophies has the first rank";
    EXPECT_TRUE(std::ranges::is_sorted(Gval::trophyRankLimits, std::ranges::less_equal()));
    // These tables have one entry for each step between two levels, so there is one less than
    // there are levels: with 10 levels, 9 entries. The tables in CardTablesReachTheTopLevel are
    // counted differently, from level 0 on.
    EXPECT_EQ(Gval::cardsToLevelUpCar.size() + 1, static_cast<std::size_t>(Gval::carMaxLevel));
    EXPECT_EQ(Gval::costToLevelUpCar.size() + 1, static_cast<std::size_t>(Gval::carMaxLevel));
    // Without less_equal, equal neighbours are allowed: two steps may ask for the same number of
    // cards, but a later one never for fewer.
    EXPECT_TRUE(std::ranges::is_sorted(Gval::cardsToLevelUpCar));
    EXPECT_TRUE(std::ranges::is_sorted(Gval::costToLevelUpCar));
    EXPECT_FALSE(Gval::chestPointsByPosition.empty());
    // Here the values fall or stay the same, so a better position never earns fewer points than a
    // worse one.
    EXPECT_TRUE(std::ranges::is_sorted(Gval::chestPointsByPosition, std::greater()));
    // Dividing an integer by 0 is undefined in C++, so none of these may be 0, and a negative
    // value makes no sense for them either.
    for (const int divisor : {Gval::chestPointsPerSilverChest, Gval::silverChestOpensPerGoldChest,
                              Gval::chestPointsGenerationInterval, Gval::leagueChestCycleTime})
        EXPECT_GT(divisor, 0);
}

TEST_F(Content, CardTablesReachTheTopLevel) {
    const CardStackUpgradeDTO& upgrades = GameConfig::CardStackUpgrade;
    ASSERT_EQ(upgrades.LevelsPerCardRarity.MaxLevel.size(), std::size_t{RarityCount});
    for (const int top : upgrades.LevelsPerCardRarity.MaxLevel) EXPECT_EQ(top, Gval::carMaxLevel);
    // Gives pointers to the four lists, not copies. They stay valid as long as the table does, and
    // the tables used here belong to GameConfig.
    const auto byRarity = [](const CardStackRequirementDTO& table) {
        return std::vector{&table.Common, &table.Rare, &table.Epic, &table.Legendary};
    };
    const int entries = Gval::carMaxLevel + 1;  // one for each level, from 0 on
    for (const auto* prices : byRarity(upgrades.CoinsRequiredToUpgrade)) {
        // The test must stop at a short list, because the loop below reads it by index. With a top
        // level of 10, a list needs 11 entries, and the loop compares the entries 0 to 9 with
        // their neighbours. The last one only has to be there.
        ASSERT_GE(static_cast<int>(prices->size()), entries);
        // Nobody ever pays the top level's entry, so it needn't be higher than the one before.
        for (std::size_t level = 1; level < static_cast<std::size_t>(Gval::carMaxLevel); ++level)
            EXPECT_GT((*prices)[level], (*prices)[level - 1]) << "level " << level;
    }
    for (const auto* gains : byRarity(upgrades.XPGainedFromCardUpgrade))
        EXPECT_GE(static_cast<int>(gains->size()), entries);
    // The sums of XP must rise strictly, or a level would have no span of its own: 0, 50, 120
    // passes, while 0, 50, 50 fails. They have to begin with 0, so that a player without any XP
    // has a level, too.
    EXPECT_TRUE(std::ranges::is_sorted(upgrades.CumulativeXPtoPlayerLevel, std::ranges::less_equal()));
    ASSERT_GE(upgrades.CumulativeXPtoPlayerLevel.size(), 2u);
    EXPECT_EQ(upgrades.CumulativeXPtoPlayerLevel.front(), 0);
}

TEST_F(Content, LimitsAndDivisorsMakeSense) {
    const BuildGeneralDTO& builds = GameConfig::BuildGeneral;
    EXPECT_LT(builds.BuildAttributeMinimum, builds.BuildAttributeMaximum);
    EXPECT_GT(builds.CardAttributeAbsoluteMaximum, 0);
    // If a build can reach 100 in one attribute, for example, the highest sum has to be 400.
    // Whoever changes one of the two limits must change the other with it.
    EXPECT_EQ(builds.CardAttributeAbsoluteMaximum, 4 * builds.BuildAttributeMaximum)
        << "cards and builds have the same highest sum of four attributes";
    EXPECT_TRUE(std::ranges::is_sorted(builds.CardAttributeTierMaximumValues, std::ranges::less_equal()));
    // Each tier has a limit in one list and a percentage in the other, at the same position.
    EXPECT_EQ(builds.CardAttributeTierMaximumValues.size(), builds.CardAttributeTierPercentages.size());
    EXPECT_GT(GameConfig::LootBoxGeneralConfig.BuyoutTimeStepBaseValue, 0);
    EXPECT_GT(GameConfig::LeagueCalculatorConfig.LeagueTierAmount, 0);
    EXPECT_GE(GameConfig::LeagueCalculatorConfig.LeagueClimbRequisites.size(), 19u) << "the career has 19 tiers";
    EXPECT_GT(GameConfig::CarPartValueCalculatorConfig.PartLevelUpExp, 0);
    EXPECT_FALSE(GameConfig::CarPartValueCalculatorConfig.PredeterminedLevelExpRequirements.empty());
}

TEST_F(Content, TheEconomysTablesAreWhole) {
    const EconomyDTO& economy = GameConfig::Economy;
    EXPECT_EQ(economy.GeneralRarityWeights.size(), std::size_t{RarityCount});
    EXPECT_GT(economy.GemToCoinRatio, 0);
    EXPECT_GT(economy.GeneralChestCardAmountMultiplier, 0);
    EXPECT_GT(economy.VIPChestCardAmountMultiplier, 0);
    EXPECT_GT(economy.TicketGainTime, 0);
    const std::size_t tiers = GameConfig::EventTierCalculatorConfig.TierDistributionPercentages.size();
    for (const auto* prizes : {&economy.DailyRaceEventRewards, &economy.VipDailyRaceEventRewards}) {
        EXPECT_EQ(prizes->size(), tiers) << "event rewards: one for each tier";
        for (std::size_t i = 1; i < prizes->size(); ++i) {
            // A row passes if it pays less of what the row above pays, or if its id appears for
            // the first time. Two chests, one such chest, 500 coins and 300 coins are in order.
            // 300 coins before 500 fail, and so does a chest that follows coins, even if it is
            // new.
            const RewardDataDTO &better = (*prizes)[i - 1], &prize = (*prizes)[i];
            const auto firstOfItsKind = std::ranges::find(*prizes, prize.Id, &RewardDataDTO::Id);
            const bool isLessOfTheSame = better.Id == prize.Id && prize.Amount < better.Amount;
            // find stops at the first row with this id. Comparing addresses tells whether that is
            // this very row, which comparing the contents couldn't if two rows were alike.
            const bool isSomethingNew = &*firstOfItsKind == &prize;
            const bool isChestAfterCoins =
                better.RewardType == RewardType::Currency && prize.RewardType != RewardType::Currency;
            EXPECT_TRUE((isLessOfTheSame || isSomethingNew) && !isChestAfterCoins)
                << "event rewards: the best comes first, but row " << i + 1 << " is better than the one above it";
        }
    }
    // There has to be at least one icon more than there are tiers: five tiers need six icons.
    EXPECT_GT(MasterCatalog::SpriteCatalog().PlacementIcons.size(), tiers) << "the first icon is for no tier";
    EXPECT_GE(MasterCatalog::SpriteCatalog().BoardTierIcons.size(), economy.TeamBoardTaskRewardByTier.size());
    EXPECT_EQ(economy.TeamBoardTaskRewardByTier.size(), economy.TeamBoardClearRewardByTier.size());
    ExpectAllGrantable(economy.DailyRaceEventRewards, "event");
    ExpectAllGrantable(economy.VipDailyRaceEventRewards, "VIP event");
    ExpectAllGrantable(economy.TeamBoardTaskRewardByTier, "team task");
    for (const RewardDataDTO& reward : economy.TeamBoardClearRewardByTier)
        EXPECT_EQ(reward.RewardType, RewardType::Chest);
    EXPECT_FALSE(GameConfig::RewardsGeneralConfig.BonusOfferRewards.empty());
    ExpectAllGrantable(GameConfig::RewardsGeneralConfig.BonusOfferRewards, "bonus offer");
    for (const auto* list : {&GameConfig::ChestCycle.ChestList, &GameConfig::ChestCycle.TutorialChestList,
                             &GameConfig::ChestCycle.SpecialChestList, &GameConfig::ChestCycle.VIPChestList}) {
        EXPECT_GE(list->size(), 2u) << "chests take turns";
        for (const std::string& id : *list) EXPECT_TRUE(MasterCatalog::ChestExists(id)) << id;
    }
}

TEST_F(Content, EveryLeagueHasADifficulty) {
    // An entry without an id is for all leagues.
    const auto& values = GameConfig::CupScoreConfig.LeagueDifficultyChangeValues;
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        EXPECT_TRUE(std::ranges::any_of(values, [&](auto& each) { return each.Id.empty() || each.Id == league.Id; }));
}

TEST_F(Content, TheShopSellsWhatExists) {
    ASSERT_FALSE(GameConfig::Shop.ProductSets.empty());
    // The first set is taken for the daily deals, so another set mustn't be put before it.
    const auto& daily = GameConfig::Shop.ProductSets.front().Products;
    EXPECT_TRUE(std::ranges::count(daily, "AD", &StoreProductDTO::BuyCurrencyId)) << "the daily deals come with a gift";
    ExpectDifferentIds(GameConfig::Shop.ProductSets, "product set");
    for (const StoreProductSetDTO& set : GameConfig::Shop.ProductSets) {
        ExpectText(std::string(Constants::SHOP_TITLE_PATH) + set.Description);
        for (const StoreProductDTO& product : set.Products) {
            SCOPED_TRACE(set.Id + "/" + product.ProductId);
            const auto type = static_cast<ProductType>(product.ProductType);
            EXPECT_TRUE(IsCurrency(product.BuyCurrencyId) || product.BuyCurrencyId == "AD");
            // The two conditions have to agree, which rules out both mistakes: an advertisement
            // that has a price as well, and a product that costs 0 of a real currency.
            EXPECT_EQ(product.BuyCurrencyId == "AD", product.Price == 0);
            EXPECT_NE(product.Stock, 0);
            EXPECT_GT(product.StackSize, 0);
            if (!product.Tag.empty()) ExpectText(product.Tag);
            if (type == ProductType::Chest) EXPECT_TRUE(MasterCatalog::ChestExists(product.ProductId));
            if (type == ProductType::Coins) ExpectText("Menu/Shop/Coin Packs/" + product.Description);
            if (type == ProductType::Tickets) ExpectText("Menu/Shop/Ticket Packs/" + product.Description);
            if (type == ProductType::Coins || type == ProductType::Tickets || type == ProductType::AdCurrencyGain)
                EXPECT_TRUE(IsCurrency(product.ProductId));
            // A player who lacks coins can pay with gems instead, at this rate. Buying coins mustn't cost more.
            const double gemsPerCoin = GameConfig::Economy.GemToCoinRatio;
            // At 0.1 gems for a coin, a pack of 1000 coins is worth 100 gems. A price of 100 or
            // less passes, and 120 fails, because paying with gems directly would then be cheaper.
            if (type == ProductType::Coins) EXPECT_GE(product.StackSize * gemsPerCoin, product.Price);
        }
    }
    // This is a position in Stores, so that list needs at least two entries, and their order
    // matters.
    constexpr std::size_t ourStore = 1;
    ASSERT_GT(GameConfig::IAPStoreConfigurations.Stores.size(), ourStore);
    for (const std::string& id : GameConfig::IAPStoreConfigurations.Stores[ourStore].ProductIds)
        EXPECT_TRUE(std::ranges::count(GameConfig::IAPProductsCatalog.Products, id, &IAPProductDTO::ConsumableID))
            << id;
    for (const IapAssetData& visual : MasterCatalog::SpriteCatalog().IapVisualDatas) ExpectText(visual.LocalisationKey);
}

TEST_F(Content, ObjectivesAndTasksCountSomething) {
    const DailyObjectiveCatalog& catalog = MasterCatalog::DailyObjectiveCatalog();
    // These are the fields of LeagueStat. A SubStatId has to be one of them, while a StatId of an
    // objective has to be in the fixture's statistics. A task may name either.
    std::set<std::string> counters;
    for (const FieldInfo& field : TypeOf<LeagueStat>().Fields) counters.insert(field.Name);
    for (const auto& turns : catalog.TakingTurns) ASSERT_FALSE(turns.empty());
    // This is a copy, so the two other lists can be added to it without changing the catalog.
    auto all = catalog.TakingTurns;
    all.push_back(catalog.ActiveDailyObjectiveAssets);
    all.push_back(catalog.BonusDailyObjectiveAssets);
    // Each day shows objectives from several lists. An objective in two lists could be there twice on one day.
    std::map<std::string, std::size_t> listOf;
    for (std::size_t list = 0; list < all.size(); ++list) {
        for (const DailyObjectiveAsset& asset : all[list]) {
            const std::string& id = asset.DailyObjectiveTrackId();
            // emplace keeps the number of the list in which an id was seen first. If an id is in
            // list 0 and again in list 2, it still returns 0, which isn't 2, and the test fails.
            EXPECT_EQ(listOf.emplace(id, list).first->second, list) << id << " is in two lists";
            ExpectStatistic(asset.StatId, id);
            if (!asset.SubStatId.empty()) EXPECT_TRUE(counters.contains(asset.SubStatId)) << asset.SubStatId;
            EXPECT_GT(asset.UnlockRequirement, 0) << id;
            ExpectText("Menu/Objectives/Descriptions/" + id);
            const std::string text = asset.ObjectiveDescription();
            const bool tellsHowMuch = text.find(ToMoneyFormat(asset.UnlockRequirement)) != text.npos;
            // The text has to show the number exactly when it is above 1. An objective that asks
            // for a single thing has to say so without the number, as in "Win a race".
            EXPECT_EQ(tellsHowMuch, asset.UnlockRequirement > 1) << text;
            for (const RewardDataDTO& reward : asset.Rewards) {
                ExpectGrantable(reward, id);
                EXPECT_EQ(reward.RewardType, RewardType::Currency) << id;
            }
        }
    }
    std::set<std::string> stats;
    for (const TaskAssetData& task : MasterCatalog::AllTasks()) {
        ExpectText(Constants::TASK_DESCRIPTION_PATH, task.Id);
        EXPECT_TRUE(counters.contains(task.StatId) || _statistics.contains(task.StatId)) << task.Id;
        // Two tasks with the same statistic would always advance together, as if they were one.
        EXPECT_TRUE(stats.insert(task.StatId).second) << task.StatId << " has two tasks";
    }
}

// Objectives that are there every day don't count here. None of the others comes again tomorrow, and at most two thirds
// of them come again together on one later day.
TEST_F(Content, ADaysObjectivesDontComeAgainSoon) {
    const DailyObjectiveCatalog& catalog = MasterCatalog::DailyObjectiveCatalog();
    // Each of the 60 days is compared with the 20 after it, so the last day that is asked for is
    // 59 + 20 = 79.
    constexpr std::int64_t days = 60, soon = 20;
    // OfDayUntil takes seconds, and a day has 86400 of them: day 2 is asked for as 172800.
    // Objectives are compared by the text that players read, so two with different ids but the
    // same words count as a repetition. Those of every day are taken out at the end.
    const auto objectivesOf = [&](std::int64_t day) {
        std::set<std::string> texts;
        for (const DailyObjectiveAsset* asset : catalog.OfDayUntil(day * 86400))
            texts.insert(asset->ObjectiveDescription());
        for (const DailyObjectiveAsset& always : catalog.ActiveDailyObjectiveAssets)
            texts.erase(always.ObjectiveDescription());
        return texts;
    };
    for (std::int64_t day = 0; day < days; ++day) {
        const std::set<std::string> today = objectivesOf(day);
        for (std::int64_t later = 1; later <= soon; ++later) {
            std::size_t repeated = 0;
            for (const std::string& text : objectivesOf(day + later)) repeated += today.contains(text);
            const bool isTomorrow = later == 1;
            // Whole numbers round down here: of four objectives, 4 * 2 / 3 = 2 may come back
            // together on a later day. The sum in repeated grows by 1 for each text that today has
            // as well.
            EXPECT_LE(repeated, isTomorrow ? 0 : today.size() * 2 / 3) << "day " << day << " and " << later << " later";
        }
    }
}

// An advertisement for a car that doesn't exist is left out of All().
TEST_F(Content, EveryAdvertisedCarExists) {
    // Each file in the folder has to give one advertisement, so a lower count reveals that one was
    // dropped.
    EXPECT_EQ(TransitionScreenAd::All().size(), Files::List("advertisements").size());
}

TEST_F(Content, ThereAreEnoughOpponents) {
    Random random(1);
    constexpr int Wanted = 24;  // a full group of rivals
    const std::vector<std::string> names = MasterCatalog::GetOpponentNames(Wanted, random);
    // The set drops names that occur twice: 24 names with one repeated leave 23 and fail. Fewer
    // names than were asked for fail in the same way.
    EXPECT_EQ(std::set(names.begin(), names.end()).size(), std::size_t{Wanted});
}

// Goes down through lists and records until it meets strings, and looks up each as a picture. The
// place is the name of the nearest field above, so the elements of a list are reported under the
// list's name. An empty string is allowed and means that there is no picture.
void CheckPictures(const Json& json, const std::string& place) {
    for (const Json& item : json.Items()) CheckPictures(item, place);
    for (const auto& [name, value] : json.Fields()) CheckPictures(value, name);
    if (json.IsString() && !json.AsString().empty()) EXPECT_TRUE(engine::Sprite::Find(json.AsString())) << place;
}

TEST_F(Content, EveryPictureExists) {
    // What is neither a record nor a colour in this catalog is the name of a picture.
    Json sprites = ToJson(MasterCatalog::SpriteCatalog());
    // These two hold records with other texts besides their pictures, which would be taken for
    // names of pictures. Their sprites are checked one by one below.
    for (const char* list : {"RankAssets", "IapVisualDatas"}) sprites.Remove(list);
    // The loop runs over a copy, because Remove changes the very object whose fields are being
    // visited.
    const Json all = sprites;
    for (const auto& [name, value] : all.Fields())
        if (name.find("Color") != std::string::npos) sprites.Remove(name);
    CheckPictures(sprites, "");
    // Both namespaces have a Sprite: the one from vexa is what the entries of the catalog hold,
    // and the one from engine looks up the picture for it.
    const auto expectSprite = [](const vexa::Sprite& sprite, const std::string& owner) {
        EXPECT_TRUE(engine::Sprite::Find(sprite)) << owner << " shows " << sprite;
    };
    for (const RankAssetData& rank : MasterCatalog::SpriteCatalog().RankAssets)
        expectSprite(rank.BaseSprite, rank.Name());
    for (const IapAssetData& visual : MasterCatalog::SpriteCatalog().IapVisualDatas)
        expectSprite(visual.Icon, visual.Id);
    for (const CarValues* car : MasterCatalog::AllCars()) expectSprite(car->CardIcon, car->Id);
    for (const CarPartAssetData* part : MasterCatalog::AllParts()) expectSprite(part->CardIcon, part->Id);
    for (const ChestAssetData& chest : MasterCatalog::AllChests()) expectSprite(chest.Icon, chest.Id);
    for (const TaskAssetData& task : MasterCatalog::AllTasks()) expectSprite(task.TaskIcon, task.Id);
    for (const ColorAssetData& paint : MasterCatalog::CustomizationCatalog().AllColors)
        expectSprite(paint.CardIcon, paint.Id);
    for (const RacingLeague& league : MasterCatalog::AllLeagues()) {
        expectSprite(league.IconInLeagueSelect, league.Id);
        expectSprite(league.LeagueChestIcon, league.Id);
    }
    for (int i = 0; i < RarityCount; ++i) {
        const Rarity& rarity = MasterCatalog::GetRarity(static_cast<RarityId>(i));
        for (const vexa::Sprite& sprite : {rarity.Stars, rarity.CardIcon, rarity.CardIconMystery, rarity.CardBackside})
            expectSprite(sprite, rarity.Name());
    }
}

TEST_F(Content, SharedPicturesAreThere) {
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    EXPECT_FALSE(sprites.Avatars.empty() || sprites.FlagSprites.empty() || sprites.TeamEmblems.empty());
    EXPECT_GE(sprites.ButtonBackgrounds.size(), 4u) << "blue, orange, green and red";
    EXPECT_GE(sprites.NumeralSprites.size(), 5u) << "ranks have the numbers 1 to 5";
    // Each limit begins a rank, and each rank needs its name and its picture. More assets than
    // limits do no harm.
    EXPECT_GE(sprites.RankAssets.size(), Gval::trophyRankLimits.size());
    for (const RankAssetData& rank : sprites.RankAssets) ExpectReadable(rank.Name());
}

}  // namespace
}  // namespace vexa
