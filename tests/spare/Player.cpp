/*
 * Covers rules and text formats around the player: versions, packed store items and chests, the
 * order in which chests are handed out, made-up opponents and the triggers of lessons. The first
 * tests need only text. The later ones work on a signed-in player, whose progression the chest
 * rotation reads and changes with each chest it gives. Its end shows in a modifier, a completed
 * statistic or a stored preference, so those tests look at such marks as well as at the chests.
 */
#include <gtest/gtest.h>

#include "engine/base/Preferences.h"
#include "progression/tutorial/TutorialManager.h"
#include "spare/career/DummyOpponentGenerator.h"
#include "spare/player/ChestRotation.h"
#include "spare/player/ChestTexts.h"
#include "spare/player/ItemCompressor.h"
#include "spare/player/VersionSettings.h"
#include "spare/progression/TutorialTrigger.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

TEST(VersionSettings, JudgesVersions) {
    const std::string json = R"({"MinVersion":"1.0","MaxVersion":"1.2"})";
    const VersionSettings settings = VersionSettings::Read(ParseJson(json).Value);
    // Reading and writing have to be exact opposites, down to the order of the fields.
    EXPECT_EQ(settings.Write().Text(), json);
    // In a version, a comma counts as a dot, and letters are ignored.
    const std::pair<const char*, VersionType> cases[] = {
        {"1.2", VersionType::UP_TO_DATE},         {"1.1", VersionType::UPDATE_AVAILABLE},
        {"1.0.5", VersionType::UPDATE_AVAILABLE}, {"1,1", VersionType::UPDATE_AVAILABLE},
        {"1.3", VersionType::UPDATE_REQUIRED},    {"0.9", VersionType::UPDATE_REQUIRED},
        {"", VersionType::UPDATE_REQUIRED},       {"v1.2-beta", VersionType::UP_TO_DATE},
    };
    for (const auto& [version, verdict] : cases) EXPECT_EQ(settings.Validate(version), verdict) << version;
    // Without its letters nothing is left of this version, and that throws, while a version that
    // was empty from the start merely requires an update.
    EXPECT_THROW(settings.Validate("beta"), std::invalid_argument);
}

TEST(ItemCompressor, LeavesFieldsWithoutANumberEmpty) {
    const auto part = ItemCompressor::ParseDailyStoreProductCarPart("3||2");
    EXPECT_EQ(part, (std::array<std::optional<int>, 3>{3, std::nullopt, 2}));
    // The text has three fields for four places. The one that isn't a number and the one that is
    // absent both end up empty, and the number after the bad field still keeps its place.
    const auto boost = ItemCompressor::ParseDailyStoreProductBoostPart("1|x|-4");
    EXPECT_EQ(boost, (std::array<std::optional<int>, 4>{1, std::nullopt, -4, std::nullopt}));
}

TEST(ChestTexts, ChestsAreReadAsTheyWereWritten) {
    const std::vector<LootChestData> chests = {{"silver", ChestTypes::Drop, 0, LootChestStates::Idle},
                                               {"fcDaily", ChestTypes::Free, 1'700'000'000, LootChestStates::Idle}};
    const auto read = ChestTexts::ParseLootBoxDataArray(ChestTexts::CompressLootChests(chests));
    ASSERT_EQ(read.size(), 2u);
    EXPECT_EQ(read[1].ReadyTime, 1'700'000'000);
    // Unlike the store items above, a chest with a word in place of a number is refused as a
    // whole.
    EXPECT_THROW(ChestTexts::ParseLootBoxDataArray({"silver|0|soon|"}), std::invalid_argument);
}

TEST_F(SignedIn, TheRotationGoesOnceAroundFromAnyStartAndThenToTheSpecialList) {
    const std::vector<std::string> list = {"a", "b", "c", "d", "e"};
    ChestListProgressionDTO& position = Player->Progression.ChestListProgression;
    // The rotation starts at any index but 0, and ends at the one before. An end at index 0 is written as 5.
    for (int start = 1; start < 5; ++start) {
        // For a start at 3 the last index is 2, and the chests come as "deabc". For a start at 1
        // the last one is index 0, which is written as 5.
        const int last = start == 1 ? 5 : start - 1;
        position = {start, last};
        std::string ids;
        for (int i = 0; i < 5; ++i) {
            // Checked before each chest, so the modifier may appear only after the fifth one, not
            // during the round.
            EXPECT_FALSE(Player->Progression.HasModifier("SpecialChestRotation"));
            ids += ChestRotation::GetNextChestFromRotation(list).Id;
        }
        // The list is written out twice, so that a round which wraps is still one piece of the
        // text.
        EXPECT_EQ(ids, std::string("abcdeabcde").substr(static_cast<std::size_t>(start), 5));
        EXPECT_TRUE(Player->Progression.HasModifier("SpecialChestRotation"));
        // While the modifier is set, chests are counted against the special list. Once as many
        // have been taken as it has entries, the modifier has to be gone, and the next start can
        // be tested.
        for (std::size_t i = 0; i < GameConfig::ChestCycle.SpecialChestList.size(); ++i)
            ChestRotation::GetNextChestFromRotation(list);
        EXPECT_FALSE(Player->Progression.HasModifier("SpecialChestRotation"));
    }
}

TEST_F(SignedIn, AListOfOneChestIsEnoughForARotation) {
    const std::vector<std::string> one = {"only"};
    // The first chest is also the last of its round, so a single call sets the modifier.
    EXPECT_EQ(ChestRotation::GetNextChestFromRotation(one).Id, "only");
    EXPECT_TRUE(Player->Progression.HasModifier("SpecialChestRotation"));
}

TEST_F(SignedIn, TheTutorialsAreOverForAPlayerWhoseNextChestLiesBeyondTheirList) {
    EXPECT_EQ(ChestRotation::PeekNextChestIdFromRotation(), GameConfig::ChestCycle.TutorialChestList.front());
    EXPECT_FALSE(Preferences::Has("AllTutorialsComplete"));
    Player->Progression.ChestListProgression.Current = 1000;  // beyond the end of any list
    // Peeking hands out no chest, but it does write the preferences checked below. The index lies
    // beyond the ordinary list too, so that one begins at its front.
    EXPECT_EQ(ChestRotation::PeekNextChestIdFromRotation(), GameConfig::ChestCycle.ChestList.front());
    EXPECT_EQ(Preferences::GetInt("AllTutorialsComplete"), 1);
    EXPECT_EQ(Preferences::GetInt("TutorialRacesFinished"), 3)
        << "the three races of the tutorial count as finished, too";
}

TEST_F(SignedIn, TheTutorialListIsGoneThroughOnceInOrder) {
    const std::vector<std::string>& list = GameConfig::ChestCycle.TutorialChestList;
    for (const std::string& id : list) {
        // The statistic must still be unset before each chest, the last one included, so only
        // taking the last chest completes it.
        EXPECT_FALSE(StatsManager::Instance().IsCompleted("TutorialChestCycleComplete"));
        EXPECT_EQ(ChestRotation::GetNextTutorialChestFromRotation(list).Id, id);
    }
    EXPECT_TRUE(StatsManager::Instance().IsCompleted("TutorialChestCycleComplete"));
}

TEST_F(SignedIn, MadeUpOpponentsDriveThePlayersCarInOtherColours) {
    // Made before the builds are assigned, and yet the opponents get the car below, so the
    // generator has to look the builds up when it makes opponents.
    const DummyOpponentGenerator generator(PlayerData::Self);
    auto build = std::make_shared<CarPartBuild>();
    build->Car = std::make_shared<InventoryCarData>("v_str#6", InventoryCarData::CardsToUnlock);
    build->Car->ColorIds = {"a", "b", "c"};
    PlayerData::Self->PlayerBuilds.PlayerCarBuilds = {build};
    for (const auto& opponent : generator.GenerateOpponents(3)) {
        EXPECT_EQ(opponent->PlayerBuilds.ActiveBuild()->Car->Id, "v_str#6");
        EXPECT_NE(opponent->PlayerBuilds.ActiveBuild()->Car->ColorIds, build->Car->ColorIds);
    }
    EXPECT_EQ(build->Car->ColorIds.front(), "a") << "the player's own car keeps its colours";

    const std::string excluded = generator.GenerateRandomName();
    // Names are random, so one try could avoid the excluded name by luck. Many tries make a
    // missing check show up.
    for (int i = 0; i < 300; ++i) EXPECT_NE(generator.GenerateRandomName({excluded}), excluded);
}

TEST_F(SignedIn, ALessonStartsWhenItsTriggerSays) {
    auto& tutorials = Object::Create("Tutorial").Add<TutorialManager>();
    auto& lesson = Object::Create("Lesson").Add<TutorialStage>();
    lesson.Tutorial = Tutorials::Driving;
    lesson.Steps = {&lesson.Owner().Add<TutorialStep>()};
    for (const auto type :
         {TutorialTriggerType::OnEnable, TutorialTriggerType::OnDisable, TutorialTriggerType::OnButtonClick}) {
        Object& screen = Object::Create("Screen");
        auto& trigger = screen.Add<TutorialTrigger>();
        trigger.TriggerType = type;
        // The type and the stage are set only after the trigger was added, so the first action to
        // count is the switching off below.
        trigger.StageToTrigger = &lesson;
        std::vector<bool> hasStarted;  // after each of the three actions below
        const auto note = [&] {
            // The result is noted first and the stage left afterwards. Otherwise a lesson started
            // by one action would still be running at the next and be counted again.
            hasStarted.push_back(tutorials.CurrentStage() == &lesson);
            tutorials.LeaveStage();
        };
        screen.SetActive(false);
        note();
        screen.SetActive(true);
        note();
        trigger.OnButtonClick();
        note();
        // The order is that of the actions: off, on, click. A trigger for OnEnable must therefore
        // give false, true, false.
        EXPECT_EQ(hasStarted,
                  (std::vector{type == TutorialTriggerType::OnDisable, type == TutorialTriggerType::OnEnable,
                               type == TutorialTriggerType::OnButtonClick}));
    }
}

}  // namespace
}  // namespace vexa
