#include "server/Roads.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "engine/base/Files.h"
#include "protocol/EventRecords.h"
#include "protocol/GhostWords.h"

namespace server {

using engine::Files;

// These limits show whether a lap or a race was really driven, or made up by a cheater.

// A road has marks: places that each lap passes, one after the other. This is the number of recorded points from one
// mark to the next, which is some 70 metres farther on.
static constexpr std::size_t PointsToMark = 10;
// In a recorded lap, a car passes a mark by coming nearer to it than this many metres.
static constexpr float NearMark = 60;
// The same limit in a race. It is lower, because Follow also tries marks far ahead. Where the road doubles back, such a
// mark may lie close to the car.
static constexpr float NearMarkInRace = 50;
static constexpr float RoadWidth = 20;     // metres
static constexpr float LongestGap = 1;     // seconds between two points
static constexpr float Fastest = 100;      // metres a second; boosted, the strongest cars come to 83
static constexpr float HighestLeap = 10;   // metres over the road; the strongest cars need half of that
static constexpr float NearHeight = 15;    // metres over or under a mark
static constexpr float BesideRoad = 20;    // metres: the game puts back cars that are farther away
static constexpr float LongestBeside = 4;  // seconds that a car may spend beside the road in a whole lap
static constexpr float BendSeconds = 1;    // a bend is measured from this long before a place to this long after it
// Metres a second by which a car's velocity may turn in one second of a bend. The strongest cars come to 71.
static constexpr float HardestBend = 80;
// How fast a car may be in the slowest second of its lap, as a share of its mean speed. The strongest car comes to
// 0.91, on the widest road.
static constexpr float MostEven = 0.94f;
// MostEven holds only for laps that take less than QuickestLap times this factor. In a slower lap, a car needn't brake
// in wide bends.
static constexpr double SlowLap = 1.3;
static constexpr float StandsFor = 0.3f;       // least seconds that a car is seen standing before it is put back
static constexpr float LongestPutBack = 40;    // metres from a place where the car has been to where it is put back
static constexpr double RecordingDiffers = 2;  // seconds by which the recording may differ from the lap's time
// The least time that a lap can take, as a share of the quickest lap that a program has driven.
static constexpr double QuickestPart = 0.97;
// Seconds that a race takes longer than laps that begin at full speed: cars stand at its start.
static constexpr double StandingStart = 2;
// When a link has stalled, the news of up to this many seconds of driving may come all at once.
static constexpr double LongestStall = 15;
// Follow reckons with the same time from each mark to the next. But some stretches are driven faster than others, so a
// car may pass a mark this many seconds earlier.
static constexpr double MarksDiffer = 2.5;

const Roads& Roads::Shared() {
    static const Roads roads;
    return roads;
}

Roads::Roads() {
    const engine::Json quickest = Files::ReadJson(Files::Content() / "catalog/quickest-laps.json");
    for (const std::string& file : Files::List("tracks")) {
        const std::string track = std::filesystem::path(file).filename().string();
        Road& road = _roads[track];
        road.Laps = static_cast<int>(Files::ReadJson(Files::Content() / (file + ".json"))["Laps"].AsInt(1));
        const engine::Json shipped = Files::ReadJson(Files::Content() / "ghosts" / (track + ".json"));
        if (shipped.Size() == 0) continue;
        for (const engine::Json& lap : shipped.Items())
            road.Ways.push_back(
                vexa::GhostData::Parse(engine::FromJson<vexa::GhostDTO>(lap).GhostData).Unpack().Points);
        const auto& points = road.Ways.front();
        for (std::size_t i = 0; i < points.size(); i += PointsToMark) road.Marks.push_back({points[i].Position()});
        // Where another recorded lap passes far from a mark, the road parts: the mark gets a place on that branch, too.
        for (const auto& way : road.Ways)
            for (Mark& mark : road.Marks) {
                const auto toMark = [&](const vexa::DataPoint& point) { return Length(point.Position() - mark[0]); };
                const engine::Vector3 nearest = std::ranges::min(way, {}, toMark).Position();
                if (ToMark(nearest, mark) > RoadWidth) mark.push_back(nearest);
            }
        road.BestRecordedLap = shipped[0][vexa::GhostWords::Time].AsNumber();  // the best lap stands first
        road.Line = points[0].Position();
        // The recorded car's first step gives the pace near the line: Dot(step, SecondsPerMetre) is stepSeconds.
        const engine::Vector3 step = points[1].Position() - points[0].Position();
        const float stepSeconds = points[1].TimeStamp - points[0].TimeStamp;
        road.SecondsPerMetre = step * (stepSeconds / Dot(step, step));
        // `quickest` lists only tracks that a program has driven to their limit. On any other track, no car is taken to
        // be more than twice as fast as the recorded one.
        const double halfOfRecorded = static_cast<double>(points.back().TimeStamp) / 2;
        road.QuickestLap = quickest[track].AsNumber(halfOfRecorded) * QuickestPart;
    }
}

const Roads::Road& Roads::Find(const std::string& track) const {
    static const Road none;
    const auto road = _roads.find(track);
    return road == _roads.end() ? none : road->second;
}

float Roads::ToMark(engine::Vector3 place, const Mark& mark) {
    float least = std::numeric_limits<float>::max();
    for (const engine::Vector3& each : mark) least = std::min(least, Length(place - each));
    return least;
}

void Roads::Follow(const std::string& track, Drive& drive, engine::Vector3 place, double now) const {
    const Road& road = Find(track);
    const std::vector<Mark>& marks = road.Marks;
    // `drive.Earliest` is the earliest moment at which the car can have passed its last mark. From then on it may have
    // driven unseen, because its link stalled, but for no longer than LongestStall.
    const double unseenSince = std::max(drive.Earliest, now - LongestStall);
    // Tries the marks up to half a lap ahead, the farthest first. `passed` counts the marks up to the tried one.
    for (std::size_t passed = drive.Passed + marks.size() / 2; passed > drive.Passed; --passed) {
        const auto marksAhead = static_cast<double>(passed - drive.Passed);
        const double earliest = unseenSince + road.QuickestLap * marksAhead / static_cast<double>(marks.size());
        const bool isTooEarly = earliest > now + MarksDiffer;
        if (isTooEarly) continue;
        const bool isAtMark = ToMark(place, marks[(passed - 1) % marks.size()]) < NearMarkInRace;
        if (!isAtMark) continue;
        drive = {passed, earliest};
        break;
    }
    if (!marks.empty()) drive.ToNext = ToMark(place, marks[drive.Passed % marks.size()]);
}

bool Roads::CanBeRace(const std::string& track, int laps, double seconds, std::size_t passed) const {
    const Road& road = Find(track);
    const double marks = static_cast<double>(road.Marks.size());
    const double missing = marks * laps - static_cast<double>(passed);
    // True when the quickest car would pass the missing marks within MarksDiffer seconds. Nothing is divided by
    // `marks` here, because a road may have none.
    const bool hasPassedEnough = missing * road.QuickestLap <= MarksDiffer * marks;
    return seconds >= road.QuickestLap * laps + StandingStart && hasPassedEnough;
}

float Roads::HeightOver(const Road& road, engine::Vector3 place) {
    // Takes the road's nearest point on the map. Of all points within this many metres, it takes the highest.
    constexpr float Near = 40;
    float nearest = std::numeric_limits<float>::max(), heightOverNearest = 0;
    for (const auto& way : road.Ways)
        for (const vexa::DataPoint& point : way) {
            const float distance = std::max(std::hypot(point.X - place.X, point.Z - place.Z), Near);
            const float height = place.Y - point.Y;  // the higher the point, the smaller
            const bool isHigherPoint = distance == nearest && height < heightOverNearest;
            if (distance < nearest || isHigherPoint) {
                nearest = distance;
                heightOverNearest = height;
            }
        }
    return heightOverNearest;
}

float Roads::ToRoad(const Road& road, engine::Vector3 place) {
    float nearest = road.Ways.empty() ? 0 : std::numeric_limits<float>::max();
    for (const auto& way : road.Ways)
        for (std::size_t i = 0; i < way.size(); ++i) {
            const engine::Vector3 from = way[i].Position(), to = way[(i + 1) % way.size()].Position();
            const engine::Vector2 toNext{to.X - from.X, to.Z - from.Z}, toPlace{place.X - from.X, place.Z - from.Z};
            const float lengthSquared = std::max(Dot(toNext, toNext), 1e-6f);
            // The part of the way from one point to the next at which the road comes nearest to the place.
            const float part = std::clamp(Dot(toPlace, toNext) / lengthSquared, 0.0f, 1.0f);
            nearest = std::min(nearest, Length(toPlace - toNext * part));
        }
    return nearest;
}

static bool Leaps(const vexa::DataPoint& from, const vexa::DataPoint& to) {
    return Length(to.Position() - from.Position()) > Fastest * (to.TimeStamp - from.TimeStamp);
}

// True when the lap takes a bend faster than any tyre holds. `at` is the index of the point in the middle of the bend.
// A car that a wall has turned doesn't count, because it is slow afterwards.
static bool TurnsTooHard(const std::vector<vexa::DataPoint>& lap, std::size_t at) {
    std::size_t from = at, to = at;
    while (from > 0 && lap[at].TimeStamp - lap[from].TimeStamp < BendSeconds && !Leaps(lap[from - 1], lap[from]))
        --from;
    while (to + 1 < lap.size() && lap[to].TimeStamp - lap[at].TimeStamp < BendSeconds && !Leaps(lap[to], lap[to + 1]))
        ++to;
    const float before = lap[at].TimeStamp - lap[from].TimeStamp, after = lap[to].TimeStamp - lap[at].TimeStamp;
    const bool isMeasured = std::min(before, after) >= BendSeconds;
    if (!isMeasured) return false;  // the lap begins, ends or leaps too near to this point
    engine::Vector3 velocityBefore = (lap[at].Position() - lap[from].Position()) / before,
                    velocityAfter = (lap[to].Position() - lap[at].Position()) / after;
    velocityBefore.Y = velocityAfter.Y = 0;
    const float speedBefore = Length(velocityBefore), speedAfter = Length(velocityAfter);
    // How far the velocity has turned, in metres a second. Both velocities are first brought to the lower speed, so
    // that braking doesn't count as turning.
    const float higherSpeed = std::max({speedBefore, speedAfter, 1e-6f});
    const float turned = Length(velocityBefore * speedAfter - velocityAfter * speedBefore) / higherSpeed;
    const float seconds = (before + after) / 2;  // between the middles of both measured stretches
    return turned > HardestBend * seconds;
}

// True for a lap that is driven nearly as fast in its bends as elsewhere.
static bool IsEven(const std::vector<vexa::DataPoint>& lap) {
    float metres = 0;                                   // driven so far
    std::vector<float> metresUntil;                     // for each point: the metres driven until there
    float slowest = std::numeric_limits<float>::max();  // metres a second, in the slowest second of the lap
    for (std::size_t i = 0, from = 0; i < lap.size(); ++i) {
        if (i > 0 && !Leaps(lap[i - 1], lap[i])) metres += Length(lap[i].Position() - lap[i - 1].Position());
        metresUntil.push_back(metres);
        while (lap[i].TimeStamp - lap[from].TimeStamp > 1) ++from;
        const float passed = lap[i].TimeStamp - lap[from].TimeStamp;
        // At the start less than half a second lies behind the car, which tells nothing of its speed.
        if (passed > 0.5f) slowest = std::min(slowest, (metres - metresUntil[from]) / passed);
    }
    const float mean = metres / lap.back().TimeStamp;
    return slowest > MostEven * mean;
}

// False for a recording that has gaps, or isn't as long as the lap.
static bool IsRecorded(const std::vector<vexa::DataPoint>& lap, double seconds) {
    float before = 0;
    for (const vexa::DataPoint& point : lap) {
        // A sum is finite only if all its numbers are.
        const bool isPlace = std::isfinite(point.X + point.Y + point.Z + point.Rx + point.Ry + point.Rz + point.Rw);
        const bool isInTime = point.TimeStamp >= before && point.TimeStamp <= before + LongestGap;
        if (!isPlace || !isInTime) return false;
        before = point.TimeStamp;
    }
    return !lap.empty() && std::abs(static_cast<double>(before) - seconds) < RecordingDiffers;
}

// What was driven of a lap until some moment.
struct Driven {
    std::size_t Passed = 0;  // marks
    float Beside = 0;        // seconds beside the road
    bool CanBe = true;       // false as soon as the lap has shown what no car can do
};

// The lap leaps from the last point of `driven` to the next point. If the game can have put the car back there, this
// returns what was driven until the place where the car drives on. Otherwise it returns null.
static const Driven* PutBack(const std::vector<vexa::DataPoint>& lap, const std::vector<Driven>& driven) {
    const std::size_t last = driven.size() - 1, afterLeap = driven.size();
    // A car stands for a second before the game puts it back. Slow machines record just a part of this second.
    std::size_t stands = last;  // the first point at which the car stood
    while (stands > 0 && Length(lap[stands - 1].Position() - lap[last].Position()) < 1) --stands;
    if (lap[last].TimeStamp - lap[stands].TimeStamp < StandsFor) return nullptr;
    // The car must return near a place where it has been. Where the road parts, that may be on the other branch.
    for (std::size_t i = afterLeap; i-- > 0;)
        if (driven[i].CanBe && Length(lap[i].Position() - lap[afterLeap].Position()) < LongestPutBack)
            return &driven[i];
    return nullptr;
}

bool Roads::CanBeLap(const std::string& track, const std::vector<vexa::DataPoint>& lap, double seconds) const {
    const Road& road = Find(track);
    if (!Has(track) || !IsRecorded(lap, seconds) || seconds < road.QuickestLap) return false;
    if (seconds < road.QuickestLap * SlowLap && IsEven(lap)) return false;
    std::vector<Driven> driven;  // until each point
    Driven soFar;
    for (const vexa::DataPoint& point : lap) {
        const std::size_t at = driven.size();
        if (at > 0 && Leaps(lap[at - 1], point)) {
            const Driven* untilReturn = PutBack(lap, driven);
            if (!untilReturn) return false;
            soFar = *untilReturn;
        } else if (at > 0 && ToRoad(road, point.Position()) > BesideRoad) {
            soFar.Beside += point.TimeStamp - lap[at - 1].TimeStamp;
        }
        // The lap isn't refused yet: if the car is put back to an earlier place, what it did after that place doesn't
        // count.
        soFar.CanBe = soFar.CanBe && soFar.Beside <= LongestBeside &&
                      HeightOver(road, point.Position()) <= HighestLeap && !TurnsTooHard(lap, at);
        const auto isAt = [&](engine::Vector3 mark) {
            return Length(point.Position() - mark) < NearMark && std::abs(point.Y - mark.Y) < NearHeight;
        };
        while (soFar.Passed < road.Marks.size() && std::ranges::any_of(road.Marks[soFar.Passed], isAt)) ++soFar.Passed;
        driven.push_back(soFar);
    }
    return soFar.CanBe && soFar.Passed == road.Marks.size();
}

// Seconds by which TimeOf may misread a lap's time from its points: there are only ten points a second.
static constexpr double LineDiffers = 0.15;

double Roads::TimeOf(const std::string& track, const std::vector<vexa::DataPoint>& lap, double told) const {
    const Road& road = Find(track);
    // Seconds from the line to the first point, and from the last point to the line. A race's first lap begins on the
    // grid, behind the line: for such a lap `before` is 0.
    const float before = std::max(Dot(lap.front().Position() - road.Line, road.SecondsPerMetre), 0.0f),
                after = Dot(road.Line - lap.back().Position(), road.SecondsPerMetre);
    const auto shown = static_cast<double>(before + lap.back().TimeStamp + after);
    // A driver who tells too short a time gets the longest one that his lap can have taken.
    return told >= shown - LineDiffers ? told : shown + LineDiffers;
}

}  // namespace server
