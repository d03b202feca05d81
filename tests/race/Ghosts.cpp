#include <gtest/gtest.h>

#include "engine/base/Time.h"
#include "protocol/CompressData.h"
#include "race/drivers/GhostPlayer.h"
#include "race/drivers/GhostRecorder.h"

namespace vexa {
namespace {

class Ghosts : public testing::Test {
protected:
    void SetUp() override { Time::DriveByHand(1'700'000'000); }
    void TearDown() override { World::Instance().Clear(); }
    static void Run(float seconds) {
        for (float t = 0; t < seconds - 0.001f; t += 0.02f) World::Instance().Frame(0.02f);
    }
};

TEST_F(Ghosts, AreRecordedTenTimesASecond) {
    Object& car = Object::Create("Car");
    auto& recorder = Object::Create("Recorder").Add<GhostRecorder>();
    recorder.StartRecording(car);
    Run(0.36f);
    recorder.StartRecording(car);  // begins anew, and still takes ten points a second
    Run(0.36f);
    recorder.StopRecording();
    Run(1);
    ASSERT_EQ(recorder.Points().size(), 4u);
    for (int i = 0; i < 4; ++i)
        EXPECT_NEAR(recorder.Points()[static_cast<std::size_t>(i)].TimeStamp, 0.1f * static_cast<float>(i), 0.021f);
    EXPECT_EQ(recorder.Points().front().TimeStamp, 0);
}

// A straight way of 30 metres, driven in 0.3 seconds.
Data3D Straight() {
    Data3D path;
    for (int i = 0; i < 4; ++i) {
        DataPoint point;
        point.Z = static_cast<float>(i) * 10;
        point.TimeStamp = static_cast<float>(i) * 0.1f;
        path.Points.push_back(point);
    }
    return path;
}

TEST_F(Ghosts, AreSentAsText) {
    const GhostData sent = GhostData::Pack(Straight());
    EXPECT_TRUE(sent.Text().starts_with(R"({"Format":{"Version":1,"Compress":true,"DataPointFormat":"3D")"))
        << sent.Text();
    const GhostData got = GhostData::Parse(sent.Text());
    ASSERT_EQ(got.Unpack().Points.size(), 4u);
    EXPECT_EQ(got.Unpack().Points[3].Z, 30);
    for (const char* broken : {"", "?", "e30="}) {  // the last one is Base64 for "{}", which isn't compressed
        GhostData other = sent;
        other.Data = broken;
        EXPECT_THROW(other.Unpack(), std::runtime_error) << broken;
    }
    const GhostData empty{{1, false, "3D"}, R"({"Points":[]})"};
    EXPECT_THROW(empty.Unpack(), std::runtime_error);
}

TEST_F(Ghosts, AreReadOnlyWhenALapCanBeThatLong) {
    // The longest lap takes three minutes. Here its numbers have as many digits as possible.
    Data3D path;
    for (int i = 0; i <= 1800; ++i) {
        const float digits = 1 / (1 + static_cast<float>(i));
        path.Points.push_back(
            {-digits, -digits, -digits, -digits, -digits, -digits, -digits, static_cast<float>(i) / 10});
    }
    EXPECT_EQ(GhostData::Pack(path).Unpack().Points.size(), 1801u);

    // A short text can unpack to far more values than any lap has.
    std::string zeros = R"({"Points":[0)";
    for (int i = 0; i < 100'000; ++i) zeros += ",0";
    const GhostData sent{{}, CompressData::CompressAndEncode(zeros + "]}")};
    EXPECT_LT(sent.Data.size(), 1000u);
    try {
        sent.Unpack();
        FAIL() << "a recording with too many values was read";
    } catch (const std::runtime_error& refusal) {
        EXPECT_STREQ(refusal.what(), "line 1: too many values");
    }
}

TEST_F(Ghosts, DriveBetweenTheirSamplesAndVanishAtTheEnd) {
    Object& car = Object::Create("Ghost");
    auto& player = car.Add<GhostPlayer>();
    player.StartPlaying(GhostData::Pack(Straight()), car);
    Run(0.14f);
    EXPECT_NEAR(car.Position().Z, 14, 0.1f);
    World::Instance().Frame(0.08f);  // to 0.22 seconds, past the point at 0.2
    EXPECT_NEAR(car.Position().Z, 22, 0.1f);
    Run(0.2f);
    EXPECT_FALSE(car.IsActive());
    player.StartPlaying(GhostData::Pack(Straight()), car);
    EXPECT_TRUE(car.IsActive());
    EXPECT_EQ(car.Position().Z, 0);
    player.StartPlaying({}, car);
    EXPECT_FALSE(car.IsActive()) << "an empty recording shows no ghost";
}

TEST_F(Ghosts, FadeNearThePlayerAndAtTheEndOfTheirLap) {
    Object& car = Object::Create("Ghost");
    auto& player = car.Add<GhostPlayer>();
    Data3D path = Straight();
    path.Points.back().TimeStamp = 5;  // the lap's length in seconds
    player.StartPlaying(GhostData::Pack(path), car);
    const GhostPlayer::Materials look{Material::Create("ghost")};
    const auto opacityFrom = [&](float metres) {
        player.SetFade(metres, look);
        return look.front()->GetFloat("_Transparency");
    };
    // The ghost is faintest up to 3 metres from the player, and no longer faded from 15 metres on.
    EXPECT_FLOAT_EQ(opacityFrom(1), player.MinFade);
    EXPECT_FLOAT_EQ(opacityFrom(9), (player.MinFade + 1) / 2);
    EXPECT_FLOAT_EQ(opacityFrom(40), 1);
    Run(4.5f);
    EXPECT_LT(opacityFrom(40), 1) << "the ghost must fade in the last second of its lap";
}

}  // namespace
}  // namespace vexa
