#include "core/values/TimeUtils.h"

#include <gtest/gtest.h>

#include "core/values/EnvironmentSettings.h"
#include "engine/base/RunningTime.h"

using namespace vexa;

TEST(TimeUtils, CountsFromTheLastHandshake) {
    TimeUtils::SaveServerTime(1'700'000'000);
    EXPECT_EQ(TimeUtils::CurrentTime(), 1'700'000'000);
    for (int i = 0; i < 30; ++i) World::Instance().Frame(0.1f);
    EXPECT_NEAR(TimeUtils::CurrentTime(), 1'700'000'003, 1);
    EXPECT_EQ(TimeUtils::GetServerTime(), 1'700'000'000);
    TimeUtils::SaveServerTime(2'840'140'800);
    EXPECT_EQ(TimeUtils::CalculateTargetTime(60), 2'840'140'860) << "in 2060";
}

TEST(TimeUtils, ANightInStandbyCounts) {
    TimeUtils::SaveServerTime(1000);
    RunningTime::Skip(8 * 3600);
    EXPECT_NEAR(TimeUtils::CurrentTime(), 1000 + 8 * 3600, 1);
}

TEST(TimeUtils, TheNextDayBeginsAtMidnight) {
    TimeUtils::SaveServerTime(10 * 86400);
    EXPECT_EQ(TimeUtils::GetNextResetServerTime(), 11 * 86400);
    TimeUtils::SaveServerTime(11 * 86400 - 1);
    EXPECT_EQ(TimeUtils::GetNextResetServerTime(), 11 * 86400);
}

TEST(TimeUtils, SkippedTimeCountsOnlyForCheaters) {
    TimeUtils::SaveServerTime(1000);
    TimeUtils::SkipTimeToNextDay();
    EXPECT_EQ(TimeUtils::CurrentTime(), 1000);
    EnvironmentSettings::Active().CheatsActive = true;
    EXPECT_EQ(TimeUtils::CurrentTime(), 1000 + 86400);
    EnvironmentSettings::Active().CheatsActive = false;
}

TEST(TimeUtils, DurationsReadShort) {
    using Format = std::string (*)(double);
    struct Case {
        Format Write;
        double Seconds;
        const char* Expected;
    };
    const Case cases[]{
        {TimeUtils::GetTimeHHMMSS, 2 * 3600 + 5 * 60, "2h 5m"},
        {TimeUtils::GetTimeHHMMSS, 45, " 45s"},
        {TimeUtils::GetTimeHHMMSS, 0, ":0m"},
        {TimeUtils::GetDuration, 86400 + 3 * 3600, "1d 3h"},
        {TimeUtils::GetDuration, 2 * 86400 + 5, "2d"},
        {TimeUtils::GetDuration, 86400 + 3 * 3600 + 60, "1d 3h"},
        {TimeUtils::GetDuration, 3 * 3600 + 60, "3h 01m"},
        {TimeUtils::GetDuration, 23 * 3600 + 59, "23h"},
        {TimeUtils::GetDuration, 20 * 60, "20m"},
        {TimeUtils::GetDuration, 45, "45s"},
        {TimeUtils::GetDuration, 0.4, "0s"},
        {TimeUtils::GetDuration, -5, "0s"},
    };
    for (const Case& c : cases) EXPECT_EQ(c.Write(c.Seconds), c.Expected) << c.Seconds;
}

TEST(EnvironmentSetting, PointsAtThisMachineAtFirst) {
    EnvironmentSetting setting;
    EXPECT_EQ(setting.BackendBaseUrl(), "http://" + setting.BackendHost + ":5000");
    setting.BackendIsHttps = true;
    EXPECT_TRUE(setting.BackendBaseUrl().starts_with("https://"));
}
