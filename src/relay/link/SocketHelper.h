#pragma once

#include <memory>
#include <vector>

#include "core/UseEngine.h"
#include "relay/link/SocketConnection.h"

namespace vexa::relay {

// Keeps all links to relays. In each frame it lets them receive and send.
class SocketHelper : public Component {
public:
    static SocketHelper& Instance();
    // True while there is a link to a relay. Then game time must keep pace with the wall clock, as it does in the games
    // of the other players. This also holds while the window is hidden.
    static bool IsOnline();

    std::vector<std::shared_ptr<SocketConnection>> AllConnections;

    std::shared_ptr<SocketConnection> CreateConnection(const std::string& host, int port);
    void Remove(const SocketConnection& connection);

    void OnCreated() override;
    void OnReceive() override;
    void OnFixedStep() override;
    void OnLateFrame() override;
    void OnDestroyed() override;

private:
    // The links, the newest first. Links may open or close while a loop goes through this copy.
    std::vector<std::shared_ptr<SocketConnection>> CopyOfConnections() const;

    int _listener = 0;  // the number by which this helper's listener is removed from SocketConnection::OnDisconnected
};

}  // namespace vexa::relay
