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

static constexpr std::int64_t Day = 86400, Hour = 3600;  // seconds

static constexpr int Count = 700;                             // people
static constexpr float EarliestDays = -240, LatestDays = 90;  // when they join, in days after the world began
static constexpr std::size_t MostMembers = 46;                // of a team, which leaves room for players

// People play in sessions: some races one after the other.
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
static double AsShare(std::uint64_t drawn) {
    return static_cast<double>(drawn >> 11) / static_cast<double>(1ull << 53);
}

double Person::Draw(const std::string& about) const {
    std::uint64_t hash = 1469598103934665603ull;
    for (const char c : about) hash = (hash ^ static_cast<unsigned char>(c)) * 1099511628211ull;
    return AsShare(Mix(static_cast<std::uint64_t>(Number), hash));
}

int Person::SessionsOn(std::int64_t day) const {
    const std::uint64_t drawn = Mix(static_cast<std::uint64_t>(Number), static_cast<std::uint64_t>(day));
    if (AsShare(drawn) >= Zeal) return 0;
    return 1 + static_cast<int>(AsShare(Mix(drawn, 1)) * Zeal * MostSessions);
}

// On a day of play, a person's sessions follow each other without a break. They begin in his evening, which is at
// another hour of the server's clock for each person, as if people lived all over the world.
int Person::SessionsBetween(std::int64_t from, std::int64_t to) const {
    constexpr std::uint64_t ForEvening = 77;  // SessionsOn draws with the numbers of days, which are far higher
    const std::int64_t evening = Mix(static_cast<std::uint64_t>(Number), ForEvening) % 24 * Hour;
    // A day early: on a machine whose clock was never set, `from` may lie before 1970, where the division rounds up.
    const std::int64_t firstDay = (from - evening) / Day - 1;
    int sessions = 0;
    for (std::int64_t day = firstDay; day * Day + evening <= to; ++day) {
        const int today = SessionsOn(day);
        for (int i = 0; i < today; ++i) {
            const std::int64_t begin = day * Day + evening + i * LengthOfSession;
            if (begin >= from && begin < to) ++sessions;
        }
    }
    return sessions;
}

int Person::TrophiesAt(std::int64_t now) const {
    const std::int64_t joined = Joined();
    if (now <= joined) return 0;
    // Better drivers race in later leagues, where a session brings more trophies.
    const double each = LeastTrophies + (MostTrophies - LeastTrophies) * Skill * Skill;
    return static_cast<int>(std::lround(each * SessionsBetween(joined, now)));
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

// A name as people choose it: a first and a last name, or something made from one of them.
static std::string MakeName(const std::vector<std::string>& names, Random& random) {
    if (names.empty()) return "Driver " + std::to_string(random.Range(100, 1000));
    static constexpr std::array titles{"Mr", "Ms", "Dr", "Captain", "Uncle", "Aunt", "Coach"};
    static constexpr std::array trades{"Racing", "Motors", "Garage", "Autosport", "Speed Shop"};
    static constexpr std::array words{"Turbo",   "Gravel", "Apex",   "Sideways", "Hairpin", "Midnight",
                                      "Diesel",  "Dusty",  "Torque", "Clutch",   "Chicane", "Drifty",
                                      "Redline", "Rusty",  "Sunday", "Nitro",    "Throttle"};
    // The first name comes from one of `names`, and the last name from another.
    const std::string &one = random.Pick(names), &other = random.Pick(names);
    const std::string first = one.substr(0, one.find(' ')), last = other.substr(other.find(' ') + 1);
    const int number = random.Range(2, 100);
    // Chooses a word of the list by `number`, so that nothing more has to be drawn.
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

// When the world of that folder began. The file "world.json" keeps it.
static std::int64_t BeginningOf(const std::filesystem::path& folder) {
    const std::filesystem::path file = folder / "world.json";
    const engine::ParsedJson world = engine::ParseJson(Files::Read(file).value_or(""));
    const std::int64_t now = Clock::Now(), began = world ? world.Value["Began"].AsInt() : 0;
    const auto keep = [&](std::int64_t time) {
        engine::LastingFile::Write(file, Json::Object({{"Began", time}}).Text());
        return time;
    };
    // A new folder has no beginning yet. A beginning that a wrong clock has written may lie too long ago.
    if (began < Clock::Earliest) return keep(now);

    // When the beginning lies in the future, the clock was wrong then, or is wrong now. So a second beginning, by
    // today's clock, counts for a week. If the first one still lies in the future after that, it is dropped.
    const std::int64_t second = world.Value["Meanwhile"].AsInt();  // 0 when there is none
    const bool hasBegun = began <= now;
    if (hasBegun) {
        if (second == 0) return began;
        return keep(began);  // the clock was put right, so the file no longer needs a second beginning
    }
    const bool hasSecond = second >= Clock::Earliest && second <= now;
    if (!hasSecond) {
        engine::LastingFile::Write(file, Json::Object({{"Began", began}, {"Meanwhile", now}}).Text());
        return now;
    }
    const bool isWeekOver = now >= second + 7 * Day;
    return isWeekOver ? keep(second) : second;
}

People::People(const std::filesystem::path& folder) : _folder(folder), _worldBegan(BeginningOf(folder)) {
    std::vector<std::string> names = ReadLines("catalog/opponent-names.txt");
    const Json sprites = Files::ReadJson(Files::Content() / "catalog/sprites.json");
    const std::vector<std::string>& countries = Countries();
    // Nobody here gets the name of one of the career's drivers, because a player can meet both in the same list.
    std::set<std::string> taken(names.begin(), names.end());
    // New names are mixed from first and last names, and a nickname has only one.
    std::erase_if(names, [](const std::string& name) { return name.find(' ') == std::string::npos; });
    Random random(11);  // the same people in each world
    for (int i = 0; i < Count; ++i) {
        Person person;
        person.Number = i + 1;
        person.Id = "driver-" + std::to_string(person.Number);
        person.Name = FreeName(MakeName(names, random), taken);
        // The product of two shares is mostly small. So most people come from the countries at the front of the list.
        const double country = static_cast<double>(random.Value()) * static_cast<double>(random.Value());
        if (!countries.empty())
            person.CountryCode = countries[static_cast<std::size_t>(country * static_cast<double>(countries.size()))];
        if (!Avatars().empty()) person.Avatar = random.Pick(Avatars());
        const float daysLater = random.Range(EarliestDays, LatestDays);
        person.WorldBegan = &_worldBegan;
        person.JoinedAfter = static_cast<std::int64_t>(daysLater * static_cast<float>(Day));
        person.Skill = static_cast<double>(random.Value()) * static_cast<double>(random.Value());
        person.Zeal = 0.15 + 0.8 * static_cast<double>(random.Value());
        _all.push_back(std::move(person));
    }
    MakeTeams(sprites["TeamEmblems"]);
}

void People::FollowClock() { _worldBegan = BeginningOf(_folder); }

void People::MakeTeams(const Json& emblems) {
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
    for (Person& person : _all) {
        const bool staysAlone = random.Range(0, 3) == 0;
        if (staysAlone) continue;
        // The product of two shares is mostly small. So most people wish for the first teams of the list, and these
        // become the largest.
        const float wish = random.Value() * random.Value();
        const int index = static_cast<int>(wish * static_cast<float>(_teams.size()));
        PeoplesTeam& team = _teams[static_cast<std::size_t>(index)];
        if (team.Members.size() >= MostMembers) continue;
        team.Members.push_back(&person);
        person.Team = index;
    }
    for (PeoplesTeam& team : _teams)
        if (!team.Members.empty()) team.CountryCode = team.Members.front()->CountryCode;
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

}  // namespace server
