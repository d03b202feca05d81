/*
 * Fetches the list of relays, pings them, and writes the addresses for matchmaking and chat into
 * the active EnvironmentSetting. OnFrame calls Request at intervals, Request gives the answer to
 * Take, and Take makes a GameServer for each relay and starts its ping. The latencies arrive later
 * through the signal of NetClient, and BestServer and Pings leave out relays without one. A relay
 * that the player has named takes the place of the list.
 */
#include "relay/session/ServerHelper.h"

#include <algorithm>

#include "backend/second/Backend.h"
#include "core/ports/Relays.h"
#include "core/values/EnvironmentSettings.h"
#include "core/values/Gval.h"
#include "core/values/TheOne.h"

namespace vexa::relay {

// A server that doesn't answer isn't asked again until the next list of servers comes.
void GameServer::StartPing() {
    _client = std::make_unique<NetClient>();
    _listener = NetClient::OnDataReceived.Add([this](NetClient& client, Protocol, Message& message) {
        // All clients share this signal, so answers to other clients must be left out. The ping
        // data may also be missing still.
        if (&client != _client.get() || !message.IsPing() || !client.GetPing()) return;
        _latency = client.GetPing()->RealLatencySecondsMin();
        client.Disconnect(DisconnectReason::GRACEFUL);
    });
    _client->Connect({.host = Entry.Host, .tcpPort = Entry.GamePort, .roomName = "ping-" + User::Me().UniqueId()});
}

void GameServer::Stop() {
    if (!_client) return;
    // The listener holds a bare pointer to this object, so it must be gone before the object is.
    // The destructor relies on this too.
    NetClient::OnDataReceived.Remove(_listener);
    _client.reset();
}

ServerHelper& ServerHelper::Instance() { return TheOne<ServerHelper>("Server Helper"); }

void ServerHelper::OnCreated() {
    // The player may have named a relay as he started the game.
    if (const auto named = Ask<Relays>().Named()) {
        EnvironmentSetting& settings = EnvironmentSettings::Active();
        // A relay has three ports in a row: for races, for matchmaking and for chats.
        settings.MatchmakingHost = settings.ChatHost = named->Host;
        // With a named port of 7000, matchmaking gets 7001 and chats get 7002.
        settings.MatchmakingPort = named->Port + 1;
        settings.ChatPort = named->Port + 2;
    }
    Request();
}

void ServerHelper::Request() {
    Backend* backend = Backend::Instance();
    // Stopping here for a named relay keeps a list from overwriting the addresses that OnCreated
    // has set.
    if (!backend || !backend->HasLoggedIn || _isRequesting || Ask<Relays>().Named()) return;
    _isRequesting = true;
    backend->GetServers([self = Ref<ServerHelper>(this)](const Backend::HttpRequest& request) {
        if (!self) return;
        // Cleared after a failure too, or no later request could go out.
        self->_isRequesting = false;
        if (request.IsSuccess()) self->Take(request.ResponseString);
    });
}

void ServerHelper::Take(const std::string& list) {
    const ParsedJson parsed = ParseJson(list);
    // Returns before anything is cleared, so an unreadable list leaves the known relays as they
    // were.
    if (!parsed) return LogError("The list of relays can't be read: " + parsed.Error);
    EnvironmentSetting& settings = EnvironmentSettings::Active();
    // This drops the measured latencies as well: BestServer returns null until one of the new
    // relays has answered.
    Servers.clear();
    const GameServerEntry* matchmaking = nullptr;
    for (const Json& item : parsed.Value.Items()) {
        auto entry = FromJson<GameServerEntry>(item);
        // Filled in before the comparison, so that an entry without a host matches one that spells
        // out the same host. Entries are the same when host and GamePort agree, and the first one
        // stays.
        if (entry.Host.empty()) entry.Host = settings.BackendHost;
        if (std::ranges::any_of(Servers, [&](const auto& known) { return known->Entry == entry; })) continue;
        // Each GameServer has its own place on the heap, so the pointer in its listener and the
        // pointer matchmaking stay valid while the vector grows.
        GameServer& server = *Servers.emplace_back(std::make_unique<GameServer>(std::move(entry)));
        // If the address is this machine's and no relay runs there yet, this starts one.
        Ask<Relays>().Serve(server.Entry.Host, server.Entry.GamePort);
        server.StartPing();
        if (!matchmaking && server.Entry.IsMatchmakingServer) matchmaking = &server.Entry;
    }
    // The settings keep their earlier addresses in this case, though Servers already holds the new
    // relays.
    if (!matchmaking) return LogError("no matchmaking server found in server list! servers: " + list);
    settings.MatchmakingHost = settings.ChatHost = matchmaking->Host;
    settings.MatchmakingPort = matchmaking->MatchmakingPort;
    settings.ChatPort = matchmaking->MatchmakingPort + 1;
    Log("Selected matchmaking server: " + matchmaking->Host + ":" + std::to_string(matchmaking->MatchmakingPort));
}

const GameServer* ServerHelper::BestServer() const {
    const GameServer* best = nullptr;
    for (const auto& server : Servers)
        if (server->Latency() && (!best || *server->Latency() < *best->Latency())) best = server.get();
    return best;
}

Json ServerHelper::Pings() const {
    std::vector<std::pair<int, const GameServer*>> measured;
    // Milliseconds are cut to whole numbers before sorting: 0.0234 seconds become 23. Relays with
    // equal numbers stay in the order of the list.
    for (const auto& server : Servers)
        if (server->Latency()) measured.emplace_back(static_cast<int>(*server->Latency() * 1000), server.get());
    std::ranges::stable_sort(measured, {}, [](const auto& entry) { return entry.first; });
    Json pings = Json::Array();
    for (const auto& [ping, server] : measured)
        pings.Add(Json::Object({{"Host", server->Entry.Host}, {"Id", server->Entry.Id}, {"Ping", ping}}));
    return pings;
}

void ServerHelper::OnFrame() {
    _sinceRequest += Time::Delta();
    const std::string& scene = World::Instance().SceneName();
    const bool isRacing = scene == Gval::RaceSceneName || scene == Gval::QuickRaceSceneName;
    // Until a relay has answered, the list is asked for more often.
    const float interval = _hasReachedRelay ? UpdateInterval : UpdateIntervalOffline;
    // The time goes on counting during a race, so a request that has become due goes out once the
    // scene changes.
    if (!isRacing && _sinceRequest >= interval) {
        // Reset even if Request returns without asking, for instance before the login; the next
        // try comes a full interval later.
        _sinceRequest = 0;
        Request();
    }
    if (_hasReachedRelay) return;
    const GameServer* best = BestServer();
    if (!best) return;
    _hasReachedRelay = true;
    Log("Best server: " + best->Entry.Host + " = " + std::to_string(*best->Latency() * 1000));
}

}  // namespace vexa::relay
