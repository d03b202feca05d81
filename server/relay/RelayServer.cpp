#include "server/relay/RelayServer.h"

#include <algorithm>
#include <atomic>
#include <map>
#include <optional>
#include <thread>
#include <vector>

#include "protocol/relay/Asio.h"
#include "server/Roads.h"
#include "server/relay/RelayLink.h"
#include "server/relay/RelayMatches.h"
#include "server/relay/RelayRooms.h"

namespace server {

using asio::ip::tcp;

// One port and what is done there.
struct Place {
    tcp::acceptor Acceptor;
    asio::steady_timer Pause;
    RelayRole& Role;

    Place(asio::io_context& context, RelayRole& role) : Acceptor(context), Pause(context), Role(role) {}

    bool Listen(const asio::ip::address& host, int port) {
        const tcp::endpoint place(host, static_cast<unsigned short>(port));
        asio::error_code failure;
        Acceptor.open(place.protocol(), failure);
        Acceptor.set_option(tcp::acceptor::reuse_address(true), failure);
        Acceptor.bind(place, failure);
        if (failure) return false;
        Acceptor.listen(4096, failure);
        return !failure;
    }
    bool TakeOver(int listening) {
        asio::error_code failure;
        Acceptor.assign(tcp::v4(), listening, failure);
        return !failure;
    }
    int Port() const { return Acceptor.is_open() ? Acceptor.local_endpoint().port() : 0; }
};

static engine::Json Itself(int port) {
    return engine::Json::Array({engine::Json::Object({{"Id", 1}, {"Host", ""}, {"GamePort", port}})});
}

struct RelayServer::Inside {
    static constexpr std::size_t LargestHome = 24;  // links of people who share an address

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
    Place Rooms{Context, Races}, Chats{Context, Talks};
    std::optional<Place> Matches;
    std::vector<std::shared_ptr<RelayLink>> Links;
    std::vector<std::shared_ptr<RelayLink>> Pending;  // have something to write
    std::atomic<int> SecondsAlone = 0;
    bool IsUp = false;
    std::thread Thread;

    bool Listen(const std::string& host, int port, engine::Json relays) {
        asio::error_code failure;
        const auto address = asio::ip::make_address(host, failure);
        if (failure || !Rooms.Listen(address, port)) return false;
        if (relays.Items().empty()) relays = Itself(Rooms.Port());
        Matches.emplace(Context, Searches.emplace(std::move(relays)));
        return Matches->Listen(address, port ? port + 1 : 0) && Chats.Listen(address, port ? port + 2 : 0);
    }

    bool TakeOver(const std::array<int, 3>& listening) {
        if (!Rooms.TakeOver(listening[0])) return false;
        Matches.emplace(Context, Searches.emplace(Itself(Rooms.Port())));
        return Matches->TakeOver(listening[1]) && Chats.TakeOver(listening[2]);
    }

    void Begin() {
        Searches->Homes = Races.Homes;
        for (Place* place : {&Rooms, &Chats, &*Matches}) Accept(*place);
        WatchLinks();
        MatchAll();
        Thread = std::thread([this] {
            Roads::Shared();
            Context.run();
        });
    }

    void Accept(Place& place) {
        place.Acceptor.async_accept([this, &place](asio::error_code failure, tcp::socket socket) {
            if (!failure) {
                SecondsAlone = 0;
                Links.push_back(std::make_shared<RelayLink>(std::move(socket), place.Role,
                                                            [this](RelayLink& link) { Await(link); }));
                Links.back()->Start();
                return Accept(place);
            }
            // Too many files are open: players who leave make room.
            if (failure == asio::error::no_descriptors) MakeRoom();
            place.Pause.expires_after(std::chrono::milliseconds(100));
            place.Pause.async_wait([this, &place](asio::error_code ended) {
                if (!ended) Accept(place);
            });
        });
    }

    // The address that holds the most places gives a quarter of them back.
    void MakeRoom() {
        std::map<std::string, std::vector<RelayLink*>> holders;
        for (const auto& link : Links)
            if (!link->IsClosed()) holders[link->Address].push_back(link.get());
        if (holders.empty()) return;
        auto& links =
            std::ranges::max_element(holders, {}, [](const auto& holder) { return holder.second.size(); })->second;
        if (links.size() <= LargestHome) return;
        // Who races stays.
        std::ranges::stable_partition(links, [](const RelayLink* link) { return !link->IsIn; });
        links.resize(links.size() / 4);
        for (RelayLink* link : links) link->Close();
    }

    // Packets that arrive together leave together.
    void Await(RelayLink& link) {
        if (Pending.empty()) asio::post(Context, [this] { FlushAll(); });
        Pending.push_back(link.shared_from_this());
    }
    void FlushAll() {
        for (const auto& link : std::exchange(Pending, {})) link->Flush();
    }

    // Its guests sit and wait.
    void MatchAll() {
        Searches->Tick();
        Matching.expires_after(std::chrono::milliseconds(200));
        Matching.async_wait([this](asio::error_code ended) {
            if (!ended) MatchAll();
        });
    }

    void WatchLinks() {
        for (const auto& link : Links)
            if (link->IsForgotten()) link->Close();
        std::erase_if(Links, [](const auto& link) { return link->IsClosed(); });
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
    // Their rooms must still stand.
    for (const auto& link : _inside->Links) link->Close();
}

int RelayServer::Port() const { return _inside->IsUp ? _inside->Rooms.Port() : 0; }
int RelayServer::MatchmakingPort() const { return _inside->IsUp ? _inside->Matches->Port() : 0; }
int RelayServer::ChatPort() const { return _inside->IsUp ? _inside->Chats.Port() : 0; }
int RelayServer::SecondsAlone() const { return _inside->SecondsAlone; }

}  // namespace server
