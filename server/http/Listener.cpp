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

// One thread has all connections, others answer the calls. All clients at one address are a home. Each home gets only
// its share of the memory, of the thread's time and of the network line, so that none keeps the others waiting.
struct Listener::Inside : Connection::Keeper {
    // The most bytes that all connections of this port may hold together. This also limits their number, as each holds
    // at least `IdleBytes`. Their number must have a limit, because each connection is an open file. The server has
    // two ports, and the connections of each port may take a third of the files that can be open.
    static std::size_t MostBytes() {
        constexpr std::size_t EnoughBytes = 100 << 20, EnoughFiles = 1 << 20;
        const std::size_t files = std::min(MostOpenFiles(), EnoughFiles) / 3;
        return std::min(EnoughBytes, files * Connection::IdleBytes);
    }
    const std::size_t MostHeld = MostBytes();     // bytes that all connections may hold together
    const std::size_t MostOfHome = MostHeld / 4;  // bytes that the connections of one home may hold

    asio::io_context Context{1};
    Door Entrance{Context};
    asio::steady_timer Watch{Context};                                                 // for TidyEverySecond
    std::unique_ptr<SSL_CTX, decltype(&SSL_CTX_free)> Cipher{nullptr, &SSL_CTX_free};  // null for plain HTTP
    Answer Respond;
    std::vector<std::shared_ptr<Connection>> Connections;  // also closed ones, until the next tidying
    std::size_t NextTidying = 1000;                        // with this many connections, Admit removes the closed ones
    std::size_t Held = 0;                                  // bytes that all connections hold now
    struct Home : HomeTime {
        std::size_t Held = 0;  // bytes that the home's connections hold now
        HomeLine Line;
    };
    std::unordered_map<std::string, Home> Homes;  // by their addresses
    Workers Helpers;                              // the threads that answer calls
    std::thread Thread;                           // the one thread that has all connections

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
        // The client may choose only between these two curves. Others would cost the server ten times as much time.
        SSL_CTX_set1_groups_list(context, "X25519:P-256");
    }

    bool Listen(const std::string& host, int port) {
        asio::error_code failure;
        const auto found = tcp::resolver(Context).resolve(host, std::to_string(port), failure);
        for (const auto& place : found)
            if (Entrance.Listen(place.endpoint())) return true;
        return false;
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
            HttpReply reply = ReplyTo(call);
            // Only the connections' own thread may use them.
            asio::post(Context, [caller, reply = std::move(reply)] { caller->Reply(reply); });
        });
    }

    HttpReply ReplyTo(const HttpCall& call) const {
        try {
            return Respond(call);
        } catch (const std::exception& failure) {
            engine::LogError(call.Path + ": " + failure.what());
            return {500, "{}"};
        }
    }

    void CountHeld(const Connection& holder, std::ptrdiff_t more) override {
        Held += static_cast<std::size_t>(more);  // a negative `more` wraps round, so the sum is still right
        Home& home = Homes[holder.Home];
        home.Held += static_cast<std::size_t>(more);
        if (more <= 0) return;
        // Each connection that closes takes its bytes off these sums at once.
        while (home.Held > MostOfHome)
            if (!CloseOneAt(holder.Home)) break;
        while (Held > MostHeld)
            if (!CloseOne()) break;
    }

    // Closes one connection of this home: the one whose client has kept the server waiting the longest. Connections
    // whose call is being answered stay open. Returns false when the home has no connection that can be closed.
    bool CloseOneAt(const std::string& home) {
        Connection* longestWaiting = nullptr;
        for (const auto& each : Connections) {
            if (each->IsClosed() || each->IsBeingAnswered() || each->Home != home) continue;
            if (!longestWaiting || each->Since() < longestWaiting->Since()) longestWaiting = each.get();
        }
        if (!longestWaiting) return false;
        longestWaiting->Close();
        return true;
    }

    // Closes a connection of the home that holds the most bytes. If none can be closed there, the home with the next
    // most bytes loses one. Returns false when no home has a connection that can be closed.
    bool CloseOne() {
        std::vector<std::pair<std::size_t, std::string>> homes;
        for (const auto& [name, home] : Homes) homes.emplace_back(home.Held, name);
        std::ranges::sort(homes, std::greater());
        for (const auto& [held, name] : homes)
            if (CloseOneAt(name)) return true;
        return false;
    }

    static double Now() { return std::chrono::duration<double>(Connection::Clock::now().time_since_epoch()).count(); }
    // A home that has used up its share of the thread waits, unless it is the only one.
    bool MustWait(const Connection& caller) override { return Homes.size() > 1 && Homes[caller.Home].IsGreedy(Now()); }
    void CountTime(const Connection& caller, double seconds) override { Homes[caller.Home].Spend(seconds, Now()); }
    void CountSent(const Connection& caller, std::size_t bytes) override {
        if (IsThisMachine(caller.Home)) return;  // a client on this machine doesn't use the network line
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
    // Clients keep their connections open between calls, so the server must close them.
    for (const auto& each : _inside->Connections) each->Close();
}

int Listener::Start(const std::string& host, int port) {
    constexpr int AnyFreePort = 0;  // the system chooses one
    const bool listens = _inside->Listen(host, port) || _inside->Listen(host, AnyFreePort);
    if (!listens) return 0;
    const auto onGuest = [this](tcp::socket socket) { _inside->Admit(std::move(socket)); };
    const auto onFull = [this] { _inside->CloseOne(); };  // this process can't open more files: one must be closed
    _inside->Entrance.Open(onGuest, onFull);
    _inside->TidyEverySecond();
    _inside->Thread = std::thread([this] { _inside->Context.run(); });
    return _inside->Entrance.Port();
}

}  // namespace server
