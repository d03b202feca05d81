#pragma once

#include <optional>

#include "relay/room/NetClient.h"

namespace vexa::relay {

// When a client's link to its relay was begun, stood and was lost, in seconds since 1970.
class LinkTimes {
public:
    double ConnectStartedAt = 0, ConnectedAt = 0;
    std::optional<double> DisconnectedAt;  // for the last time; one that the game has ended doesn't count

    explicit LinkTimes(const NetClient& client);
    ~LinkTimes();
    LinkTimes(const LinkTimes&) = delete;

    double ConnectTime() const { return (ConnectedAt - ConnectStartedAt) * 1000; }  // milliseconds

private:
    int _begun, _connected, _lost;
};

}  // namespace vexa::relay
