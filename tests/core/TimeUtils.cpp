/*
 * Checks the game's clock, which adds the time that has run since the last handshake to the server
 * time saved then, and the texts and address built from plain values. Tests save a server time
 * first, let time pass by frames or a skip, and compare. Clock and settings are shared by the
 * process, so each clock test saves its own start.
 */
#include "core/values/TimeUtils.h"

#include <gtest/gtest.h>

#include "core/values/EnvironmentSettings.h"
#include "engine/base/RunningTime.h"

using namespace vexa;

static constexpr int Hour = TimeUtils::HOUR_AS_SECONDS, Day = TimeUtils::DAY_AS_SECONDS;

TEST(TimeUtils, CountsFromTheLastHandshake) {
    constexpr std::int64_t handshake = 1'700'000'000;
    TimeUtils::SaveServerTime(handshake);
    EXPECT_EQ(TimeUtils::CurrentTime(), handshake);
    for (int i = 0; i < 30; ++i) World::Instance().Frame(0.1f);
    // Thirty frames of 0.1 s make 3 s. The result is in whole seconds, so it may be off by one.
    // The saved server time itself must not move.
    EXPECT_NEAR(TimeUtils::CurrentTime(), handshake + 3, 1);
    EXPECT_EQ(TimeUtils::GetServerTime(), handshake);

    // A signed 32-bit number ends at 2,147,483,647, so a narrower type anywhere on the way would
    // spoil this sum.
    constexpr std::int64_t in2060 = 2'840'140'800;  // needs more than 32 bits
    TimeUtils::SaveServerTime(in2060);
    EXPECT_EQ(TimeUtils::CalculateTargetTime(60), in2060 + 60);
}

TEST(TimeUtils, ANightInStandbyCounts) {
    TimeUtils::SaveServerTime(1000);
    // Eight hours are 28,800 s, so the clock must read about 29,800 although no frame has run.
    RunningTime::Skip(8 * Hour);
    EXPECT_NEAR(TimeUtils::CurrentTime(), 1000 + 8 * Hour, 1);
}

TEST(TimeUtils, TheNextDayBeginsAtMidnight) {
    TimeUtils::SaveServerTime(10 * Day);
    // Exactly at midnight the next reset is a whole day away, not now. One second before midnight,
    // the same reset is one second away.
    EXPECT_EQ(TimeUtils::GetNextResetServerTime(), 11 * Day);
    TimeUtils::SaveServerTime(11 * Day - 1);
    EXPECT_EQ(TimeUtils::GetNextResetServerTime(), 11 * Day);
}

TEST(TimeUtils, SkippedTimeCountsOnlyWhileCheatsAreActive) {
    TimeUtils::SaveServerTime(1000);
    // The skip is recorded even while cheats are off and shows once they are on: 1000 becomes
    // 87,400.
    TimeUtils::SkipTimeToNextDay();  // always skips 24 hours
    EXPECT_EQ(TimeUtils::CurrentTime(), 1000);
    EnvironmentSettings::Active().CheatsActive = true;
    EXPECT_EQ(TimeUtils::CurrentTime(), 1000 + Day);
    // The settings are shared, so cheats left on would move the clock in later tests.
    EnvironmentSettings::Active().CheatsActive = false;
}

TEST(TimeUtils, DurationsReadShort) {
    using Format = std::string (*)(double);
    struct Case {
        Format Write;
        double Seconds;
        const char* Expected;
    };
    // GetDuration shows at most two neighbouring units, cuts off the rest and leaves out a second
    // unit of zero: 82,859 s are 23 h, 0 min and 59 s, and read "23h". Below a minute it shows
    // whole seconds, and a negative time counts as zero.
    const Case cases[]{
        {TimeUtils::GetTimeHHMMSS, 2 * Hour + 5 * 60, "2h 5m"},
        {TimeUtils::GetTimeHHMMSS, 45, " 45s"},  // without hours, a blank comes first
        {TimeUtils::GetTimeHHMMSS, 0, ":0m"},    // the time is over
        {TimeUtils::GetDuration, Day + 3 * Hour, "1d 3h"},
        {TimeUtils::GetDuration, 2 * Day + 5, "2d"},
        {TimeUtils::GetDuration, Day + 3 * Hour + 60, "1d 3h"},
        {TimeUtils::GetDuration, 3 * Hour + 60, "3h 1m"},
        {TimeUtils::GetDuration, 23 * Hour + 59, "23h"},
        {TimeUtils::GetDuration, 20 * 60, "20m"},
        {TimeUtils::GetDuration, 45, "45s"},
        {TimeUtils::GetDuration, 0.4, "0s"},
        {TimeUtils::GetDuration, -5, "0s"},
    };
    for (const Case& c : cases) EXPECT_EQ(c.Write(c.Seconds), c.Expected) << c.Seconds;
}

TEST(EnvironmentSetting, MakesTheBackendsAddressFromItsHostAndPort) {
    EnvironmentSetting setting;
    EXPECT_EQ(setting.BackendBaseUrl(), "http://" + setting.BackendHost + ":5000") << "5000 is the default port";
    // The address is built at each call, so a change of the setting takes effect at once.
    setting.BackendIsHttps = true;
    EXPECT_TRUE(setting.BackendBaseUrl().starts_with("https://"));
}
