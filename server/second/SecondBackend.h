#pragma once

#include <filesystem>
#include <functional>
#include <string>

#include "server/Listener.h"
#include "server/second/Scores.h"

namespace server {

// The second backend: public profiles, highscores, rankings and the featured-car events. Players log in with a cookie.
class SecondBackend {
public:
    // Which country an account of the game server has chosen; empty for an unknown one.
    using CountryOf = std::function<std::string(const std::string& account)>;

    SecondBackend(const std::filesystem::path& folder, const People& people, CountryOf countryOf, int relayPort = 6000);

    HttpReply Handle(const HttpCall& call);

private:
    HttpReply LogIn(const HttpCall& call);
    HttpReply Profile(const HttpCall& call);
    HttpReply UpdateProfile(const HttpCall& call);
    HttpReply Post(const HttpCall& call);
    HttpReply List(const HttpCall& call);
    HttpReply Events(const HttpCall& call);
    HttpReply Servers(const HttpCall& call);
    HttpReply Metadata(const HttpCall& call);

    const std::filesystem::path _relays;  // their list, where the server's owner has written one
    const int _relayPort;                 // of the one beside this server
    Database _database;
    CountryOf _countryOf;
    Scores _scores;
};

}  // namespace server
