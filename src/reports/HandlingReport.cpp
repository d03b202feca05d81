#include "reports/HandlingReport.h"

#include <fmt/format.h>

#include <algorithm>
#include <cmath>
#include <cstdio>

#include "backend/GameConfig.h"
#include "engine/base/Application.h"
#include "gamedata/MasterCatalog.h"
#include "vehicle/assembly/TestDrive.h"
#include "vehicle/drive/BoostFill.h"

namespace vexa {

static constexpr float RadiusSpeeds[] = {60, 90, 120};  // km/h
static constexpr float GiveUp = 60;                     // seconds

// What a driver tells the car, from 0 to 1.
static constexpr float FullGas = 1, Straight = 0, FullLock = 1;

static bool IsUpright(const TestDrive& drive) { return (drive.Car().rigid().StepRotation() * Vector3::Up).Y > 0.7f; }

static void MeasureSpeeds(TestDrive& drive, HandlingFigures& figures) {
    drive.Start({0, 0, 0});
    while (drive.Car().speed() < 100 && figures.ToHundred < GiveUp) {
        drive.Step(FullGas, Straight);
        figures.ToHundred += Time::FixedStep;
    }
    drive.For(15, FullGas, Straight);
    figures.TopSpeed = drive.Car().speed();
    constexpr int TwoSeconds = 100;  // in steps
    for (int i = 0; i < TwoSeconds; ++i) {
        drive.Step(FullGas, FullLock);
        const Vector3 local = drive.Car().LocalVelocity();
        figures.Drift = std::max(figures.Drift, std::atan2(std::abs(local.X), std::abs(local.Z)) * RadiansToDegrees);
    }
    figures.Scrub = figures.TopSpeed - drive.Car().speed();
    figures.RolledOver = !IsUpright(drive);
}

static float MeasureTurn(TestDrive& drive) {
    drive.Start({0, 0, 0});
    drive.ReachSpeed(110);
    drive.For(1, FullGas, FullLock);
    return SignedAngle(Vector3::Forward, drive.Car().rigid().Velocity(), Vector3::Up);
}

// The radius in metres when the car drives in circles at this speed, with as much gas as that takes; 0 when it can't
// hold the speed.
static float CircleRadius(TestDrive& drive, float speed, float steer) {
    drive.Start({0, 0, 0});
    if (!drive.ReachSpeed(speed)) return 0;
    constexpr int Steps = 250, MeasuredFrom = 150;  // before that the car is still turning in
    float turned = 0;                               // radians
    float driven = 0;                               // metres
    float slowest = speed;
    Vector3 before = drive.Car().rigid().Velocity();
    for (int i = 0; i < Steps; ++i) {
        // The slower the car is than it should be, the more gas it gets.
        const float missingSpeed = speed - drive.Car().speed();
        drive.Step(std::clamp(missingSpeed * 0.3f + 0.4f, 0.0f, 1.0f), steer);
        const Vector3 velocity = drive.Car().rigid().Velocity();
        if (i >= MeasuredFrom) {
            turned += std::abs(SignedAngle(before, velocity, Vector3::Up)) * DegreesToRadians;
            driven += Length(velocity) * Time::FixedStep;
            slowest = std::min(slowest, drive.Car().speed());
        }
        before = velocity;
    }
    const bool holdsSpeed = slowest >= speed * 0.92f;
    return holdsSpeed && turned >= 0.01f ? driven / turned : 0;
}

// Returns the radius of the tightest circle in which the car holds this speed. The circles that are tried grow wider
// and wider, so the first one that works is the tightest.
static float MeasureRadius(TestDrive& drive, float speed) {
    for (float steer = 1; steer > 0.15f; steer -= 0.1f)
        if (const float radius = CircleRadius(drive, speed, steer)) return radius;
    return 0;
}

// Hits the car in the side, and waits until it drives straight and fast again.
static void MeasureRecovery(TestDrive& drive, HandlingFigures& figures) {
    drive.Start({0, 0, 0});
    drive.ReachSpeed(100);
    const float speedBefore = drive.Car().speed();
    Body& body = drive.Car().rigid();
    body.PushBy({6, 0, 0}, Push::Velocity);
    body.SetAngularVelocity({0, 3, 0});
    while (figures.Recovery < 10) {
        drive.Step(FullGas, drive.SteerTowards(drive.Position() + Vector3{0, 0, 30}));
        figures.Recovery += Time::FixedStep;
        const Vector3 heading = body.StepRotation() * Vector3::Forward;
        const bool isStraight = std::abs(SignedAngle(heading, Vector3::Forward, Vector3::Up)) < 4 &&
                                std::abs(drive.Car().LocalVelocity().X) < 1.5f;
        if (isStraight && drive.Car().speed() > speedBefore * 0.95f) return;
    }
}

static float MetresInThreeSeconds(TestDrive& drive, bool boost) {
    drive.Start({0, 0, 0});
    drive.Car().Boost.SetNoS(drive.Car().Boost.MaxNos);
    drive.ReachSpeed(60);
    const float from = drive.Position().Z;
    drive.For(0.2f, FullGas, Straight, boost);  // a tap on the key starts the whole boost
    drive.For(2.8f, FullGas, Straight);
    return drive.Position().Z - from;
}

// Returns how a good driver steers towards `point` while the car slides.
static float SlideTowards(const TestDrive& drive, Vector3 point) {
    // The angles are degrees to the right of the course, the direction in which the car slides.
    const Vector3 course = drive.Car().rigid().Velocity(), way = point - drive.Position();
    const float pointAngle = SignedAngle({course.X, 0, course.Z}, {way.X, 0, way.Z}, Vector3::Up);
    const Vector3 nose = drive.Car().rigid().StepRotation() * Vector3::Forward;
    const float noseAngle = SignedAngle(course, nose, Vector3::Up);
    // The driver turns the nose beyond the point, and the course follows. With more than 25 degrees, the car would
    // spin.
    const float wantedNoseAngle = std::clamp(2 * pointAngle, -25.0f, 25.0f);
    return std::clamp((wantedNoseAngle - noseAngle) / 20, -1.0f, 1.0f);
}

// Drives two laps on the oval, and measures the second. The road leads round the line from z = -110 to z = 110, always
// 60 metres away from it.
static void MeasureLap(TestDrive& drive, HandlingFigures& figures) {
    constexpr float Side = 60, End = 110;
    drive.Start({-Side, 0, 0});
    int halfLaps = 0;
    float begun = 0;  // when the second lap began
    for (float time = 0; time < GiveUp * 2; time += Time::FixedStep) {
        const Vector3 at = drive.Position();
        const Vector3 middle{0, 0, std::clamp(at.Z, -End, End)};  // the point of the line that is nearest to the car
        const Vector3 out = Normalized(Vector3{at.X - middle.X, 0, at.Z - middle.Z});
        const Vector3 along{out.Z, 0, -out.X};  // the direction of the road
        const float ahead = 6 + drive.Car().speed() * 0.12f;
        const Vector3 aim = middle + out * Side + along * ahead;
        const bool canSlide = drive.Car().speed() >= 20;
        drive.Step(FullGas, canSlide ? SlideTowards(drive, aim) : drive.SteerTowards(aim));
        // Each half of a lap ends at z = 0: the first half at x = 60, the second at x = -60.
        const bool isInSecondHalf = halfLaps % 2 == 1;
        const bool endsHalfLap = isInSecondHalf ? at.X < 0 && at.Z > 0 : at.X > 0 && at.Z < 0;
        if (!endsHalfLap) continue;
        ++halfLaps;
        if (halfLaps == 2) begun = time;
        if (halfLaps == 4) {
            figures.Lap = time - begun;
            return;
        }
    }
}

// The big ramp stands on the line x = 120, and ends before z = -50.
static void MeasureJump(TestDrive& drive, HandlingFigures& figures) {
    drive.Start({120, 0, -190});
    bool hasJumped = false;
    for (float time = 0; time < 15; time += Time::FixedStep) {
        drive.Step(FullGas, hasJumped ? Straight : drive.SteerTowards({120, 0, drive.Position().Z + 20}));
        const bool isInAir = drive.Car().GetInAirWheelsCount() == 4;
        if (isInAir && drive.Position().Z > -50) {
            hasJumped = true;
            figures.AirTime += Time::FixedStep;
        }
        const bool hasLanded = hasJumped && !isInAir;
        if (!hasLanded) continue;
        // The landing lasts until the car is level and calm, with all wheels on the ground.
        figures.Landing += Time::FixedStep;
        const Vector3 up = drive.Car().rigid().StepRotation() * Vector3::Up;
        const Vector3 spin = drive.Car().rigid().AngularVelocity();
        if (up.Y > 0.98f && std::abs(spin.X) + std::abs(spin.Z) < 0.3f && drive.Car().GetInAirWheelsCount() == 0)
            return;
    }
}

HandlingFigures HandlingFigures::Of(const CarValues& values) {
    HandlingFigures figures;
    // Only one TestDrive can exist at a time. The first one ends with this block.
    {
        TestDrive drive(values, TestDrive::Place::Plain);
        MeasureSpeeds(drive, figures);
        figures.Turn = MeasureTurn(drive);
        for (int i = 0; i < 3; ++i) figures.Radius[i] = MeasureRadius(drive, RadiusSpeeds[i]);
        MeasureRecovery(drive, figures);
        constexpr bool WithBoost = true, WithoutBoost = false;
        figures.BoostGain = MetresInThreeSeconds(drive, WithBoost) - MetresInThreeSeconds(drive, WithoutBoost);
        figures.RolledOver |= !IsUpright(drive);
    }
    TestDrive drive(values, TestDrive::Place::TestGround);
    MeasureLap(drive, figures);
    MeasureJump(drive, figures);
    return figures;
}

// A car that is made for sliding answers the steering later than other cars do. It is compared with them only in its
// own league, where a player chooses between them.
static bool CanCompareHandling(const CarValues& a, const CarValues& b) {
    const auto slides = [](const CarValues& car) { return BoostFill::Of(car.Class).Type == NosType::DriftNoS; };
    return slides(a) == slides(b) || a.LeagueId() == b.LeagueId();
}

std::vector<std::string> FindBrokenPromises(const std::vector<MeasuredCar>& cars) {
    struct Promise {
        const char* Name;
        int CarValues::* Card;
        float HandlingFigures::* Figure;
        float Better;  // 1 when more is better, else -1
        float Leeway;  // a difference that nobody feels
    };
    static constexpr Promise Promises[] = {
        {"Speed", &CarValues::Speed, &HandlingFigures::TopSpeed, 1, 0.5f},
        {"Acceleration", &CarValues::Acceleration, &HandlingFigures::ToHundred, -1, 0.05f},
        {"Handling", &CarValues::Handling, &HandlingFigures::Turn, 1, 0.8f},
        {"Boost", &CarValues::Boost, &HandlingFigures::BoostGain, 1, 0.6f}};
    std::vector<std::string> broken;
    for (const Promise& promise : Promises) {
        for (const MeasuredCar& a : cars) {
            for (const MeasuredCar& b : cars) {
                if (promise.Card == &CarValues::Handling && !CanCompareHandling(*a.Car, *b.Car)) continue;
                // A car must keep up with every car whose card promises no more than its own.
                const bool mustKeepUp = a.Car->*promise.Card >= b.Car->*promise.Card;
                const float behind = (b.Figures.*promise.Figure - a.Figures.*promise.Figure) * promise.Better;
                if (!mustKeepUp || behind <= promise.Leeway) continue;
                broken.push_back(fmt::format("{}: {} ({}) is behind {} ({})", promise.Name, a.Car->File,
                                             a.Car->*promise.Card, b.Car->File, b.Car->*promise.Card));
            }
        }
    }
    return broken;
}

int RunHandlingReport(const std::vector<std::string>& arguments) {
    Application::SetHeadless(true);
    // Without the game's configuration, no car would drive as its card says. Problems in the configuration are ignored
    // here, because the tests report them.
    Problems ignored;
    GameConfig::Initialize(GameConfig::Load(GameConfig::Documents(), ignored));
    const auto isCalled = [](const CarValues* car, const std::string& name) {
        return name == car->Id || name == car->File;
    };
    for (const std::string& name : arguments) {
        const bool isKnown =
            std::ranges::any_of(MasterCatalog::AllCars(), [&](const CarValues* car) { return isCalled(car, name); });
        if (isKnown) continue;
        std::fprintf(stderr, "No car is called %s\n", name.c_str());
        return 2;
    }
    std::puts(
        "                         on its card: measured\n"
        "car            class      Speed: top  Accel.: 100 Handling: turn Boost: gain"
        "  scrub drift  r@60  r@90 r@120    lap   air  land recover\n"
        "                                 km/h           s           deg            m"
        "   km/h   deg     m     m     m      s     s     s       s");
    std::vector<MeasuredCar> measured;
    bool rolledOver = false;
    for (const CarValues* car : MasterCatalog::AllCars()) {
        const bool isNamed =
            std::ranges::any_of(arguments, [&](const std::string& name) { return isCalled(car, name); });
        if (!arguments.empty() && !isNamed) continue;
        const HandlingFigures f = HandlingFigures::Of(*car);
        fmt::print(
            "{:<14} {:<10} {:5}: {:3.0f}  {:6}: {:3.1f} {:8}: {:4.0f} {:5}: {:4.0f}  {:5.0f} {:5.0f} {:5.0f} {:5.0f} "
            "{:5.0f} {:6.1f} {:5.2f} {:5.2f} {:7.2f}{}\n",
            car->File, CarClassNames[static_cast<std::size_t>(car->Class)], car->Speed, f.TopSpeed, car->Acceleration,
            f.ToHundred, car->Handling, f.Turn, car->Boost, f.BoostGain, f.Scrub, f.Drift, f.Radius[0], f.Radius[1],
            f.Radius[2], f.Lap, f.AirTime, f.Landing, f.Recovery, f.RolledOver ? "  ROLLS OVER" : "");
        std::fflush(stdout);
        measured.push_back({car, f});
        rolledOver |= f.RolledOver;
    }
    const std::vector<std::string> broken = FindBrokenPromises(measured);
    for (const std::string& promise : broken) std::puts(promise.c_str());
    return rolledOver || !broken.empty() ? 1 : 0;
}

}  // namespace vexa
