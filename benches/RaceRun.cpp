#include "reports/RaceRun.h"
#include "benches/Bench.h"
#include "engine/base/Application.h"

using namespace vexa;

// Seconds of racing for each second of one core, six cars, start-up left out.
static Bench timesReal("race-times-real", "x", ">100", [] {
    Application::SetHeadless(true);
    SetLogLevel(LogLevel::Error);
    Time::DriveByHand(Time::UnixNow());
    return MedianOf(5, [] {
        RaceRunSettings settings;
        settings.Laps = 3;
        settings.Seed = 7;
        return static_cast<double>(Time::FixedStep) * 1e6 / RunRace(settings).StepMicroseconds;
    });
});
