#pragma once

#include <filesystem>
#include <string>
#include <unordered_map>

#include "server/Players.h"
#include "server/http/HttpCall.h"
#include "server/second/Scores.h"
#include "server/teams/Teams.h"

namespace server {

// The second backend: public profiles, highscores, rankings and the featured-car events. A player logs in with the
// token that the game server has given him, and gets a cookie, which he shows in each later call.
class SecondBackend {
public:
    SecondBackend(const std::filesystem::path& folder, const People& madeUpPeople, Players& players, Teams& teams,
                  int relayPort = 6000);

    HttpReply Handle(const HttpCall& call);

private:
    // A player has a number here, his `user`. `account` is his id at the game server.

    // An earlier version of the server believed any number of trophies that a game sent. This lowers those numbers that
    // no player can have reached.
    void CorrectTrophies();
    // The name of each player's team, by the player's `user`.
    std::unordered_map<int, std::string> TeamsOfUsers(Teams& teams);
    std::string AccountOf(int user);
    std::string CountryOf(const std::string& account);
    // The trophies that a player tells, but no more than he can have.
    std::int64_t Believed(std::int64_t trophies, const std::string& account);

    HttpReply LogIn(const HttpCall& call);
    HttpReply Profile(const HttpCall& call);
    HttpReply UpdateProfile(const HttpCall& call);
    HttpReply PostScore(const HttpCall& call);
    HttpReply ListScores(const HttpCall& call);
    HttpReply Events(const HttpCall& call);
    HttpReply Servers(const HttpCall& call);

    const std::filesystem::path _relays;  // a list of relays, if the server's owner has written this file
    const int _relayPort;                 // of the relay beside this server
    Players& _players;
    Database _database;
    Scores _scores;
};

}  // namespace server
