#pragma once

#include <atomic>
#include <cstdint>
#include <filesystem>
#include <string>
#include <vector>

#include "engine/base/text/Json.h"
#include "protocol/PlayerRecords.h"

namespace server {

// Somebody whom the server makes up, so that a new world isn't empty. Nothing that he does is stored: what he has done
// by a certain time is worked out from that time alone.
struct Person {
    int Number = 0;
    std::string Id, Name, CountryCode, Avatar;
    const std::atomic<std::int64_t>* WorldBegan = nullptr;  // when the server's world began, in seconds since 1970
    std::int64_t JoinedAfter = 0;                           // seconds after that; below 0 for most people
    double Skill = 0;                                       // 0..1; few are good
    double Zeal = 0;                                        // the part of all days on which he plays
    int Team = -1;                                          // index in People::Teams; -1 for none

    std::int64_t Joined() const { return *WorldBegan + JoinedAfter; }
    // How many trophies he has won by `now`. On the days on which he plays, he wins some in each session.
    int TrophiesAt(std::int64_t now) const;
    // Which share of his sessions between `from` and `to` is over by `now`: 0 at first, 1 after the last session.
    double ProgressAt(std::int64_t now, std::int64_t from, std::int64_t to) const;
    // A number from 0 to 1 that looks random, but is always the same for this person and this text. The text names what
    // the number decides, so that each decision has a number of its own.
    double Draw(const std::string& about) const;

private:
    int SessionsOn(std::int64_t day) const;
    int SessionsBetween(std::int64_t from, std::int64_t to) const;
};

// A team that made-up people have founded.
struct PeoplesTeam {
    std::string Id, Name, Description, Emblem, CountryCode;
    std::vector<const Person*> Members;  // its founder first
};

// All people whom the server makes up, and their teams.
class People {
public:
    // Makes all people. `folder` is the server's data folder, which keeps the time at which its world began. Some
    // people joined before that time, and some join later.
    explicit People(const std::filesystem::path& folder);
    People(const People&) = delete;

    // Called after the machine's clock was set. While the world's beginning lies in the future by that clock, the time
    // at which this was first noticed counts instead.
    void FollowClock();

    const std::vector<Person>& All() const { return _all; }
    const std::vector<PeoplesTeam>& Teams() const { return _teams; }
    const PeoplesTeam* TeamById(const std::string& id) const;  // null for a team that players have founded
    // A record like that of a player. It holds only the person's id, profile and team.
    vexa::PlayerDTO Record(const Person& person) const;

private:
    void MakeTeams(const engine::Json& emblems);

    const std::filesystem::path _folder;
    std::atomic<std::int64_t> _worldBegan;
    std::vector<Person> _all;
    std::vector<PeoplesTeam> _teams;
};

}  // namespace server
