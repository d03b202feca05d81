/*
 * Turns events of the relay session into coloured log lines, and the sockets' messages into
 * traffic figures. OnAwake attaches the listeners once. From then on they fill the log and the
 * counters by themselves, even while the panel is hidden. OnFrame applies the two visibility flags
 * and renews the status line from the counters and the session.
 */
#include "debug/online/Stats.h"

#include <fmt/format.h>

#include "protocol/relay/RoomWords.h"
#include "relay/session/Chat.h"
#include "relay/session/GameHelper.h"
#include "relay/session/MatchmakingHelper.h"

namespace vexa {

using namespace relay;

static RegisterComponent<Stats> registered("Stats");

static constexpr std::size_t LongestLog = 4000;

void Stats::Log(const std::string& line, const std::string& color, bool collapse) {
    // The line is remembered even without `collapse`, so a later collapsing call with the same
    // words is dropped. The time and the colour don't count in this comparison. Lines that have
    // been cut from the shown text stay remembered until Clear.
    const bool isNew = _rows.insert(line).second;
    if (collapse && !isNew) return;
    const std::string text = fmt::format("{:.3f}\t{}", Time::UnscaledNow(), line);
    engine::Log(text);
    // Escaped before the colour tag is put around it, so that the tag itself keeps working.
    const std::string shown = Text::Escape(text);
    std::string& all = LogText->Value;
    // Each entry ends with a line break, because the loop below cuts there: it removes lines from
    // the top until at most 4000 bytes are left.
    all += (color.empty() ? shown : "<color=" + color + ">" + shown + "</color>") + "\n";
    while (all.size() > LongestLog) all.erase(0, all.find('\n') + 1);
}

void Stats::Error(const std::string& line, bool collapse) { Log(line, "red", collapse); }

void Stats::Clear() {
    LogText->Value.clear();
    _rows.clear();
}

// The player's links to the relay that a developer can break. They lead to the room of a race, to the chat of friends
// in that room, and to the search for a race. The menu's chat has a link of its own, which isn't broken.
static std::vector<NetClient*> Links() {
    // The session's link is in the list in any case, the other two only while their helpers exist.
    std::vector<NetClient*> links = {GameHelper::Session().netClient.get()};
    if (const auto* friendsChat = CustomRaceChatHelper::Instance()) links.push_back(friendsChat->netClient.get());
    if (const auto* search = MatchmakingHelper::Instance()) links.push_back(search->netClient.get());
    return links;
}

void Stats::DebugDisconnect() {
    for (NetClient* link : Links()) link->DebugDropConnection();
}
void Stats::DebugConnectionFailed() {
    for (NetClient* link : Links()) link->DebugFailConnection();
}

void Stats::OnAwake() {
    Panel->SetActive(IsInfoActive);
    Clear();
    ListenToSession();
}

void Stats::ListenToSession() {
    constexpr bool Collapse = true;
    // These two events belong to the class, not to one connection, so the traffic isn't limited to
    // the session's link. Only the size of `Data` counts.
    SocketConnection::OnDataReceived.Add(this, [this](SocketConnection&, Message& message) {
        _dataIn.AddValue(static_cast<double>(message.Data.size()));
    });
    SocketConnection::OnDataSent.Add(this, [this](SocketConnection&, Message& message) {
        _dataOut.AddValue(static_cast<double>(message.Data.size()));
    });

    const auto about = [](const Player& player) {
        return fmt::format("GameHelper Player #{} ({})", player.ID, player.Username());
    };
    GameHelper::OnMasterChanged.Add(this, [this](Player* master) {
        if (master)
            Log(fmt::format("GameHelper master changed to Player #{} ({})", master->ID, master->Username()), "#c300ff");
    });
    // `about` is captured by copy, since the listeners live on after this method has returned.
    GameHelper::OnPlayerLeft.Add(this, [=, this](Player& player) { Log(about(player) + " left", "#00d0ff"); });
    GameHelper::OnPlayerJoined.Add(this, [=, this](Player& player) { Log(about(player) + " joined", "#00d0ff"); });
    GameHelper::OnRoomDataChanged.Add(this, [this] {
        // The event doesn't tell what has changed, so the start time is read each time. Collapse
        // keeps an unchanged time from filling the log, and a time of 0 means that none is set.
        const double start = GameHelper::Session().GetRoom()->RoomData[RoomWords::StartTime].AsNumber();
        if (start > 0) Log(fmt::format("StartTime: {}", start), "#0061ff", Collapse);
    });
    GameHelper::OnPlayerDataChanged.Add(this, [this](Player& player) {
        if (player.ClientData[MemberWords::IsReady].AsBool())
            Log(player.ToString() + " = isReady", "#00ff90", Collapse);
    });
    GameHelper::OnDisconnected.Add(this, [this](DisconnectReason reason) {
        const bool isWanted = reason == DisconnectReason::GRACEFUL;
        Log("GameHelper Disconnected", isWanted ? "" : "red");
    });
    GameHelper::OnConnectionFailed.Add(
        this, [this](Protocol protocol) { Error(std::string("GameHelper Connection Failed ") + NameOf(protocol)); });
    GameHelper::OnConnected.Add(
        this, [this](Protocol protocol) { Log(std::string("GameHelper OnConnected ") + NameOf(protocol)); });
}

std::string Stats::StatusLine() {
    GameHelper& session = GameHelper::Session();
    // Everything below may use `ping`, because a broken link and missing ping data both end in
    // "OFFLINE".
    const PingData* ping = session.netClient->IsConnected() ? session.netClient->GetPing() : nullptr;
    if (!ping) return "OFFLINE";
    const auto traffic = [](StatCounter& counter) {
        // The counters cover 3 seconds: 30 messages of 1024 bytes in that time give "10.0 kB/s
        // (10.0 pak/s)".
        return fmt::format("{:.1f} kB/s ({:.1f} pak/s)", counter.SumPerSecond() / 1024, counter.CountPerSecond());
    };
    return fmt::format("FPS: {:.0f} Ping: {:.0f} Master: {} Data in: {} Data out: {} Queue: {} Time: {:.2f}",
                       _framesPerSecond.Average(), ping->RealLatencyMilliseconds(),
                       session.netClient->Me->IsMaster() ? "True" : "False", traffic(_dataIn), traffic(_dataOut),
                       session.netClient->Tcp->QueueSize(), session.ServerTimeTcpFixedTime());
}

void Stats::OnFrame() {
    const float frame = Time::UnscaledDelta();
    // A frame of 0 seconds would divide by zero. One of 0.02 seconds counts as 50. This happens
    // before the return below, so the average is ready when the panel opens.
    if (frame > 0) _framesPerSecond.AddValue(1 / static_cast<double>(frame));
    Panel->SetActive(IsInfoActive);
    if (!IsInfoActive) return;
    LogPanel->SetActive(IsLogActive);
    // At 100 frames per second the rest falls from 0.033 to below 0 in four frames, so every
    // fourth frame renews the text. Frames longer than 1/30 second each renew it.
    if (_untilRefresh <= 0) {
        constexpr float RefreshEvery = 1 / 30.0f;  // seconds
        Status->Value = StatusLine();
        _untilRefresh = RefreshEvery;
    }
    _untilRefresh -= frame;
}

}  // namespace vexa
