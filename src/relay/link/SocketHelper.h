#pragma once

#include <memory>
#include <vector>

#include "core/UseEngine.h"
#include "relay/link/SocketConnection.h"

namespace vexa::relay {

// Drives every link to a relay, in each frame and each physics step.
class SocketHelper : public Component {
public:
    static SocketHelper& Instance();
    // True while there is a link: then others take part, and time must pass here as it does for them.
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
    int _listener = 0;  // its number at SocketConnection::OnDisconnected
};

}  // namespace vexa::relay
