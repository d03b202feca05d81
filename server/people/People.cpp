#include "server/people/People.h"

#include <algorithm>
#include <array>
#include <cmath>
#include <set>
#include <sstream>

#include "engine/base/Files.h"
#include "engine/base/LastingFile.h"
#include "engine/base/Random.h"
#include "server/Avatars.h"
#include "server/Clock.h"
#include "server/Countries.h"

namespace server {

using engine::Files, engine::Json, engine::Random;

static constexpr int Count = 700;                               // people
static constexpr std::size_t MostMembers = 46;                  // leaves room for players
static constexpr std::int64_t Day = 86400, Hour = 3600;         // seconds
static constexpr double EarliestDays = -240, LatestDays = 90;   // when people join, days after the world began
static constexpr std::int64_t EarliestWorld = 1'735'689'600;    // 2025: no server of this game is older
static constexpr int MostSessions = 5;                          // a day
static constexpr std::int64_t LengthOfSession = 40 * 60;        // seconds
static constexpr double LeastTrophies = 8, MostTrophies = 130;  // a session

// A number that looks drawn, but is always the same for the same `a` and `b`.
static std::uint64_t Mix(std::uint64_t a, std::uint64_t b) {
    std::uint64_t x = a * 0x9E3779B97F4A7C15ull + b + 0x7F4A7C15ull;
    x = (x ^ (x >> 30)) * 0xBF58476D1CE4E5B9ull;
    x = (x ^ (x >> 27)) * 0x94D049BB133111EBull;
    return x ^ (x >> 31);
}
// The drawn number as a share, 0..1.
static double Part(std::uint64_t drawn) { return static_cast<double>(drawn >> 11) / static_cast<double>(1ull << 53); }

double Person::Draw(const std::string& about) const {
    std::uint64_t hash = 1469598103934665603ull;
    for (const char c : about) hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211ull;
    return Part(Mix(static_cast<std::uint64_t>(Number), hash));
}

int Person::SessionsOn(std::int64_t day) const {
    const std::uint64_t drawn = Mix(static_cast<std::uint64_t>(Number), static_cast<std::uint64_t>(day));
    if (Part(drawn) >= Zeal) return 0;
    return 1 + static_cast<int>(Part(Mix(drawn, 1)) * Zeal * MostSessions);
}

// A person's sessions of a day follow each other in his evening, wherever he lives.
int Person::SessionsBetween(std::int64_t from, std::int64_t to) const {
    constexpr std::uint64_t AboutEvening = 77;  // any number that no day has: SessionsOn draws by the day
    const std::int64_t evening = Mix(static_cast<std::uint64_t>(Number), AboutEvening) % 24 * Hour;
    int sessions = 0;
    // One day is taken off, since the division rounds up for times before 1970, which a wrong clock may bring.
    for (std::int64_t day = (from - evening) / Day - 1; day * Day + evening <= to; ++day) {
        const int today = SessionsOn(day);
        for (int i = 0; i < today; ++i) {
            const std::int64_t played = day * Day + evening + i * LengthOfSession;
            sessions += played >= from && played < to;
        }
    }
    return sessions;
}

int Person::TrophiesAt(std::int64_t now) const {
    if (now <= Joined) return 0;
    // The better he drives, the later the league in which he races, and later ones bring more trophies.
    const double each = LeastTrophies + (MostTrophies - LeastTrophies) * Skill * Skill;
    return static_cast<int>(std::lround(each * SessionsBetween(Joined, now)));
}

double Person::ProgressAt(std::int64_t now, std::int64_t from, std::int64_t to) const {
    const int all = SessionsBetween(from, to);
    return all == 0 ? 0 : static_cast<double>(SessionsBetween(from, std::min(now, to))) / all;
}

static std::vector<std::string> ReadLines(const char* file) {
    std::vector<std::string> lines;
    std::istringstream text(Files::Read(Files::Content() / file).value_or(""));
    for (std::string line; std::getline(text, line);)
        if (!line.empty()) lines.push_back(line);
    return lines;
}

// A name as people choose it: some take a real one, the others what was still free.
static std::string MakeName(const std::vector<std::string>& names, Random& random) {
    if (names.empty()) return "Driver " + std::to_string(random.Range(100, 1000));
    static constexpr std::array titles{"Mr", "Ms", "Dr", "Captain", "Uncle", "Aunt", "Coach"};
    static constexpr std::array trades{"Racing", "Motors", "Garage", "Autosport", "Speed Shop"};
    static constexpr std::array words{"Turbo",   "Gravel", "Apex",   "Sideways", "Hairpin", "Midnight",
                                      "Diesel",  "Dusty",  "Torque", "Clutch",   "Chicane", "Drifty",
                                      "Redline", "Rusty",  "Sunday", "Nitro",    "Throttle"};
    const std::string &whole = random.Pick(names), &other = random.Pick(names);
    const std::string first = whole.substr(0, whole.find(' ')), last = other.substr(other.find(' ') + 1);
    const int number = random.Range(2, 100);
    const auto pick = [number](const auto& list) {
        return std::string(list[static_cast<std::size_t>(number) % list.size()]);
    };
    switch (random.Range(0, 9)) {
        case 0:
            return first + std::to_string(number);
        case 1:
            return last + "_" + first;
        case 2:
            return first + "." + last.substr(0, 1);
        case 3:
            return pick(titles) + " " + last;
        case 4:
            return pick(words) + first;
        case 5:
            return last + " " + pick(trades);
        default:
            return first + " " + last;
    }
}

// A name that is taken gets a number. It varies, as if people had chosen it.
static std::string FreeName(const std::string& wish, std::set<std::string>& taken) {
    std::string name = wish;
    for (std::size_t number = 2 + taken.size() % 90; !taken.insert(name).second; ++number)
        name = wish + " " + std::to_string(number);
    return name;
}

// When the world of that folder began. The file keeps it.
static std::int64_t BeginningOf(const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / "world.json";
    const engine::ParsedJson world = engine::ParseJson(Files::Read(file).value_or(""));
    const std::int64_t now = Clock::Now(), began = world ? world.Value["Began"].AsInt() : 0;
    const auto keep = [&](std::int64_t time) {
        engine::LastingFile::Write(file, Json::Object({{"Began", time}}).Text());
        return time;
    };
    // A new folder, or one whose clock was wrong at the first start: all its people would have played for years.
    if (began < EarliestWorld) return keep(now);
    // When the beginning lies in the future, the clock was wrong then, or is wrong now. For a week the file keeps that
    // beginning, in case that the clock comes back, and `meanwhile` counts instead.
    const std::int64_t meanwhile = world.Value["Meanwhile"].AsInt();  // 0 when it isn't needed
    if (began <= now) return meanwhile == 0 ? began : keep(began);
    if (meanwhile >= EarliestWorld && meanwhile <= now) return now < meanwhile + 7 * Day ? meanwhile : keep(meanwhile);
    engine::LastingFile::Write(file, Json::Object({{"Began", began}, {"Meanwhile", now}}).Text());
    return now;
}

People::People(const std::filesystem::path& folder) {
    const std::int64_t worldBegan = BeginningOf(folder);
    std::vector<std::string> names = ReadLines("catalog/opponent-names.txt");
    const Json sprites = Files::ReadJson(Files::Content() / "catalog/sprites.json");
    const std::vector<std::string>& countries = Countries();
    // Names of the game's own drivers are taken: a player meets both in one list.
    std::set<std::string> taken(names.begin(), names.end());
    // Names are mixed from parts, and a nickname has only one.
    std::erase_if(names, [](const std::string& name) { return name.find(' ') == std::string::npos; });
    Random random(11);  // the same people in each world
    for (int i = 0; i < Count; ++i) {
        Person person;
        person.Number = i + 1;
        person.Id = IdBegins + std::to_string(person.Number);
        person.Name = FreeName(MakeName(names, random), taken);
        // Some countries play more than others.
        const double country = static_cast<double>(random.Value()) * static_cast<double>(random.Value());
        if (!countries.empty())
            person.CountryCode = countries[static_cast<std::size_t>(country * static_cast<double>(countries.size()))];
        if (!Avatars().empty()) person.Avatar = random.Pick(Avatars());
        person.Joined = worldBegan + static_cast<std::int64_t>(random.Range(static_cast<float>(EarliestDays),
                                                                            static_cast<float>(LatestDays)) *
                                                               static_cast<float>(Day));
        person.Skill = static_cast<double>(random.Value()) * static_cast<double>(random.Value());
        person.Zeal = 0.15 + 0.8 * static_cast<double>(random.Value());
        _all.push_back(std::move(person));
    }
    FoundTeams(sprites["TeamEmblems"]);
}

const PeoplesTeam* People::TeamById(const std::string& id) const {
    const auto found = std::ranges::find(_teams, id, &PeoplesTeam::Id);
    return found == _teams.end() ? nullptr : &*found;
}

vexa::PlayerDTO People::Record(const Person& person) const {
    vexa::PlayerDTO record;
    record.Id = person.Id;
    record.Profile = {.Name = person.Name, .CountryCode = person.CountryCode, .Avatar = person.Avatar};
    if (person.Team >= 0) {
        const PeoplesTeam& team = _teams[static_cast<std::size_t>(person.Team)];
        record.TeamInformation = {.TeamId = team.Id, .TeamName = team.Name};
    }
    return record;
}

void People::TellApart(const std::vector<Face>& list) const {
    for (std::size_t i = 0; i < list.size(); ++i) {
        if (!list[i].IsMadeUp) continue;
        std::string& avatar = *list[i].Avatar;
        // The next face counts only if it is a player's: a made-up one is changed in its own turn.
        const auto isTaken = [&](const std::string& wish) {
            return (i > 0 && *list[i - 1].Avatar == wish) || (i > 1 && *list[i - 2].Avatar == wish) ||
                   (i + 1 < list.size() && !list[i + 1].IsMadeUp && *list[i + 1].Avatar == wish);
        };
        if (!isTaken(avatar)) continue;
        const auto own = std::ranges::find(Avatars(), avatar);
        // Searched from the person's own face on, so that different faces don't all change to the same.
        const auto next = std::find_if_not(own, Avatars().end(), isTaken);
        const auto found = next != Avatars().end() ? next : std::find_if_not(Avatars().begin(), own, isTaken);
        if (found != Avatars().end()) avatar = *found;
    }
}

void People::FoundTeams(const Json& emblems) {
    Random random(23);  // the same teams in each world
    for (const std::string& line : ReadLines("catalog/teams.txt")) {
        const std::size_t end = line.find('|');  // between name and description
        PeoplesTeam team;
        team.Id = "team-" + std::to_string(_teams.size() + 1);
        team.Name = line.substr(0, end);
        if (end != std::string::npos) team.Description = line.substr(end + 1);
        if (emblems.Size() > 0) team.Emblem = random.Pick(emblems.Items()).AsString();
        _teams.push_back(std::move(team));
    }
    if (_teams.empty()) return;
    // Two in three have a team, and some teams have grown larger than others.
    for (Person& person : _all) {
        if (random.Range(0, 3) == 0) continue;
        const float wish = random.Value() * random.Value();
        person.Team = static_cast<int>(wish * static_cast<float>(_teams.size()));
        PeoplesTeam& team = _teams[static_cast<std::size_t>(person.Team)];
        if (team.Members.size() >= MostMembers)
            person.Team = -1;
        else
            team.Members.push_back(&person);
    }
    for (PeoplesTeam& team : _teams)
        if (!team.Members.empty()) team.CountryCode = team.Members.front()->CountryCode;
}

}  // namespace server
