/*
 * Writes settings, secrets and a JSON file to the data folder, then damages or removes what is on
 * disk and checks what a fresh read returns. Reload drops what is held in memory, so later answers
 * must come from the disk. A second copy of the content stands in when the file itself is lost or
 * unreadable.
 */
#include "engine/base/Preferences.h"

#include <gtest/gtest.h>

#include <filesystem>
#include <fstream>

#include "engine/base/CopiedFile.h"
#include "engine/base/Files.h"
#include "engine/base/Log.h"

using namespace engine;

TEST(PreferencesTest, SurviveARestart) {
    Preferences::Set("Music", 1);
    Preferences::Set("Name", "Ada");
    Preferences::SetSecret("PASSWORD", "hush");
    Preferences::Save();
    Preferences::Reload();
    EXPECT_EQ(Preferences::GetInt("Music"), 1);
    EXPECT_EQ(Preferences::GetString("Name"), "Ada");
    EXPECT_EQ(Preferences::GetSecret("PASSWORD"), "hush");
    // Secrets are kept apart from the other settings, in a file that only its owner may read and
    // write.
    EXPECT_FALSE(Preferences::Has("PASSWORD"));
    EXPECT_EQ(std::filesystem::status(Files::Data() / "secrets.json").permissions(),
              std::filesystem::perms::owner_read | std::filesystem::perms::owner_write);
}

TEST(PreferencesTest, ADamagedFileWithoutACopyIsNamedAndKept) {
    // There is no copy yet, because each test begins with an empty data folder.
    std::ofstream(Files::Data() / "preferences.json") << "{\"Music\": 1,\n \"Na";
    Preferences::Reload();
    std::string message;
    // The listener is set after Reload, so the test counts on the file being read at the first
    // question. The earlier listener is put back while message still lives, because the lambda
    // refers to it.
    const LogListener earlier = SetLogListener([&](LogLevel level, std::string_view text) {
        if (level == LogLevel::Error) message = text;
    });
    EXPECT_EQ(Preferences::GetInt("Music", 5), 5);
    SetLogListener(earlier);
    EXPECT_NE(message.find("preferences.json: line 2"), std::string::npos) << message;
    EXPECT_TRUE(std::filesystem::exists(Files::Data() / "preferences.json.damaged"));
}

TEST(CopiedFileTest, AFailedWriteIsNeverReadLater) {
    const std::filesystem::path file = Files::Data() / "books.json";
    const CopiedFile books(file);
    // Write makes the copy first, then the file. A folder with this name lets it make only the copy.
    const std::filesystem::path obstacle = file.string() + ".next";
    std::filesystem::create_directories(obstacle);
    EXPECT_FALSE(books.Write(R"({"Sold":1})"));
    EXPECT_TRUE(books.Read(&Json::IsObject).Value.IsNull()) << "the copy is deleted again";
    std::filesystem::remove_all(obstacle);
    EXPECT_TRUE(books.Write(R"({"Sold":2})"));
    std::filesystem::create_directories(obstacle);
    EXPECT_FALSE(books.Write(R"({"Sold":3})"));
    std::filesystem::remove(file);
    // With the file gone, the answer can come only from the copy. A 3 would mean that a write
    // which reported failure had come through.
    EXPECT_EQ(books.Read(&Json::IsObject).Value["Sold"].AsInt(), 2) << "the earlier copy is put back";
    std::filesystem::remove_all(obstacle);
}

TEST(PreferencesTest, ACopyStandsInForADamagedOrLostFile) {
    Preferences::Set("PLAYERID", "ada");
    Preferences::Save();
    const std::filesystem::path file = Files::Data() / "preferences.json";
    // Cuts only the file short; the copy that Save made stays whole.
    std::ofstream(file) << "{\"PLAYER";
    Preferences::Reload();
    EXPECT_EQ(Preferences::GetString("PLAYERID"), "ada");
    EXPECT_FALSE(std::filesystem::exists(file)) << "the damaged file is renamed";
    Preferences::Save();
    EXPECT_TRUE(std::filesystem::exists(file)) << "saving writes the file anew, with the values of the copy";
    std::filesystem::remove(file);
    Preferences::Reload();
    EXPECT_EQ(Preferences::GetString("PLAYERID"), "ada");
}
