/*
 * Checks the stored form of a track, and the local service that keeps tracks as files. The first
 * tests turn a TrackData into JSON text and back without touching the disk. The fixture's tests
 * save through the service, then write, age or cut files in the data folder themselves and see
 * what a later load makes of them. Results come through callbacks that fill local variables, so
 * the service must call them before it returns.
 */
#include <gtest/gtest.h>

#include "engine/base/Files.h"
#include "gamedata/tracks/TrackData.h"
#include "track/records/TrackServiceLocal.h"

namespace vexa {

TEST(TrackData, StartsEmptyAndSurvivesStorage) {
    TrackData track;
    track.TrackSegmentDatas.emplace_back().GridPosition = Vector3{1, 2.5f, -3};
    track.TrackSegmentDatas[0].SetEndTwist(-1);
    const auto copy = ReadTrackData(WriteTrackData(track));
    ASSERT_TRUE(copy);
    EXPECT_TRUE(Same(track, *copy));
    EXPECT_EQ(copy->Laps, 3);
    EXPECT_EQ(copy->ThemeId(), "none");
    EXPECT_EQ(copy->TrackSegmentDatas[0].EndTwist(), -1);
    EXPECT_EQ(copy->RandomSeed(), track.RandomSeed());
    // A record without an id gets a fresh one on each read, so two reads of the same text give two
    // different tracks.
    EXPECT_NE(ReadTrackData("{}")->Id, ReadTrackData("{}")->Id);
}

TEST(TrackData, StoredFormIsPlain) {
    TrackData track;
    track.Id = "abc";
    // The characters of the id are added up and 1 is taken off: 97 + 98 + 99 - 1 = 293.
    EXPECT_EQ(track.RandomSeed(), 'a' + 'b' + 'c' - 1)
        << "the 1 has no meaning, but without it the scenery of known tracks would move";
    track.TrackSegmentDatas.emplace_back().GridPosition = Vector3{1, 2, 3};
    track.TrackSegmentDatas[0].SetEndElevation(0.5f);
    const Json json = ParseJson(WriteTrackData(track)).Value;
    EXPECT_EQ(json.Fields()[0].first, "Id");
    EXPECT_EQ(json["TrackTheme"].AsInt(-1), 0);
    EXPECT_EQ(json["TrackSegmentDatas"][0]["GridPosition"]["z"].AsNumber(), 3);
    EXPECT_EQ(json["TrackSegmentDatas"][0]["Properties"][0]["Key"].AsString(), "endElevation");
    EXPECT_EQ(json["TrackSegmentDatas"][0]["Properties"][0]["Val"].AsString(), "0.5");
    EXPECT_TRUE(json["TrackBuilder"].Has("instanceID"))
        << "it belongs to the file format, though the game doesn't use it";
}

TEST(TrackData, RefusesWhatIsNoRecord) {
    // The first and the fourth text aren't valid JSON. The others are, but hold a value of the
    // wrong kind, such as a number where a list belongs. Both sorts must give no track and a
    // reason.
    for (const char* text : {"", "[]", "{\"Laps\": {}}", "{\"TrackSegmentDatas\": [", "{\"TrackObjects\": 7}"}) {
        std::string reason;
        EXPECT_FALSE(ReadTrackData(text, &reason)) << text;
        EXPECT_FALSE(reason.empty()) << text;
    }
}

TEST(TrackData, KnowsDirectionsBetweenCells) {
    using enum SegmentDirections;
    // A step of up to 1 metre counts as none, and the height doesn't matter.
    const struct {
        float X, Z;
        SegmentDirections To;
    } cases[] = {{0, 25, Up},    {1, 30, Up},          {25, 25, UpRight},    {-25, 25, UpLeft}, {25, 0, Right},
                 {0, -25, Down}, {-25, -25, DownLeft}, {25, -25, DownRight}, {-25, 1, Left},    {1, -1, None}};
    // Z grows upwards and X to the right. With {1, 30} the step in X is within the metre that
    // counts as none, so the result is Up and not UpRight.
    for (const auto& c : cases)
        EXPECT_EQ(DirectionBetween({5, 0, 5}, {5 + c.X, 9, 5 + c.Z}), c.To) << c.X << " " << c.Z;
}

class TrackFiles : public testing::Test {
protected:
    // Returns the service's error text, or an empty one when it reported none.
    std::string Save(const std::string& id) {
        std::string error;
        TrackService::PlayerTrackData data;
        data.trackData.Id = id;
        data.trackData.TrackName = "Mine";
        data.trackData.TrackSegmentDatas.emplace_back();
        _service.SaveTrack(data, [] {}, [&](const std::string& text) { error = text; });
        return error;
    }

    TrackServiceLocal& _service = Object::Create("Service").Add<TrackServiceLocal>();
};

TEST_F(TrackFiles, KeepsTracksNewestFirstAndLeavesOutBrokenOnes) {
    for (const char* id : {"new", "old", "newest"}) EXPECT_EQ(Save(id), "");
    const auto now = std::filesystem::file_time_type::clock::now();
    // The files were saved in the order new, old, newest. Setting two of them back by days makes
    // the order by age differ from the order of saving and from that of the names.
    for (const auto& [id, days] : {std::pair{"old", 2}, {"new", 1}})
        std::filesystem::last_write_time(Files::Data() / ("track_" + std::string(id)),
                                         now - std::chrono::hours(24 * days));
    Files::Write(Files::Data() / "track_broken", "{\"trackData\": ");
    std::vector<std::string> ids;
    _service.LoadTracks(
        /*filter=*/{},
        [&](auto tracks) {
            for (const auto& track : tracks) ids.push_back(track.trackData.Id);
        },
        [](const std::string& error) { FAIL() << error; });
    EXPECT_EQ(ids, (std::vector<std::string>{"newest", "new", "old"}));
    EXPECT_EQ(_service.DamagedTracks, std::vector<std::string>{"track_broken"});
    std::string error;
    _service.LoadTrack("three", [](auto) { FAIL(); }, [&](const std::string& text) { error = text; });
    EXPECT_EQ(error, "Track not found with id three");
}

// The game was killed while it saved (`.next.new`), a track was copied by hand, and two files hold no track.
TEST_F(TrackFiles, FinishesInterruptedSavesAndNamesDamagedFiles) {
    ASSERT_EQ(Save("one"), "");
    const std::string whole = *Files::Read(Files::Data() / "track_one");
    // Beside the whole track_one lies a cut text, which must not replace it. For track_two the new
    // text is whole, so loading completes the save. For track_three nothing usable exists, and it
    // is neither loaded nor called damaged.
    Files::Write(Files::Data() / "track_one.next.new", whole.substr(0, 40));
    Files::Write(Files::Data() / "track_two.next.new", whole);
    Files::Write(Files::Data() / "track_three.next.new", whole.substr(0, 40));
    // The text inside still carries the id "one", yet it must load as "copy", or two tracks would
    // share an id.
    Files::Write(Files::Data() / "track_copy", whole);
    Files::Write(Files::Data() / "track_empty", "{}");
    Files::Write(Files::Data() / "track_list", "[]");
    std::vector<std::string> ids;
    const auto load = [&] {
        ids.clear();
        _service.LoadTracks(
            /*filter=*/{},
            [&](auto tracks) {
                for (const auto& track : tracks) ids.push_back(track.trackData.Id);
            },
            [](const std::string& error) { FAIL() << error; });
        // The files were written moments apart, so their order by time says nothing here.
        std::ranges::sort(ids);
        std::ranges::sort(_service.DamagedTracks);
    };
    load();
    EXPECT_EQ(ids, (std::vector<std::string>{"copy", "one", "two"})) << "a track's id comes from its file's name";
    EXPECT_EQ(_service.DamagedTracks, (std::vector<std::string>{"track_empty", "track_list"}));

    _service.DeleteTrack("one", [] {}, [](const std::string& error) { FAIL() << error; });
    load();
    EXPECT_EQ(ids, (std::vector<std::string>{"copy", "two"}));
    std::string error;
    _service.DeleteTrack("../track_two", [] { FAIL(); }, [&](const std::string& text) { error = text; });
    EXPECT_NE(error, "");
}

TEST_F(TrackFiles, RefusesIdsThatLeaveTheFolder) {
    for (const char* id : {"../out", "a/b", "..", ""}) EXPECT_NE(Save(id), "") << id;
    // Counts on a data folder that was empty when the test began.
    EXPECT_TRUE(std::filesystem::is_empty(Files::Data()));
}

TEST_F(TrackFiles, CountsRatings) {
    std::vector<double> averages;
    const auto rated = [&](const RatingInfo& info) { averages.push_back(info.Average); };
    bool failed = false;
    const auto onError = [&](const std::string&) { failed = true; };
    _service.LoadRating("mine", rated, onError);
    EXPECT_TRUE(failed);
    _service.RateLevel("mine", 4, rated, onError);
    _service.RateLevel("mine", 5, rated, onError);
    // The failed LoadRating adds no average, so the list holds the two from RateLevel: 4, then (4
    // + 5) / 2 = 4.5.
    EXPECT_EQ(averages, (std::vector<double>{4, 4.5}));
}

}  // namespace vexa
