#pragma once

#include <optional>

#include "relay/room/NetClient.h"

namespace vexa::relay {

// When a client began to connect to its relay, was connected, and lost the link. In seconds since 1970.
class LinkTimes {
public:
    double ConnectStartedAt = 0, ConnectedAt = 0;
    std::optional<double> DisconnectedAt;  // the last time; a link that the game itself has ended doesn't count as lost

    explicit LinkTimes(const NetClient& client);
    ~LinkTimes();
    LinkTimes(const LinkTimes&) = delete;

    double ConnectTime() const { return (ConnectedAt - ConnectStartedAt) * 1000; }  // milliseconds

private:
    int _begun, _connected, _lost;  // numbers by which the three listeners are removed
};

}  // namespace vexa::relay
