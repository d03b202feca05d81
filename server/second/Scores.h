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

// Highscores, of which everybody's best is kept, and the ranking by trophies. Made-up people stand among the players.
class Scores {
public:
    // The names of teams, by the ids of their members.
    using TeamNames = std::function<std::unordered_map<int, std::string>()>;
    Scores(Database& database, const People& people, TeamNames teams);

    struct Driver {
        int User = 0;
        std::int64_t Since = 0;  // when he came here
    };
    // Keeps a score; of an event's points only as many as the driver can have won since he came. False for a score that
    // can't be, or that comes before or after its event.
    bool Keep(const Driver& driver, const vexa::HighscorePost& score, std::int64_t now);

    struct Wanted {
        std::string Board;         // the ranking by trophies when it is empty
        std::string Filter;        // which of the board's rankings: a board may have several
        std::string CountryCode;   // everybody when it is empty
        int Start = 0, Count = 0;  // entries; Start counts from the top, or from the beginning of the page of `Around`
        // The user in the middle of the page; 0 for none. In an event his place on this page decides his prize. So that
        // nobody pushes him down with false accounts, other net addresses are listed with their best few players only.
        int Around = 0;
    };
    static constexpr int MostShown = 10000;  // entries of a page
    // A page as JSON text: it may hold thousands of entries.
    std::string Page(const Wanted& wanted, std::int64_t now);

    const server::Schedule& Schedule() const { return _schedule; }

private:
    struct Entry {
        int User = 0;
        double Score = 0;
        std::string Name, CountryCode, Avatar;
        int Trophies = 0;
        std::string Team = {};  // only of made-up people
        bool IsMadeUp = false;
    };
    // All entries of a board, the best first.
    std::vector<Entry> Collect(const Wanted& wanted, std::int64_t now);
    std::vector<Entry> ReadPlayers(const Wanted& wanted);
    void AddMadeUp(std::vector<Entry>& entries, const Wanted& wanted, std::int64_t now);
    // Adds an entry to a page's text.
    static void Write(std::string& text, int place, const Entry& entry, const std::string& team);
    int TrophiesOf(const Person& person, std::int64_t now);  // may be some minutes old: counting them takes long
    double EventPoints(const Person& person, const Schedule::Event& event, std::int64_t now) const;

    Database& _database;
    const People& _people;
    const TeamNames _teams;
    server::Schedule _schedule;
    const double _quickestPace;  // points a second that an event's best driver can win
    std::mutex _counting;
    std::int64_t _countedAt = -1;  // when `_trophies` were counted, in steps of ten minutes
    std::vector<int> _trophies;    // of all made-up people
};

}  // namespace server
