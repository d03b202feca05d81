#include "server/http/Listener.h"

#include <openssl/ssl.h>

#include <algorithm>
#include <csignal>
#include <map>
#include <stdexcept>
#include <thread>
#include <tuple>
#include <vector>

#include "engine/base/Log.h"
#include "protocol/relay/Asio.h"
#include "server/http/Connection.h"
#include "server/http/Workers.h"

namespace server {

using asio::ip::tcp;

struct Listener::Inside : Connection::Keeper {
    static constexpr std::size_t MostHeld = 100 << 20;  // bytes, by all connections

    asio::io_context Context{1};
    tcp::acceptor Acceptor{Context};
    asio::steady_timer Watch{Context}, Pause{Context};
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> Cipher{nullptr, &SSL_CTX_free};
    Answer Respond;
    std::vector<std::shared_ptr<Connection>> Connections;
    std::size_t Held = 0;
    Workers Helpers;
    std::thread Thread;

    void Encipher(const Certificate& certificate) {
        Cipher.reset(SSL_CTX_new(TLS_server_method()));
        SSL_CTX* context = Cipher.get();
        SSL_CTX_set_min_proto_version(context, TLS1_2_VERSION);
        SSL_CTX_set_options(context, SSL_OP_NO_RENEGOTIATION);
        SSL_CTX_set_session_cache_mode(context, SSL_SESS_CACHE_OFF);
        SSL_CTX_set_mode(
            context, SSL_MODE_RELEASE_BUFFERS | SSL_MODE_ENABLE_PARTIAL_WRITE | SSL_MODE_ACCEPT_MOVING_WRITE_BUFFER);
        if (SSL_CTX_use_certificate_chain_file(context, certificate.File.c_str()) != 1 ||
            SSL_CTX_use_PrivateKey_file(context, certificate.KeyFile.c_str(), SSL_FILETYPE_PEM) != 1)
            throw std::runtime_error(certificate.File.string() + " can't be used with its key");
    }

    bool Listen(const std::string& host, int port) {
        asio::error_code failure;
        const auto found = tcp::resolver(Context).resolve(host, std::to_string(port), failure);
        for (const auto& place : found) {
            Acceptor = tcp::acceptor(Context);
            Acceptor.open(place.endpoint().protocol(), failure);
            Acceptor.set_option(tcp::acceptor::reuse_address(true), failure);
            if (!Acceptor.bind(place, failure) && !Acceptor.listen(4096, failure)) return true;
        }
        return false;
    }

    void Accept() {
        Acceptor.async_accept([this](asio::error_code failure, tcp::socket socket) {
            if (!failure) {
                Connections.push_back(std::make_shared<Connection>(std::move(socket), Cipher.get(), *this));
                Connections.back()->Start();
                return Accept();
            }
            if (failure == asio::error::no_descriptors) MakeRoom();
            Pause.expires_after(std::chrono::milliseconds(100));
            Pause.async_wait([this](asio::error_code ended) {
                if (!ended) Accept();
            });
        });
    }

    void Take(Connection& caller, HttpCall call) override {
        call.Address = caller.Home;
        Helpers.Add(caller.Home, [this, caller = caller.shared_from_this(), call = std::move(call)] {
            asio::post(Context, [caller, reply = ReplyTo(call)] { caller->Reply(reply); });
        });
    }

    HttpReply ReplyTo(const HttpCall& call) const try { return Respond(call); } catch (const std::exception& failure) {
        engine::LogError(call.Path + ": " + failure.what());
        return {500, "{}"};
    }

    void Weigh(std::ptrdiff_t more) override {
        Held += static_cast<std::size_t>(more);
        while (more > 0 && Held > MostHeld && MakeRoom()) {
        }
    }

    // Of the home for which the most is held, the one who lets the server wait for the longest loses his connection.
    // False when all wait for their answers.
    bool MakeRoom() {
        std::map<std::string, std::ptrdiff_t> homes;
        for (const auto& each : Connections) homes[each->Home] += static_cast<std::ptrdiff_t>(each->Held());
        const auto order = [&](const auto& each) {
            return std::tuple(each->IsClosed() || each->IsBeingAnswered(), -homes[each->Home], each->Since());
        };
        const auto first = std::ranges::min_element(Connections, {}, order);
        if (first == Connections.end() || std::get<0>(order(*first))) return false;
        (*first)->Close();
        return true;
    }

    void CloseLate() {
        for (const auto& each : Connections)
            if (each->IsLate()) each->Close();
        std::erase_if(Connections, [](const auto& each) { return each->IsClosed(); });
        Watch.expires_after(std::chrono::seconds(1));
        Watch.async_wait([this](asio::error_code ended) {
            if (!ended) CloseLate();
        });
    }
};

Listener::Listener(Answer answer, const Certificate* certificate) : _inside(std::make_unique<Inside>()) {
    std::signal(SIGPIPE, SIG_IGN);  // a client who left is no reason to end
    _inside->Respond = std::move(answer);
    if (certificate) _inside->Encipher(*certificate);
}

Listener::~Listener() {
    _inside->Helpers.End();  // players go on calling meanwhile
    _inside->Context.stop();
    if (_inside->Thread.joinable()) _inside->Thread.join();
    // Clients keep their connections open between calls: nobody waits for them to leave.
    for (const auto& each : _inside->Connections) each->Close();
}

int Listener::Start(const std::string& host, int port) {
    if (!_inside->Listen(host, port) && !_inside->Listen(host, 0)) return 0;
    _inside->Accept();
    _inside->CloseLate();
    _inside->Thread = std::thread([this] { _inside->Context.run(); });
    return _inside->Acceptor.local_endpoint().port();
}

}  // namespace server
