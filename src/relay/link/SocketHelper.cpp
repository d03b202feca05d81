#include "relay/link/SocketHelper.h"

#include "core/values/EnvironmentSettings.h"
#include "core/values/TheOne.h"
#include "relay/link/TcpConnection.h"

namespace vexa::relay {

static Ref<SocketHelper> helper;  // for IsOnline, which is asked too often to search the scene each time

SocketHelper& SocketHelper::Instance() { return TheOne<SocketHelper>("Socket Helper"); }

bool SocketHelper::IsOnline() { return helper && !helper->AllConnections.empty(); }

std::shared_ptr<SocketConnection> SocketHelper::CreateConnection(const std::string& host, int port) {
    return AllConnections.emplace_back(std::make_shared<TcpConnection>(host, port));
}

void SocketHelper::Remove(const SocketConnection& connection) {
    std::erase_if(AllConnections, [&](const auto& known) { return known.get() == &connection; });
}

void SocketHelper::OnCreated() {
    helper = this;
    _listener = SocketConnection::OnDisconnected.Add(
        [this](SocketConnection& connection, DisconnectReason) { Remove(connection); });
}

// When a link is updated, its listeners may open or close other links, and that changes AllConnections. So such loops
// go through a copy. It has the newest link first, but no link relies on this order.
std::vector<std::shared_ptr<SocketConnection>> SocketHelper::CopyOfConnections() const {
    return {AllConnections.rbegin(), AllConnections.rend()};
}

void SocketHelper::OnReceive() {
    PingData::LatencyUpdateSpeed = EnvironmentSettings::Active().NetworkLatencyUpdateSpeed;
    for (const auto& connection : CopyOfConnections()) connection->Update();
}

void SocketHelper::OnFixedStep() {
    for (const auto& connection : AllConnections)
        if (PingData* ping = connection->Ping()) ping->AdvanceFixedStep(Time::FixedStep);
}

void SocketHelper::OnLateFrame() {
    for (const auto& connection : CopyOfConnections())
        if (connection->IsConnected()) connection->EndOfFrame(Time::Delta());
}

void SocketHelper::OnDestroyed() {
    SocketConnection::OnDisconnected.Remove(_listener);
    for (const auto& connection : std::exchange(AllConnections, {})) {
        connection->Disconnect();
        connection->HandleEvents();  // tells the listeners of the end now, because no frame follows
    }
}

}  // namespace vexa::relay
