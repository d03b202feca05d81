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
    // Race rooms use the port `port`, matchmaking uses `port` + 1 and chat uses `port` + 2. If `port` is 0, any three
    // free ports are taken. Matchmaking brings players together and sends them to one of the relays in `relays`, or to
    // this relay when the list is empty. GROWING.md shows such a list. On a developer's relay, a player can end a race
    // by pressing a key, before his car has driven all laps.
    explicit RelayServer(const std::string& host = "127.0.0.1", int port = 0, engine::Json relays = {},
                         bool isDevelopersRelay = false);
    // Listens at three ports that another process has opened: `listening` holds the file descriptors of their sockets.
    RelayServer(const std::array<int, 3>& listening, bool isDevelopersRelay);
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
