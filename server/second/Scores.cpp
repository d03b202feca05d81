#include "server/second/Scores.h"

#include <algorithm>
#include <cmath>

#include "engine/base/Files.h"
#include "server/Caller.h"
#include "server/Roads.h"

namespace server {

using engine::Files, engine::Json;

static constexpr std::size_t LongestName = 64;
static constexpr float HighestScore = 86'400;                 // winning this many points takes days of driving
static constexpr int MostBoards = 1000;                       // boards on which one player may stand
static constexpr double PartInEvents = 0.45;                  // share of the made-up people that takes part
static constexpr double LeastPoints = 20, MostPoints = 5000;  // of made-up people in an event

// The most points a second that a player can win in an event. He drives the event's car, always gets the shortest
// track, and wins each race. After one race in three his points are multiplied by `rewardMultiplier`.
static double QuickestPace() {
    const Json rules = Files::ReadJson(Files::Content() / "config/rules.json"),
               challenge = Files::ReadJson(Files::Content() / "catalog/car-challenge.json"),
               laps = Files::ReadJson(Files::Content() / "catalog/quickest-laps.json");
    double shortest = 3600;  // seconds
    for (const auto& [track, seconds] : laps.Fields())
        shortest = std::min(shortest, seconds.AsNumber() * Roads::Shared().LapsOf(track));
    const double points = rules["chestPointsByPosition"][0].AsNumber() * challenge["PointsFactor"].AsNumber();
    const double ofThreeRaces = points * (2 + rules["rewardMultiplier"].AsNumber());
    return ofThreeRaces / 3 / shortest;
}

Scores::Scores(Database& database, const People& people, TeamNames teams)
    : _database(database), _people(people), _teams(std::move(teams)), _quickestPace(QuickestPace()) {
    _database.Run(
        "CREATE TABLE IF NOT EXISTS scores (board TEXT NOT NULL, filter TEXT NOT NULL, user INTEGER NOT NULL, "
        "score REAL NOT NULL, PRIMARY KEY (board, filter, user))");
    _database.Run("CREATE INDEX IF NOT EXISTS scores_by_user ON scores (user)");
    // An earlier version took any score.
    _database.Transaction(
        [this] { _database.Run("DELETE FROM scores WHERE score > ?", {static_cast<std::int64_t>(HighestScore)}); });
}

bool Scores::Keep(const Driver& driver, const vexa::HighscorePost& score, std::int64_t now) {
    const bool isSound = !score.Leaderboard.empty() && score.Leaderboard.size() <= LongestName &&
                         score.Filter.size() <= LongestName && score.Score >= 0 && score.Score <= HighestScore;
    if (!isSound || !_schedule.TakesScores(score.Leaderboard, now)) return false;
    auto believed = static_cast<double>(score.Score);
    if (const auto event = _schedule.OfBoard(score.Leaderboard, now)) {
        // The player gets no more points than he can have won since the event began. If he came to this server later,
        // only the time since then counts.
        believed = std::min(believed, std::floor(MostPointsBy(now, std::max(event->Start, driver.Since))));
    }
    return _database.Transaction([&] {
        const auto others = _database.Run("SELECT count(*) FROM scores WHERE user = ? AND (board, filter) <> (?, ?)",
                                          {driver.User, score.Leaderboard, score.Filter});
        if (NumberIn<int>(others[0][0]) >= MostBoards) return false;
        _database.Run(
            "INSERT INTO scores (board, filter, user, score) VALUES (?, ?, ?, CAST(? AS REAL)) "
            "ON CONFLICT (board, filter, user) DO UPDATE SET score = max(score, excluded.score)",
            {score.Leaderboard, score.Filter, driver.User, std::to_string(believed)});
        return true;
    });
}

std::vector<Database::Row> Scores::ReadRows(const Wanted& wanted) {
    const std::string columns = "SELECT id, name, country, avatar, trophies, ";
    // `ranked` is 0 for a player who may have made his account only to lead a list with it. He isn't listed for anybody
    // else. Only the page around him, which he alone can ask for, lists him.
    const std::string isListed = "(? = '' OR country = ?) AND (ranked OR id = ?)";
    if (wanted.Board.empty())
        return _database.Run(columns + "trophies FROM users WHERE " + isListed,
                             {wanted.CountryCode, wanted.CountryCode, wanted.Around});
    // `home` stands for the net address from which a player logs in, and `place_at_home` counts the players there, the
    // best first.
    const std::string board =
        columns +
        "score FROM (SELECT users.*, score, row_number() OVER (PARTITION BY home ORDER BY score DESC) AS place_at_home "
        "FROM scores JOIN users ON id = user WHERE board = ? AND filter = ? AND " +
        isListed + ")";
    std::vector<Database::Value> values{wanted.Board, wanted.Filter, wanted.CountryCode, wanted.CountryCode,
                                        wanted.Around};
    if (!wanted.Around) return _database.Run(board, values);
    // The page around a player gives him his place, and in an event this place wins a prize. Somebody else could log in
    // under many names to push him down. So of each home only the best players are listed, at most Caller::MostCounted.
    // The player's own home has no such limit, and neither have players whose home isn't known.
    values.insert(values.end(), {Caller::MostCounted, wanted.Around});
    return _database.Run(
        board + " WHERE place_at_home <= ? OR home = '' OR home = (SELECT home FROM users WHERE id = ?)", values);
}

std::vector<Scores::Entry> Scores::ReadPlayers(const Wanted& wanted) {
    const std::vector<Database::Row> rows = ReadRows(wanted);
    std::vector<Entry> entries;
    entries.reserve(rows.size() + _people.All().size());
    for (const Database::Row& row : rows)
        entries.push_back(
            {NumberIn<int>(row[0]), NumberIn<double>(row[5]), row[1], row[2], row[3], NumberIn<int>(row[4])});
    return entries;
}

double Scores::MostPointsBy(std::int64_t now, std::int64_t since) const {
    return _quickestPace * static_cast<double>(std::max<std::int64_t>(now - since, 0));
}

// What a made-up person has won in an event by now; 0 when he takes no part.
double Scores::EventPoints(const Person& person, const Schedule::Event& event, std::int64_t now) const {
    if (person.Joined() > now || person.Draw(event.Id) > PartInEvents) return 0;
    const double form = person.Draw(event.Id + "/form");
    const double most = LeastPoints + (MostPoints - LeastPoints) * (0.25 + 0.75 * person.Skill) * person.Zeal * form;
    const double won = most * person.ProgressAt(now, event.Start, event.End);
    // All points of a session count as soon as it begins. So in the event's first minutes, they could be more than
    // anybody can have won. Those who win less in the end are also slower, or all would have the same points then.
    const double pace = most / MostPoints;
    const double inReach = pace * MostPointsBy(now, std::max(event.Start, person.Joined()));
    const bool hasFinishedRace = inReach >= LeastPoints;
    return hasFinishedRace ? std::floor(std::min(won, inReach)) : 0;
}

// Made-up people stand in the ranking by trophies and on the boards of events.
void Scores::AddMadeUp(std::vector<Entry>& entries, const Wanted& wanted, std::int64_t now) {
    const bool isRanking = wanted.Board.empty();
    const auto event = _schedule.OfBoard(wanted.Board, now);
    if (!isRanking && !event) return;
    for (const Person& person : _people.All()) {
        if (!wanted.CountryCode.empty() && person.CountryCode != wanted.CountryCode) continue;
        const int trophies = TrophiesOf(person, now);
        const double score = isRanking ? trophies : EventPoints(person, *event, now);
        if (score <= 0) continue;
        const std::string team = person.Team < 0 ? "" : _people.Teams()[static_cast<std::size_t>(person.Team)].Name;
        // The number of a made-up person serves as his user id. The ids of players are all higher.
        entries.push_back({person.Number, score, person.Name, person.CountryCode, person.Avatar, trophies, team});
    }
}

std::vector<Scores::Entry> Scores::Collect(const Wanted& wanted, std::int64_t now) {
    std::vector<Entry> entries = ReadPlayers(wanted);
    AddMadeUp(entries, wanted, now);
    std::ranges::sort(entries, [](const Entry& a, const Entry& b) {
        return a.Score != b.Score ? a.Score > b.Score : a.User < b.User;
    });
    return entries;
}

int Scores::TrophiesOf(const Person& person, std::int64_t now) {
    // Trophies change by the hour; counting them again for each page isn't worth it.
    constexpr std::int64_t KeptFor = 600;  // seconds
    const std::lock_guard lock(_counting);
    const std::int64_t period = now / KeptFor;
    if (period != _countedAt) {
        _countedAt = period;
        _trophies.clear();
        for (const Person& each : _people.All()) _trophies.push_back(each.TrophiesAt(now));
    }
    return _trophies[static_cast<std::size_t>(person.Number) - 1];
}

// Writes the text without building a tree of JSON first. A page may have thousands of entries, and their trees would
// take longer than everything else.
void Scores::Write(std::string& text, int place, const Entry& entry, const std::string& team) {
    const auto quoted = [](const std::string& value) { return Json(value).Text(); };
    text += "{\"Id\":";
    text += std::to_string(place);
    text += ",\"Score\":";
    text += Json(entry.Score).Text();
    text += ",\"User\":{\"Id\":";
    text += std::to_string(entry.User);
    text += ",\"PublicUsername\":";
    text += quoted(entry.Name);
    text += ",\"CountryCode\":";
    text += quoted(entry.CountryCode);
    text += ",\"VeterancyRating\":";
    text += std::to_string(entry.Trophies);
    text += ",\"UserData\":{\"Avatar\":";
    text += quoted(entry.Avatar);
    if (!team.empty()) text += ",\"Team\":" + quoted(team);
    text += "}}}";
}

std::string Scores::Page(const Wanted& wanted, std::int64_t now) {
    const std::vector<Entry> entries = Collect(wanted, now);
    const int total = static_cast<int>(entries.size()), count = std::clamp(wanted.Count, 0, MostShown);
    int first = 0;
    const auto own = std::ranges::find(entries, wanted.Around, &Entry::User);
    if (wanted.Around && own != entries.end()) {
        const int ownIndex = static_cast<int>(own - entries.begin());
        const int startWithOwnInMiddle = ownIndex - count / 2, startOfLastFullPage = total - count;
        first = std::max(0, std::min(startWithOwnInMiddle, startOfLastFullPage));
    }
    first = std::clamp(first + wanted.Start, 0, total);
    const int end = first + std::min(count, total - first);
    std::string text =
        "{\"Start\":" + std::to_string(first) + ",\"Count\":" + std::to_string(end - first) + ",\"Scores\":[";
    text.reserve(static_cast<std::size_t>(end - first) * 200 + 100);
    // The game shows teams only in the ranking by trophies. For other boards, the teams of players aren't looked up.
    const auto teams = wanted.Board.empty() ? _teams() : std::unordered_map<int, std::string>();
    for (int i = first; i < end; ++i) {
        const Entry& entry = entries[static_cast<std::size_t>(i)];
        if (i > first) text += ',';
        const auto team = teams.find(entry.User);
        Write(text, i + 1, entry, team == teams.end() ? entry.Team : team->second);
    }
    return text + "]}";
}

}  // namespace server
