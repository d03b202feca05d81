#include "server/relay/RelayServer.h"

#include <algorithm>
#include <atomic>
#include <optional>
#include <thread>
#include <vector>

#include "protocol/relay/Asio.h"
#include "server/Roads.h"
#include "server/http/Door.h"
#include "server/http/HomeOf.h"
#include "server/relay/RelayChats.h"
#include "server/relay/RelayLink.h"
#include "server/relay/RelayMatches.h"

namespace server {

using asio::ip::tcp;

// An open port, and what is done there.
struct OpenPort {
    Door Entrance;
    RelayRole& Role;

    bool Listen(const asio::ip::address& host, int port) {
        return Entrance.Listen({host, static_cast<unsigned short>(port)});
    }
};

// A list of relays with this one alone. The empty host means the address that sends the list.
static engine::Json OnlyThis(int port) {
    return engine::Json::Array({engine::Json::Object({{"Id", 1}, {"Host", ""}, {"GamePort", port}})});
}

struct RelayServer::Inside {
    // Links of one address. A player has two or three.
    static constexpr std::size_t UsualHome = 24, LargestHome = 300;

    explicit Inside(bool isDevelopers) : Races(isDevelopers) {
        Races.Talks = &Talks;
        Talks.Races = &Races;
        Talks.Homes = Races.Homes;
    }

    asio::io_context Context{1};
    asio::steady_timer Watch{Context}, Matching{Context};
    RelayRooms Races;
    RelayChats Talks;
    std::optional<RelayMatches> Searches;
    OpenPort RacePort{Door(Context), Races}, TalkPort{Door(Context), Talks};
    std::optional<OpenPort> SearchPort;
    std::vector<std::shared_ptr<RelayLink>> Links;
    std::vector<std::shared_ptr<RelayLink>> Pending;  // links that have something to write
    std::atomic<int> SecondsAlone = 0;
    bool IsUp = false;
    std::thread Thread;

    bool Listen(const std::string& host, int port, engine::Json relays) {
        asio::error_code failure;
        const auto address = asio::ip::make_address(host, failure);
        if (failure || !RacePort.Listen(address, port)) return false;
        const bool isOnlyRelay = relays.Items().empty();
        if (isOnlyRelay) relays = OnlyThis(RacePort.Entrance.Port());
        SearchPort.emplace(Door(Context), Searches.emplace(std::move(relays)));
        if (isOnlyRelay) Searches->Races = &Races;  // shows which players come to their match
        return SearchPort->Listen(address, port ? port + 1 : 0) && TalkPort.Listen(address, port ? port + 2 : 0);
    }

    bool TakeOver(const std::array<int, 3>& listening) {
        if (!RacePort.Entrance.TakeOver(listening[0])) return false;
        // Searches->Races stays null: all players on this machine have one address, so there are none to tell apart.
        SearchPort.emplace(Door(Context), Searches.emplace(OnlyThis(RacePort.Entrance.Port())));
        return SearchPort->Entrance.TakeOver(listening[1]) && TalkPort.Entrance.TakeOver(listening[2]);
    }

    void Begin() {
        Searches->Homes = Races.Homes;
        for (OpenPort* port : {&RacePort, &TalkPort, &*SearchPort})
            port->Entrance.Open([this, port](tcp::socket socket) { Admit(std::move(socket), port->Role); },
                                [this] { CloseSomeLinks(); });
        WatchLinks();
        MatchAll();
        Thread = std::thread([this] {
            Roads::Shared();  // reads the roads before any race needs them
            Context.run();
        });
    }

    void Admit(tcp::socket socket, RelayRole& role) {
        const RelayHome& home = Races.Homes->All[HomeOf(socket)];
        if (home.Links.size() >= LargestHome) {
            // A link that is in no room or queue makes place for the new one.
            const auto idle = std::ranges::find(home.Links, false, &RelayLink::IsIn);
            if (idle == home.Links.end()) return;  // the new link isn't taken
            (*idle)->Close();
        }
        SecondsAlone = 0;
        Links.push_back(
            std::make_shared<RelayLink>(std::move(socket), role, [this](RelayLink& link) { FlushSoon(link); }));
        Links.back()->Start();
    }

    // Too many files are open: the address with the most links loses a quarter of them.
    void CloseSomeLinks() {
        const auto count = [](const auto& home) { return home.second.Links.size(); };
        const auto largest = std::ranges::max_element(Races.Homes->All, {}, count);
        if (largest == Races.Homes->All.end() || count(*largest) <= UsualHome) return;
        std::vector<RelayLink*> links = largest->second.Links;
        // Links in no room or queue go first.
        std::ranges::stable_partition(links, [](const RelayLink* link) { return !link->IsIn; });
        links.resize(links.size() / 4);
        for (RelayLink* link : links) link->Close();
    }

    // Packets that arrive together leave together.
    void FlushSoon(RelayLink& link) {
        if (Pending.empty()) asio::post(Context, [this] { FlushAll(); });
        Pending.push_back(link.shared_from_this());
    }
    void FlushAll() {
        for (const auto& link : std::exchange(Pending, {})) link->Flush();
    }

    // Looks for matches five times a second, since players wait for them.
    void MatchAll() {
        Searches->Tick();
        Matching.expires_after(std::chrono::milliseconds(200));
        Matching.async_wait([this](asio::error_code ended) {
            if (!ended) MatchAll();
        });
    }

    void WatchLinks() {
        for (const auto& link : Links) link->CloseIfForgotten();
        std::erase_if(Links, [](const auto& link) { return link->IsClosed(); });
        std::erase_if(Races.Homes->All, [now = RelayRole::Clock()](const auto& home) {
            return home.second.Links.empty() && home.second.Line.IsFree(now);
        });
        SecondsAlone = Links.empty() ? SecondsAlone + 1 : 0;
        Races.Tick();
        Talks.Tick();
        Watch.expires_after(std::chrono::seconds(1));
        Watch.async_wait([this](asio::error_code ended) {
            if (!ended) WatchLinks();
        });
    }
};

RelayServer::RelayServer(const std::string& host, int port, engine::Json relays, bool isDevelopers)
    : _inside(std::make_unique<Inside>(isDevelopers)) {
    _inside->IsUp = _inside->Listen(host, port, std::move(relays));
    if (_inside->IsUp) _inside->Begin();
}

RelayServer::RelayServer(const std::array<int, 3>& listening, bool isDevelopers)
    : _inside(std::make_unique<Inside>(isDevelopers)) {
    _inside->IsUp = _inside->TakeOver(listening);
    if (_inside->IsUp) _inside->Begin();
}

RelayServer::~RelayServer() {
    _inside->Context.stop();
    if (_inside->Thread.joinable()) _inside->Thread.join();
    // Links are closed now, while the rooms that they leave still exist.
    for (const auto& link : _inside->Links) link->Close();
}

int RelayServer::Port() const { return _inside->IsUp ? _inside->RacePort.Entrance.Port() : 0; }
int RelayServer::MatchmakingPort() const { return _inside->IsUp ? _inside->SearchPort->Entrance.Port() : 0; }
int RelayServer::ChatPort() const { return _inside->IsUp ? _inside->TalkPort.Entrance.Port() : 0; }
int RelayServer::SecondsAlone() const { return _inside->SecondsAlone; }

}  // namespace server
