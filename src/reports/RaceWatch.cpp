#include "reports/RaceWatch.h"

#include <algorithm>
#include <cstdio>

#include "vehicle/drive/CarHull.h"

namespace vexa {

static constexpr float Departure = 5;     // seconds after the lights; by then every car should be driving
static constexpr float SortedOut = 10;    // seconds after the lights; by then the cars have spread out from the grid
static constexpr float StalledBelow = 5;  // km/h; a slower car counts as stalled
static constexpr float HeldPlace = 2;     // seconds that a car holds a place before the place counts
static constexpr float CarLength = 4;     // metres
static constexpr float InSight = 80;      // metres ahead to which a driver sees another car
static constexpr float TippedUpY = 0.5f;  // Y of a car's up axis; with less, the car has tipped over
static constexpr float Leaning = 25;      // degrees between car and road, from which the car leans
static constexpr float LyingY = 0.5f;     // Y of a car's ContactNormal, from which the car's body lies on the ground
static constexpr float Touching = 0.05f;  // metres between two cars that still count as a touch
static constexpr float Parted = 0.5f;     // seconds after which a touch or a lean is over
static constexpr float Landing = 0.1f;    // seconds after a flight until leaning counts again
static constexpr float InReach = 10;      // metres below a car in which the road is looked for

RaceWatch::RaceWatch(RaceRules& rules, std::vector<CarBaseData*> cars, int laps)
    : _rules(rules), _laps(laps), _cars(std::move(cars)) {
    for (const CarBaseData* car : _cars) {
        _notes[car] = {};
        _hulls.push_back(HullOf(car->Owner()));
    }
    _rules.CarKilled.Add([this](CarBaseData& car, KillReason reason) {
        // in the order of KillReason
        static constexpr const char* Reasons[] = {"kill zone", "stuck", "off the road", "wrong checkpoint"};
        ++_notes[&car].Kills;
        Note(car.Name() + " put back: " + Reasons[static_cast<int>(reason)]);
    });
}

void RaceWatch::Note(const std::string& text) {
    char time[16];
    std::snprintf(time, sizeof time, "%7.2f ", static_cast<double>(_passed));
    Events.push_back(time + text);
}

void RaceWatch::Frame(float seconds) {
    _passed += seconds;
    for (CarBaseData* car : _cars) {
        Notes& notes = _notes[car];
        const int lapsDone = _rules.CompetitorCheckpointStatus[car].CurrentLap;
        if (notes.FinishedAt == 0 && lapsDone >= _laps) notes.FinishedAt = _passed;
        WatchPlace(*car, seconds);
        WatchCompany(*car, seconds);
        WatchLean(*car);
        const Drv_CarControllerV3& drive = *car->drv();
        if (!drive.canControl()) continue;
        const float fromUpright = Angle(car->Owner().Up(), Vector3::Up);  // WatchLean measures from the road instead
        notes.GreatestLean = std::max(notes.GreatestLean, fromUpright);
        if (car->Owner().Up().Y < TippedUpY) notes.Tipped += seconds;
        if (drive.speed() < StalledBelow && _passed > Departure) notes.Stalled += seconds;
        const auto isOffRoad = [](const Drv_WheelCollider* wheel) { return wheel->WheelCollider()->IsOffroad; };
        if (std::ranges::count_if(drive.allWheelColliders, isOffRoad) >= 2) notes.Beside += seconds;
    }
    WatchRubs();
}

void RaceWatch::WatchRubs() {
    for (std::size_t i = 0; i < _cars.size(); ++i) {
        for (std::size_t j = i + 1; j < _cars.size(); ++j) {
            // Most cars are far apart. Their positions tell so more quickly than their hulls.
            if (Distance(_cars[i]->Owner().Position(), _cars[j]->Owner().Position()) > 2 * CarLength) continue;
            if (!AreTouching(_hulls[i], _hulls[j], Touching)) continue;
            const auto known = std::ranges::find_if(
                _rubs, [&](const Rub& rub) { return rub.One == _cars[i] && rub.Other == _cars[j]; });
            if (known == _rubs.end())
                _rubs.push_back({_cars[i], _cars[j], _passed, _passed});
            else
                known->Last = _passed;
        }
    }
    std::erase_if(_rubs, [this](const Rub& rub) {
        if (_passed - rub.Last < Parted) return false;
        for (const CarBaseData* car : {rub.One, rub.Other}) _notes[car].Rubs.push_back(rub.Last - rub.Since);
        return true;
    });
}

void RaceWatch::WatchLean(const CarBaseData& car) {
    const Drv_CarControllerV3& drive = *car.drv();
    Notes& notes = _notes[&car];
    const bool isLying = drive.rigid().ContactNormal().Y >= LyingY;  // on its side, for example
    const bool isFlying = !drive.IsGrounded() && !isLying;
    if (isFlying) notes.FlewAt = _passed;
    const bool hasJustFlown = _passed - notes.FlewAt < Landing;
    const bool isOnAllWheels = drive.GetInAirWheelsCount() == 0;
    if (hasJustFlown || isOnAllWheels) return;
    const Vector3 up = car.Owner().Up();
    const RayHit road = Physics::Ray(car.Owner().Position() + Vector3::Up, -Vector3::Up, InReach,
                                     drive.allWheelColliders.front()->WheelCollider()->ScanLayers());
    if (!road || Angle(up, road.Normal) < Leaning) return;
    const bool isNewLean = _passed - notes.LeanedAt > Parted;
    if (isNewLean) {
        ++notes.Leans;
        Note(car.Name() + " leans");
    }
    notes.LeanedAt = _passed;
}

void RaceWatch::WatchCompany(const CarBaseData& car, float seconds) {
    Notes& notes = _notes[&car];
    if (notes.FinishedAt > 0 || _passed < SortedOut) return;
    const bool hasCompany = std::ranges::any_of(_cars, [&](const CarBaseData* other) {
        const float ahead = other->Driven - car.Driven;
        return other != &car && ahead > -CarLength && ahead < InSight;
    });
    notes.Raced += seconds;
    notes.InCompany += hasCompany ? seconds : 0;
    notes.AloneNow = hasCompany ? 0 : notes.AloneNow + seconds;
    notes.LongestTimeAlone = std::max(notes.LongestTimeAlone, notes.AloneNow);
}

void RaceWatch::WatchPlace(CarBaseData& car, float seconds) {
    Held& held = _places[&car];
    if (car.CurrentPosition != held.Seen) held = {.Seen = car.CurrentPosition, .Counted = held.Counted, .Seconds = 0};
    held.Seconds += seconds;
    if (held.Seconds < HeldPlace || held.Counted == held.Seen) return;
    const bool isClear = std::ranges::none_of(_cars, [&](const CarBaseData* other) {
        return other != &car && other->Driven < car.Driven + CarLength && other->Driven > car.Driven - CarLength;
    });
    if (!isClear) return;
    const bool hasGained = held.Counted > 0 && held.Seen < held.Counted;
    if (hasGained && _passed > SortedOut) {
        ++PlaceChanges;  // counted for the car that gains, and not again for the car that loses its place
        Note(car.Name() + " takes place " + std::to_string(held.Seen));
    }
    held.Counted = held.Seen;
}

}  // namespace vexa
