#pragma once

#include <cstdint>
#include <functional>
#include <mutex>
#include <string>
#include <unordered_map>
#include <vector>

#include "protocol/BackendRecords.h"
#include "server/Database.h"
#include "server/people/People.h"
#include "server/second/Schedule.h"

namespace server {

// Lists of players by what they have reached: boards of highscores, and the ranking by trophies. A board keeps
// everybody's highest score, such as the points that he has won in an event. So that a new world isn't empty, the
// server makes up people who stand among the players.
class Scores {
public:
    // The names of teams, by the ids of their members.
    using TeamNames = std::function<std::unordered_map<int, std::string>()>;
    Scores(Database& database, const People& people, TeamNames teams);

    struct Driver {
        int User = 0;
        std::int64_t Since = 0;  // when he first came to this server
    };
    // Keeps a score that a driver has sent. In an event, he gets no more points than he can have won by now. Returns
    // false and keeps nothing when a score is negative or absurdly high, when its event isn't running, or when the
    // driver already stands on very many boards.
    bool Keep(const Driver& driver, const vexa::HighscorePost& score, std::int64_t now);

    struct Wanted {
        std::string Board;        // the ranking by trophies when it is empty
        std::string Filter;       // names a ranking within the board, which may have several
        std::string CountryCode;  // everybody when it is empty
        int Around = 0;           // the user in the middle of the page; 0 for a page that begins at the top
        int Start = 0;            // moves the page down the list by this number of entries
        int Count = 0;            // how many entries it has
    };
    static constexpr int MostShown = 10000;  // entries of a page
    // A page as JSON text: it may hold thousands of entries.
    std::string Page(const Wanted& wanted, std::int64_t now);

    const server::Schedule& Schedule() const { return _schedule; }

private:
    struct Entry {
        int User = 0;
        double Score = 0;  // decides the place in the list; in the ranking by trophies, it is the trophies
        std::string Name, CountryCode, Avatar;
        int Trophies = 0;
        std::string Team = {};  // set only for made-up people; `_teams` names the teams of players
    };
    // All entries of a board, the best first.
    std::vector<Entry> Collect(const Wanted& wanted, std::int64_t now);
    std::vector<Entry> ReadPlayers(const Wanted& wanted);
    // A row has a player's id, name, country, avatar, trophies and score.
    std::vector<Database::Row> ReadRows(const Wanted& wanted);
    void AddMadeUp(std::vector<Entry>& entries, const Wanted& wanted, std::int64_t now);
    // Adds an entry to a page's text.
    static void Write(std::string& text, int place, const Entry& entry, const std::string& team);
    int TrophiesOf(const Person& person, std::int64_t now);  // may be some minutes old: counting them takes long
    // More points than this nobody can have won in an event by `now` when he has taken part since `since`.
    double MostPointsBy(std::int64_t now, std::int64_t since) const;
    double EventPoints(const Person& person, const Schedule::Event& event, std::int64_t now) const;

    Database& _database;
    const People& _people;
    const TeamNames _teams;
    server::Schedule _schedule;
    const double _quickestPace;    // points a second that an event's best driver can win
    std::mutex _counting;          // guards the next two
    std::int64_t _countedAt = -1;  // when `_trophies` were last counted: the time in seconds, divided by 600
    std::vector<int> _trophies;    // of all made-up people
};

}  // namespace server
