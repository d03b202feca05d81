#include "server/relay/RelayServer.h"

#include <thread>
#include <vector>

#include "protocol/relay/Asio.h"
#include "server/relay/RelayLink.h"

namespace server {

using asio::ip::tcp;

struct RelayServer::Inside {
    asio::io_context Context{1};
    tcp::acceptor Acceptor{Context};
    asio::steady_timer Watch{Context}, Pause{Context};
    RelayRooms Rooms;
    std::vector<std::shared_ptr<RelayLink>> Links;
    std::vector<std::shared_ptr<RelayLink>> Pending;  // have something to write
    int Port = 0;
    std::thread Thread;

    bool Listen(const std::string& host, int port) {
        asio::error_code failure;
        const tcp::endpoint place(asio::ip::make_address(host, failure), static_cast<unsigned short>(port));
        if (failure) return false;
        Acceptor.open(place.protocol(), failure);
        Acceptor.set_option(tcp::acceptor::reuse_address(true), failure);
        Acceptor.bind(place, failure);
        if (failure) return false;
        Acceptor.listen(4096, failure);
        if (failure) return false;
        Port = Acceptor.local_endpoint().port();
        return true;
    }

    void Accept() {
        Acceptor.async_accept([this](asio::error_code failure, tcp::socket socket) {
            if (!failure) {
                Links.push_back(
                    std::make_shared<RelayLink>(std::move(socket), Rooms, [this](RelayLink& link) { Await(link); }));
                Links.back()->Start();
                return Accept();
            }
            // Too many files are open: players who leave make room.
            Pause.expires_after(std::chrono::milliseconds(100));
            Pause.async_wait([this](asio::error_code ended) {
                if (!ended) Accept();
            });
        });
    }

    // Packets that arrive together leave together.
    void Await(RelayLink& link) {
        if (Pending.empty()) asio::post(Context, [this] { FlushAll(); });
        Pending.push_back(link.shared_from_this());
    }
    void FlushAll() {
        for (const auto& link : std::exchange(Pending, {})) link->Flush();
    }

    void WatchLinks() {
        for (const auto& link : Links)
            if (link->IsSilent()) link->Close();
        std::erase_if(Links, [](const auto& link) { return link->IsClosed(); });
        Rooms.Tick();
        Watch.expires_after(std::chrono::seconds(1));
        Watch.async_wait([this](asio::error_code ended) {
            if (!ended) WatchLinks();
        });
    }
};

RelayServer::RelayServer(const std::string& host, int port) : _inside(std::make_unique<Inside>()) {
    Inside& in = *_inside;
    if (!in.Listen(host, port)) return;
    in.Accept();
    in.WatchLinks();
    in.Thread = std::thread([&in] { in.Context.run(); });
}

RelayServer::~RelayServer() {
    _inside->Context.stop();
    if (_inside->Thread.joinable()) _inside->Thread.join();
    // Their rooms must still stand.
    for (const auto& link : _inside->Links) link->Close();
}

int RelayServer::Port() const { return _inside->Port; }

}  // namespace server
