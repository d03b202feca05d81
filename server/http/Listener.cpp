#include "server/http/Listener.h"

#include <openssl/ssl.h>

#include <algorithm>
#include <csignal>
#include <stdexcept>
#include <thread>
#include <unordered_map>
#include <vector>

#include "engine/base/Log.h"
#include "protocol/relay/Asio.h"
#include "server/http/Connection.h"
#include "server/http/Door.h"
#include "server/http/HomeLine.h"
#include "server/http/HomeOf.h"
#include "server/http/HomeTime.h"
#include "server/http/OpenFiles.h"
#include "server/http/Workers.h"

namespace server {

using asio::ip::tcp;

struct Listener::Inside : Connection::Keeper {
    // Bytes that all connections together may hold, and those from one address (a "home"). Each connection holds at
    // least `Idle` bytes, so their number is bounded, too: each of the server's two ports may have a third of the files
    // that can be open. The system may set no bound to these: then a million counts.
    const std::size_t MostHeld = std::min<std::size_t>(
                          100 << 20, std::min(MostOpenFiles(), std::size_t{1} << 20) / 3 * Connection::Idle),
                      MostOfHome = MostHeld / 4;

    asio::io_context Context{1};
    Door Entrance{Context};
    asio::steady_timer Watch{Context};
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> Cipher{nullptr, &SSL_CTX_free};
    Answer Respond;
    std::vector<std::shared_ptr<Connection>> Connections;
    std::size_t NextTidying = 1000;  // with so many in `Connections`, the closed ones are dropped
    std::size_t Held = 0;
    struct Home : HomeTime {
        std::size_t Held = 0;
        HomeLine Line;
    };
    std::unordered_map<std::string, Home> Homes;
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
        // With automatic retries, a client that renews its keys without end would keep the thread busy.
        SSL_CTX_clear_mode(context, SSL_MODE_AUTO_RETRY);
        if (SSL_CTX_use_certificate_chain_file(context, certificate.File.c_str()) != 1 ||
            SSL_CTX_use_PrivateKey_file(context, certificate.KeyFile.c_str(), SSL_FILETYPE_PEM) != 1)
            throw std::runtime_error(certificate.File.string() + " can't be used with its key");
        // The curves among which the client may choose: others cost ten times as much.
        SSL_CTX_set1_groups_list(context, "X25519:P-256");
    }

    bool Listen(const std::string& host, int port) {
        asio::error_code failure;
        const auto found = tcp::resolver(Context).resolve(host, std::to_string(port), failure);
        return std::ranges::any_of(found, [this](const auto& place) { return Entrance.Listen(place.endpoint()); });
    }

    void Admit(tcp::socket socket) {
        const double begun = Now();
        if (Connections.size() >= NextTidying) ForgetClosed();
        const auto guest = std::make_shared<Connection>(std::move(socket), Cipher.get(), *this);
        if (guest->Home.empty()) return;  // the client has left already
        Connections.push_back(guest);
        guest->Start();
        CountTime(*guest, Now() - begun);
    }

    void AnswerCall(Connection& caller, HttpCall call) override {
        call.Address = caller.Home;
        Helpers.Add(caller.Home, [this, caller = caller.shared_from_this(), call = std::move(call)] {
            asio::post(Context, [caller, reply = ReplyTo(call)] { caller->Reply(reply); });
        });
    }

    HttpReply ReplyTo(const HttpCall& call) const try { return Respond(call); } catch (const std::exception& failure) {
        engine::LogError(call.Path + ": " + failure.what());
        return {500, "{}"};
    }

    void CountHeld(const Connection& holder, std::ptrdiff_t more) override {
        Held += static_cast<std::size_t>(more);
        Home& home = Homes[holder.Home];
        home.Held += static_cast<std::size_t>(more);
        if (more <= 0) return;
        while (home.Held > MostOfHome && CloseOneAt(holder.Home)) {
        }
        while (Held > MostHeld && CloseOne()) {
        }
    }

    // Ends the connection from that address for which the server has waited the longest. False when all of them wait
    // for their answers.
    bool CloseOneAt(const std::string& home) {
        Connection* first = nullptr;
        for (const auto& each : Connections)
            if (!each->IsClosed() && !each->IsBeingAnswered() && (!first || each->Since() < first->Since()) &&
                each->Home == home)
                first = each.get();
        if (first) first->Close();
        return first;
    }

    // Ends a connection from the address that holds the most bytes, or from the next one when all connections there
    // wait for their answers.
    bool CloseOne() {
        std::vector<std::pair<std::size_t, std::string>> homes;
        for (const auto& [name, home] : Homes) homes.emplace_back(home.Held, name);
        std::ranges::sort(homes, std::greater());
        return std::ranges::any_of(homes, [this](const auto& home) { return CloseOneAt(home.second); });
    }

    static double Now() { return std::chrono::duration<double>(Connection::Clock::now().time_since_epoch()).count(); }
    // The only address needn't share the thread with others.
    bool MustWait(const Connection& caller) override { return Homes.size() > 1 && Homes[caller.Home].IsGreedy(Now()); }
    void CountTime(const Connection& caller, double seconds) override { Homes[caller.Home].Spend(seconds, Now()); }
    void CountSent(const Connection& caller, std::size_t bytes) override {
        if (IsThisMachine(caller.Home)) return;  // takes no bandwidth
        Homes[caller.Home].Line.CountSent(bytes, Now());
    }
    bool HasBeenSentEnough(const Connection& caller) override { return Homes[caller.Home].Line.IsFull(Now()); }

    void ForgetClosed() {
        std::erase_if(Connections, [](const auto& each) { return each->IsClosed(); });
        NextTidying = 2 * Connections.size() + 1000;
    }

    void TidyEverySecond() {
        for (const auto& each : Connections)
            if (each->IsLate()) each->Close();
        ForgetClosed();
        std::erase_if(
            Homes, [now = Now()](const auto& home) { return home.second.Held == 0 && home.second.Line.IsFree(now); });
        Watch.expires_after(std::chrono::seconds(1));
        Watch.async_wait([this](asio::error_code ended) {
            if (!ended) TidyEverySecond();
        });
    }
};

Listener::Listener(Answer answer, const Certificate* certificate) : _inside(std::make_unique<Inside>()) {
    std::signal(SIGPIPE, SIG_IGN);  // an answer to a client that has left must not end the server
    _inside->Respond = std::move(answer);
    if (certificate) _inside->Encipher(*certificate);
}

Listener::~Listener() {
    _inside->Helpers.End();  // calls that come from now on get no answer
    _inside->Context.stop();
    if (_inside->Thread.joinable()) _inside->Thread.join();
    // Clients keep their connections open between calls: nobody waits for them to leave.
    for (const auto& each : _inside->Connections) each->Close();
}

int Listener::Start(const std::string& host, int port) {
    constexpr int AnyFreePort = 0;
    if (!_inside->Listen(host, port) && !_inside->Listen(host, AnyFreePort)) return 0;
    // When this process can't open more files, an old connection makes way for the next one.
    _inside->Entrance.Open([this](tcp::socket socket) { _inside->Admit(std::move(socket)); },
                           [this] { _inside->CloseOne(); });
    _inside->TidyEverySecond();
    _inside->Thread = std::thread([this] { _inside->Context.run(); });
    return _inside->Entrance.Port();
}

}  // namespace server
