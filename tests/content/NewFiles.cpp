/*
 * Builds a throwaway content folder out of symlinks, puts new car and track files into it, loads
 * the catalog from there and compares the records and the collected problems. The content folder,
 * the catalog and StatsManager are shared by the whole process, so each test has to leave the
 * first two as it found them.
 */
#include <gtest/gtest.h>

#include <algorithm>

#include "engine/base/Files.h"
#include "engine/ui/Sprite.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/StatsManager.h"

namespace vexa {
namespace {

namespace fs = std::filesystem;

// Each test adds files to a copy of the shipped content.
class NewFiles : public testing::Test {
protected:
    void SetUp() override {
        // Making a symlink fails when its name is taken, so leftovers of an earlier run with the
        // same process number must go first.
        fs::remove_all(_folder);
        for (const auto& entry : fs::recursive_directory_iterator(_shipped))
            if (entry.is_regular_file()) {
                const fs::path copy = _folder / entry.path().lexically_relative(_shipped);
                fs::create_directories(copy.parent_path());
                // The target is made absolute because a relative one would be resolved from the
                // link's own folder, not from the working directory.
                fs::create_symlink(fs::absolute(entry.path()), copy);
            }
        Files::SetContent(_folder);
    }
    void TearDown() override {
        World::Instance().Clear();
        // The content folder is set back before the catalog is loaded, so that later tests in this
        // process get a catalog without the added files.
        Files::SetContent(_shipped);
        Problems problems;
        MasterCatalog::Load("catalog", problems);
        fs::remove_all(_folder);
    }

    Json Shipped(const std::string& file) const { return Files::ReadJson(_shipped / file); }
    // Pass a name that isn't shipped: a shipped name is a link to the original file here.
    void Add(const std::string& file, const Json& json) const { Files::Write(_folder / file, json.Text()); }

private:
    // Read while the fixture is constructed, before SetUp switches the content folder. This relies
    // on the previous test's TearDown having switched it back.
    fs::path _shipped = Files::Content();
    fs::path _folder = fs::temp_directory_path() / ("skidmoor-new-files-" + std::to_string(getpid()));
};

TEST_F(NewFiles, OneFileIsAWholeCar) {
    Json car = Shipped("cars/marlowe.json");
    car.Set("Id", "v_str#77");
    car.Set("Name", "Newcomer");
    car.Remove("StatId");  // so its statistics are kept under its Id
    Add("cars/newcomer.json", car);
    Problems problems;
    MasterCatalog::Load("catalog", problems);
    EXPECT_EQ(problems, Problems());
    ASSERT_TRUE(MasterCatalog::CardExists("v_str#77"));
    const CarValues& values = MasterCatalog::GetCarAssetData("v_str#77");
    EXPECT_EQ(values.Name(), "Newcomer");
    // Compares addresses: the league must list the very record that GetCarAssetData returns, not
    // an equal copy.
    EXPECT_TRUE(std::ranges::count(MasterCatalog::GetLeague("street").CarsInLeague->CarList, &values));
    EXPECT_TRUE(engine::Sprite::Find(values.CardIcon));

    StatsManager& stats = StatsManager::Instance();
    stats.Initialize("", /*dailyObjectives=*/nullptr);
    CarStat driven(values.StatId);
    driven.RacesWon = 3;
    stats.UpdateStat(driven);
    // Reads back its own output, so the 3 wins must survive saving and loading under the key
    // v_str#77.
    stats.Initialize(stats.SerializeJSON(), /*dailyObjectives=*/nullptr);
    EXPECT_EQ(dynamic_cast<CarStat&>(*stats.StatDictionary.at("v_str#77")).RacesWon, 3);
}

TEST_F(NewFiles, OneFileIsAWholeTrack) {
    Json track = Shipped("tracks/forest_1.json");
    track.Set("Id", "forest_77");
    track.Set("TrackName", "New Woods");
    track.Set("DescriptionKey", "forest_77");  // has no translation, so the file's own Description is shown
    Add("tracks/forest_77.json", track);
    Problems problems;
    MasterCatalog::Load("catalog", problems);
    EXPECT_EQ(problems, Problems());
    ASSERT_TRUE(MasterCatalog::TrackExists("forest_77"));
    EXPECT_EQ(MasterCatalog::GetTrack("forest_77").Data().TranslatedName(), "New Woods");
    EXPECT_EQ(MasterCatalog::GetTrack("forest_77").Data().Description(), track["Description"].AsString());
}

TEST_F(NewFiles, WhatIsMissingIsNamed) {
    Json car = Shipped("cars/marlowe.json");
    car.Set("Id", "v_str#77");
    car.Remove("League");
    car.Remove("Body");
    Add("cars/newcomer.json", car);
    car = Shipped("cars/marlowe.json");
    car.Set("Id", "v_str#78");
    car.Set("League", "boats");
    car.Set("Sped", 3);
    Add("cars/other.json", car);
    Problems problems;
    MasterCatalog::Load("catalog", problems);
    // Missing fields share one message and keep the car out. The second car gets two: Sped is
    // reported under its file, boats under its Id.
    EXPECT_EQ(problems,
              (Problems{"cars/newcomer.json is left out; it lacks League, Body",
                        "cars/other.json: there is no field Sped", "v_str#78 names the unknown league boats"}));
}

}  // namespace
}  // namespace vexa
