#pragma once

#include <array>
#include <memory>
#include <string>

#include "engine/base/text/Json.h"

namespace server {

// Serves any number of players on one thread. A bigger relay is several processes, since rooms share nothing. Race
// rooms, matchmaking and chat rooms have a port each.
class RelayServer {
public:
    // Matchmaking and chat listen at the two ports behind `port`; 0 takes any three free ports. Matches are sent to one
    // of `relays`, a list like the one that the game reads; without such a list, to this relay. On a developer's relay
    // races may end early.
    explicit RelayServer(const std::string& host = "127.0.0.1", int port = 0, engine::Json relays = {},
                         bool isDevelopers = false);
    // Listens at three ports that another process has opened: `listening` holds the file descriptors of their sockets.
    RelayServer(const std::array<int, 3>& listening, bool isDevelopers);
    ~RelayServer();

    int Port() const;  // 0 when another program holds one of the three ports
    int MatchmakingPort() const;
    int ChatPort() const;
    int SecondsAlone() const;  // how long nobody has been connected

private:
    struct Inside;
    std::unique_ptr<Inside> _inside;
};

}  // namespace server
