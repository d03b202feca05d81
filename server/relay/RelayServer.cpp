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

// A relay has three ports: for races, for the search for people to race with, and for chats. Each port has a RelayRole,
// which answers what players say there. A RelayLink is the connection of one player to one port.
//
// People at home share an address. So all links from one address are taken for a home (RelayHome). The relay limits
// what all links of a home do together.

struct OpenPort {
    Door Entrance;
    RelayRole& Role;

    bool Listen(const asio::ip::address& host, int port) {
        return Entrance.Listen({host, static_cast<unsigned short>(port)});
    }
};

// Matched players are sent to a relay from a list. This makes a list that holds only this relay. The host is left
// empty: then a game goes to the address at which it has reached the port for searches.
static engine::Json OnlyThis(int port) {
    return engine::Json::Array({engine::Json::Object({{"Id", 1}, {"Host", ""}, {"GamePort", port}})});
}

struct RelayServer::Inside {
    explicit Inside(bool isDevelopersRelay) : Races(isDevelopersRelay) {
        Races.Chats = &Chats;
        Chats.Races = &Races;
        Chats.Homes = Races.Homes;  // one for all three roles, so a home's links to all ports count together
    }

    asio::io_context Context{1};
    asio::steady_timer Watch{Context}, Matching{Context};
    RelayRooms Races;
    RelayChats Chats;
    std::optional<RelayMatches> Searches;  // made when the port of the races is known: it sends people there
    OpenPort RacePort{Door(Context), Races}, TalkPort{Door(Context), Chats};
    std::optional<OpenPort> SearchPort;
    std::vector<std::shared_ptr<RelayLink>> Links;
    std::vector<std::shared_ptr<RelayLink>> Pending;  // links that have something to write
    std::atomic<int> SecondsAlone = 0;                // since the last link has closed
    bool IsUp = false;                                // all three ports are open
    std::thread Thread;

    void MakeSearches(engine::Json relays) { SearchPort.emplace(Door(Context), Searches.emplace(std::move(relays))); }

    bool Listen(const std::string& host, int port, engine::Json relays) {
        asio::error_code failure;
        const auto address = asio::ip::make_address(host, failure);
        if (failure || !RacePort.Listen(address, port)) return false;
        const bool isOnlyRelay = relays.Items().empty();
        MakeSearches(isOnlyRelay ? OnlyThis(RacePort.Entrance.Port()) : std::move(relays));
        // The rooms of the races tell the search which matched players have really come. When too many players from an
        // address stay away, it is matched apart from the others: see RelayMatches::MostForgiven. Other relays don't
        // tell who has come.
        if (isOnlyRelay) Searches->Races = &Races;
        const int searchPort = port == 0 ? 0 : port + 1, talkPort = port == 0 ? 0 : port + 2;  // 0 is any free one
        return SearchPort->Listen(address, searchPort) && TalkPort.Listen(address, talkPort);
    }

    // Does what Listen does, but with sockets that another process has opened. That process is a game on this machine,
    // and only players on this machine come to these ports.
    bool TakeOver(const std::array<int, 3>& listening) {
        if (!RacePort.Entrance.TakeOver(listening[0])) return false;
        // Here all players have the same address, so no address is matched apart from the others. The search needn't
        // know who has come to the races, and Searches->Races stays null.
        MakeSearches(OnlyThis(RacePort.Entrance.Port()));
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
        constexpr std::size_t MostLinks = 300;  // of one home; a player has two or three
        const RelayHome& home = Races.Homes->All[HomeOf(socket)];
        if (home.Links.size() >= MostLinks) {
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

    // Called when the system opens no more files for this process, and so no more links. The home with the most links
    // loses a quarter of them.
    void CloseSomeLinks() {
        constexpr std::size_t Usual = 24;  // a home with no more links than this loses none
        const auto count = [](const auto& home) { return home.second.Links.size(); };
        const auto largest = std::ranges::max_element(Races.Homes->All, {}, count);
        if (largest == Races.Homes->All.end() || count(*largest) <= Usual) return;
        std::vector<RelayLink*> links = largest->second.Links;
        // Links in no room or queue go first.
        std::ranges::stable_partition(links, [](const RelayLink* link) { return !link->IsIn; });
        links.resize(links.size() / 4);
        for (RelayLink* link : links) link->Close();
    }

    // The link doesn't write at once, but after all packets that have already arrived are read. So everything that
    // these packets make it write is sent together.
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

    // Once a second: clears away what is left of lost links, and lets rooms and chats do what has become due.
    void WatchLinks() {
        for (const auto& link : Links) link->CloseIfForgotten();
        std::erase_if(Links, [](const auto& link) { return link->IsClosed(); });
        // RelayHome::Line limits how much the relay sends because of a home's links. After much was sent, it takes a
        // while until the line is free again. A home without links is kept until then: otherwise players could escape
        // the limit by connecting anew.
        std::erase_if(Races.Homes->All, [now = RelayRole::Clock()](const auto& home) {
            return home.second.Links.empty() && home.second.Line.IsFree(now);
        });
        SecondsAlone = Links.empty() ? SecondsAlone + 1 : 0;
        Races.Tick();
        Chats.Tick();
        Watch.expires_after(std::chrono::seconds(1));
        Watch.async_wait([this](asio::error_code ended) {
            if (!ended) WatchLinks();
        });
    }
};

RelayServer::RelayServer(const std::string& host, int port, engine::Json relays, bool isDevelopersRelay)
    : _inside(std::make_unique<Inside>(isDevelopersRelay)) {
    _inside->IsUp = _inside->Listen(host, port, std::move(relays));
    if (_inside->IsUp) _inside->Begin();
}

RelayServer::RelayServer(const std::array<int, 3>& listening, bool isDevelopersRelay)
    : _inside(std::make_unique<Inside>(isDevelopersRelay)) {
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
