#include "server/Listener.h"

#include <httplib.h>
#include <openssl/ssl.h>

#include <condition_variable>
#include <deque>
#include <limits>
#include <mutex>
#include <optional>
#include <thread>

namespace server {

// What comes before a request's body. The library keeps all of it, also a line that never ends.
class RequestHead {
public:
    // On the thread of its connection, as all of this.
    static void Begin() { _left = MostBytes; }
    static void End() { _left = std::numeric_limits<std::int64_t>::max(); }

    // What goes on after as much as a head may have counts as a connection that has ended.
    static void Bound(SSL_CTX& connections) {
        SSL_CTX_set_msg_callback(&connections,
                                 [](int isSent, int, int kind, const void* start, std::size_t, SSL* connection, void*) {
                                     if (isSent || kind != SSL3_RT_HEADER) return;
                                     const auto* const bytes = static_cast<const unsigned char*>(start);
                                     _left -= bytes[3] << 8 | bytes[4];  // the length of what follows
                                     if (_left < 0) SSL_set_shutdown(connection, SSL_RECEIVED_SHUTDOWN);
                                 });
    }

private:
    static constexpr std::int64_t MostBytes = 64 << 10;
    static inline thread_local std::int64_t _left = MostBytes;
};

// A player's connection stays open between his calls and holds its thread: a fixed number of threads would let
// some players wait for others to leave.
class ThreadForEach : public httplib::TaskQueue {
public:
    void enqueue(std::function<void()> task) override {
        const std::lock_guard lock(_mutex);
        _tasks.push_back(std::move(task));
        if (_idle >= _tasks.size() || _threads.size() >= MostThreads)
            _changed.notify_one();
        else
            _threads.emplace_back([this] { Work(); });
    }

    void shutdown() override {
        {
            const std::lock_guard lock(_mutex);
            _ending = true;
        }
        _changed.notify_all();
        for (std::thread& thread : _threads) thread.join();
    }

private:
    static constexpr std::size_t MostThreads = 2000;

    void Work() {
        std::unique_lock lock(_mutex);
        while (true) {
            ++_idle;
            _changed.wait(lock, [this] { return _ending || !_tasks.empty(); });
            --_idle;
            if (_tasks.empty()) return;
            const std::function<void()> task = std::move(_tasks.front());
            _tasks.pop_front();
            lock.unlock();
            RequestHead::Begin();
            task();
            lock.lock();
        }
    }

    std::mutex _mutex;
    std::condition_variable _changed;
    std::deque<std::function<void()>> _tasks;
    std::vector<std::thread> _threads;
    std::size_t _idle = 0;
    bool _ending = false;
};

// Ends the connections at this port, or only those that come from the other one.
static void HangUp(int port, std::optional<int> from = std::nullopt) {
    const auto portOf = [](auto ask, int socket) {
        sockaddr_in address{};
        socklen_t size = sizeof address;
        return ask(socket, reinterpret_cast<sockaddr*>(&address), &size) == 0 ? ntohs(address.sin_port) : -1;
    };
    std::error_code ignored;
    for (const auto& entry : std::filesystem::directory_iterator("/proc/self/fd", ignored)) {
        const int socket = std::atoi(entry.path().filename().c_str());
        const int other = portOf(&getpeername, socket);
        if (portOf(&getsockname, socket) == port && other >= 0 && other == from.value_or(other))
            shutdown(socket, SHUT_RDWR);
    }
}

// The library holds to its limit only when a body says its length and isn't packed; the game always sends such ones.
// And it repeats the answer for each range that is asked for.
static httplib::Server::HandlerResponse RefuseBoundless(const httplib::Request& request, httplib::Response& response) {
    RequestHead::End();
    const bool hasBody = request.method != "GET" && request.method != "HEAD";
    const bool isKnown = request.method == "POST" && request.has_header("Content-Length");
    const bool isPlain = !request.has_header("Transfer-Encoding") && !request.has_header("Content-Encoding") &&
                         !request.has_header("Range");
    if ((!hasBody || isKnown) && isPlain) return httplib::Server::HandlerResponse::Unhandled;
    // What still comes would be taken for the next request, however long it is.
    HangUp(request.local_port, request.remote_port);
    response.status = 411;
    return httplib::Server::HandlerResponse::Handled;
}

struct Listener::Inside {
    std::unique_ptr<httplib::Server> Server;
    std::thread Thread;
    int Port = 0;
};

Listener::Listener(Answer answer, const Certificate* certificate) : _inside(std::make_unique<Inside>()) {
    if (certificate) {
        auto secure = std::make_unique<httplib::SSLServer>(certificate->File.c_str(), certificate->KeyFile.c_str());
        if (secure->is_valid()) RequestHead::Bound(*secure->ssl_context());
        _inside->Server = std::move(secure);
    } else {
        _inside->Server = std::make_unique<httplib::Server>();
    }

    httplib::Server& server = *_inside->Server;
    server.new_task_queue = [] { return new ThreadForEach; };
    server.set_tcp_nodelay(true);
    server.set_keep_alive_max_count(1000000);
    server.set_keep_alive_timeout(60);
    server.set_read_timeout(10);
    server.set_write_timeout(10);
    server.set_payload_max_length(1 << 20);
    // Only this process may listen at the port; by default a second server could take half of the calls.
    server.set_socket_options([](socket_t socket) {
        const int yes = 1;
        setsockopt(socket, SOL_SOCKET, SO_REUSEADDR, &yes, sizeof yes);
    });
    server.set_pre_routing_handler(&RefuseBoundless);
    server.set_post_routing_handler([](const httplib::Request&, httplib::Response&) { RequestHead::Begin(); });
    const auto handle = [answer = std::move(answer)](const httplib::Request& request, httplib::Response& response) {
        const HttpReply reply = answer({request.path, request.get_header_value("x-access-token"), request.body,
                                        request.get_header_value("Cookie"), request.params, request.remote_addr});
        response.status = reply.Status;
        if (!reply.Cookie.empty()) response.set_header("Set-Cookie", reply.Cookie);
        // With its character set named the library leaves the text uncompressed: packing takes it longer than sending.
        response.set_content(reply.Body, "application/json; charset=utf-8");
    };
    server.Get(".*", handle);
    server.Post(".*", handle);
}

Listener::~Listener() {
    _inside->Server->stop();
    // Clients keep their connections open between calls: nobody waits for them to leave.
    HangUp(_inside->Port);
    if (_inside->Thread.joinable()) _inside->Thread.join();
}

int Listener::Start(const std::string& host, int port) {
    httplib::Server& server = *_inside->Server;
    if (!server.is_valid()) return 0;
    if (port == 0 || !server.bind_to_port(host.c_str(), port)) port = server.bind_to_any_port(host.c_str());
    if (port <= 0) return 0;
    _inside->Port = port;
    _inside->Thread = std::thread([&server] { server.listen_after_bind(); });
    // A server that doesn't run yet can't be stopped.
    while (!server.is_running()) std::this_thread::yield();
    return port;
}

}  // namespace server
