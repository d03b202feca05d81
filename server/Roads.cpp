#include "server/Roads.h"

#include <algorithm>
#include <cmath>
#include <filesystem>

#include "engine/base/Files.h"
#include "protocol/EventRecords.h"

namespace server {

using engine::Files;

static constexpr std::size_t PointsToMark = 10;  // some 70 metres
static constexpr float NearMark = 60, NearRoad = 150, RoadWidth = 20;
static constexpr float NearMarkInRace = 50;     // where a road doubles back, the next marks lie close by
static constexpr float LongestGap = 1;          // seconds between two points
static constexpr float Fastest = 100;           // metres a second; boosted, the strongest cars come to 83
static constexpr float HighestLeap = 10;        // metres over the road; the strongest cars need half of that
static constexpr float NearHeight = 15;         // metres over or under a mark
static constexpr std::size_t PointsOfBend = 5;  // before and behind each place
static constexpr float HardestBend = 110;       // metres a second, each second; the strongest cars come to 94
static constexpr float StandsFor = 0.8f, PutBesides = 40;  // seconds and metres, of a car that is put back
static constexpr double RecordedBeside = 2;                // seconds that the recording may be longer or shorter
static constexpr double QuickestPart = 0.94;  // of the lap that the strongest car drives with a program at its wheel
static constexpr double LongestStall = 15;    // seconds of driving that a link may tell all at once
static constexpr double MarksDiffer = 2.5;  // seconds: they are seen from afar, and some are passed faster than others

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
        for (const auto& way : road.Ways)
            for (Mark& mark : road.Marks) {
                const auto from = [&](const vexa::DataPoint& point) { return Length(point.Position() - mark[0]); };
                const engine::Vector3 nearest = std::ranges::min(way, {}, from).Position();
                if (Between(nearest, mark) > RoadWidth) mark.push_back(nearest);
            }
        const engine::Vector3 way = points[1].Position() - points[0].Position();
        road.UsualLap = shipped[0]["T"].AsNumber();
        road.Line = points[0].Position();
        road.Pace = way * ((points[1].TimeStamp - points[0].TimeStamp) / Dot(way, way));
        road.QuickestLap = quickest[track].AsNumber(static_cast<double>(points.back().TimeStamp) / 2) * QuickestPart;
    }
}

const Roads::Road& Roads::Find(const std::string& track) const {
    static const Road none;
    const auto road = _roads.find(track);
    return road == _roads.end() ? none : road->second;
}

float Roads::Between(engine::Vector3 place, const Mark& mark) {
    float least = std::numeric_limits<float>::max();
    for (const engine::Vector3& way : mark) least = std::min(least, Length(place - way));
    return least;
}

void Roads::Follow(const std::string& track, Drive& drive, engine::Vector3 place, double now) const {
    const Road& road = Find(track);
    const std::vector<Mark>& marks = road.Marks;
    const double from = std::max(drive.Earliest, now - LongestStall);
    for (std::size_t next = drive.Passed + marks.size() / 2; next > drive.Passed; --next) {
        const double earliest =
            from + road.QuickestLap * static_cast<double>(next - drive.Passed) / static_cast<double>(marks.size());
        if (earliest > now + MarksDiffer || Between(place, marks[(next - 1) % marks.size()]) >= NearMarkInRace)
            continue;
        drive = {next, earliest};
        break;
    }
    if (!marks.empty()) drive.ToNext = Between(place, marks[drive.Passed % marks.size()]);
}

bool Roads::CanBe(const std::string& track, int laps, double seconds, std::size_t passed) const {
    const Road& road = Find(track);
    const double marks = static_cast<double>(road.Marks.size());
    const double missing = marks * laps - static_cast<double>(passed);
    return seconds >= road.QuickestLap * laps && missing * road.QuickestLap <= MarksDiffer * marks;
}

// Where roads cross, over the upper one.
float Roads::HeightOver(const Road& road, engine::Vector3 place) {
    constexpr float Near = 40;  // metres
    std::pair<float, float> nearest{std::numeric_limits<float>::max(), 0};
    for (const auto& way : road.Ways)
        for (const vexa::DataPoint& point : way)
            nearest = std::min(nearest,
                               {std::max(std::hypot(point.X - place.X, point.Z - place.Z), Near), place.Y - point.Y});
    return nearest.second;
}

// A car that can't go on stands for a second. Then it is where it has passed before, or beside that where a road parts.
static bool IsPutBack(const std::vector<vexa::DataPoint>& lap, std::size_t at) {
    const vexa::DataPoint& before = lap[at - 1];
    std::size_t stands = at - 1;
    while (stands > 0 && Length(lap[stands - 1].Position() - before.Position()) < 1) --stands;
    return before.TimeStamp - lap[stands].TimeStamp >= StandsFor &&
           std::any_of(lap.begin(), lap.begin() + static_cast<std::ptrdiff_t>(at), [&](const vexa::DataPoint& point) {
               return Length(point.Position() - lap[at].Position()) < PutBesides;
           });
}

// Faster than any tyre holds. Who is turned by a wall is slow behind it.
static bool TurnsTooHard(const std::vector<vexa::DataPoint>& lap, std::size_t drivesFrom, std::size_t at) {
    if (at < drivesFrom + PointsOfBend || at + PointsOfBend >= lap.size()) return false;
    const vexa::DataPoint &from = lap[at - PointsOfBend], &to = lap[at + PointsOfBend];
    engine::Vector3 before = lap[at].Position() - from.Position(), after = to.Position() - lap[at].Position();
    before.Y = after.Y = 0;
    const float one = Length(before), other = Length(after), seconds = (to.TimeStamp - from.TimeStamp) / 2;
    const float aside = Length(before * other - after * one) / std::max({one, other, 1e-6f});
    return aside > HardestBend * seconds * seconds;
}

bool Roads::CanBe(const std::string& track, const std::vector<vexa::DataPoint>& lap, double seconds) const {
    const Road& road = Find(track);
    if (!Has(track) || lap.empty() || !(seconds >= road.QuickestLap) ||
        !(std::abs(static_cast<double>(lap.back().TimeStamp) - seconds) < RecordedBeside))
        return false;
    const std::vector<Mark>& marks = road.Marks;
    std::size_t passed = 0, drivesFrom = 0;
    float before = 0;
    for (std::size_t i = 0; i < lap.size(); ++i) {
        const vexa::DataPoint& point = lap[i];
        const auto isNear = [&](const Mark& mark) { return Between(point.Position(), mark) < NearRoad; };
        if (!std::isfinite(point.Rx + point.Ry + point.Rz + point.Rw) || !(point.TimeStamp >= before) ||
            point.TimeStamp > before + LongestGap || (!marks.empty() && std::ranges::none_of(marks, isNear)))
            return false;
        const float way = i > 0 ? Length(point.Position() - lap[i - 1].Position()) : 0;
        const auto isAt = [&](engine::Vector3 mark) {
            return Length(point.Position() - mark) < NearMark && std::abs(point.Y - mark.Y) < NearHeight;
        };
        if (way > Fastest * (point.TimeStamp - before)) {
            if (!IsPutBack(lap, i)) return false;
            drivesFrom = i;
        }
        if (HeightOver(road, point.Position()) > HighestLeap || TurnsTooHard(lap, drivesFrom, i)) return false;
        before = point.TimeStamp;
        while (passed < marks.size() && std::ranges::any_of(marks[passed], isAt)) ++passed;
    }
    return passed == marks.size();
}

// Seconds by which a lap can show a wrong time: a car is seen ten times a second, and may cross the line quicker or
// slower than others.
static constexpr double ShownBeside = 0.15;

double Roads::TimeOf(const std::string& track, const std::vector<vexa::DataPoint>& lap, double told) const {
    const Road& road = Find(track);
    // What is missing between the line and the first point, and from the last one to the line. The first lap begins on
    // the grid, behind it.
    const float before = std::max(Dot(lap.front().Position() - road.Line, road.Pace), 0.0f),
                after = Dot(road.Line - lap.back().Position(), road.Pace);
    const auto shown = static_cast<double>(before + lap.back().TimeStamp + after);
    return told >= shown - ShownBeside ? told : shown + ShownBeside;
}

}  // namespace server
