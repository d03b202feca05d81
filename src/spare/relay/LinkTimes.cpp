/*
 * Notes the times of a client's TCP link by listening to NetClient's events. The constructor adds
 * three listeners and the destructor removes them.
 */
#include "spare/relay/LinkTimes.h"

namespace vexa::relay {

LinkTimes::LinkTimes(const NetClient& client) {
    const auto now = [] { return RelayServerClientNetUtils::TimestampSeconds(); };
    _begun = NetClient::OnBeginConnect.Add([=, this, &client](const NetClient& which, Protocol protocol) {
        // The events are shared by all clients, so each listener first compares addresses to pick
        // out its own.
        if (&which == &client && protocol == Protocol::Tcp) ConnectStartedAt = now();
    });
    _connected = NetClient::OnConnected.Add([=, this, &client](const NetClient& which, Protocol protocol) {
        if (&which == &client && protocol == Protocol::Tcp) ConnectedAt = now();
    });
    _lost = NetClient::OnDisconnected.Add([=, this, &client](const NetClient& which, DisconnectReason reason) {
        if (&which == &client && reason != DisconnectReason::GRACEFUL) DisconnectedAt = now();
    });
}

LinkTimes::~LinkTimes() {
    // The listeners write through `this`, so they mustn't outlive the object.
    NetClient::OnBeginConnect.Remove(_begun);
    NetClient::OnConnected.Remove(_connected);
    NetClient::OnDisconnected.Remove(_lost);
}

}  // namespace vexa::relay
