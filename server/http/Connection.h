#pragma once

#include <openssl/types.h>

#include <chrono>
#include <cstddef>
#include <cstdint>
#include <functional>
#include <memory>
#include <string>

#include "protocol/relay/Asio.h"
#include "server/http/HttpCall.h"

namespace server {

class CallReader;

// A client's connection, which stays open between his calls. All connections of a `Keeper` share one thread.
class Connection : public std::enable_shared_from_this<Connection> {
public:
    using Clock = std::chrono::steady_clock;
    static constexpr std::size_t IdleBytes = 40 << 10;  // what a silent connection takes

    // The client's home: his IP address or, in IPv6, the part of it that all devices of the home share. They also share
    // the same limits.
    const std::string Home;

    // Owns the connections, answers their calls, and limits what each home takes.
    class Keeper {
    public:
        virtual ~Keeper() = default;
        // Answers the call, now or later, by the caller's `Reply`.
        virtual void AnswerCall(Connection& caller, HttpCall call) = 0;
        // Counts `more` bytes of memory, which may be negative. To make room, this may close any connection.
        virtual void CountHeld(const Connection& holder, std::ptrdiff_t more) = 0;
        // True while the connection's home has used up its share of the thread.
        virtual bool MustWait(const Connection&) { return false; }
        // Tells the keeper how many bytes were sent to the client.
        virtual void CountSent(const Connection&, std::size_t) {}
        // True while the connection's home has been sent so much that further answers must wait.
        virtual bool HasBeenSentEnough(const Connection&) { return false; }
        // Tells the keeper for how many seconds the connection has kept the thread busy.
        virtual void CountTime(const Connection&, double) {}
    };

    // HTTPS with a context, plain HTTP without one.
    Connection(asio::ip::tcp::socket socket, SSL_CTX* context, Keeper& keeper);
    ~Connection();

    void Start();
    void Reply(const HttpReply& reply);
    void Close();

    bool IsClosed() const { return !_socket.is_open(); }
    // The client is too slow, or hasn't come back.
    bool IsLate() const { return Clock::now() - _since > _within; }
    bool IsBeingAnswered() const { return _within == UntilAnswered; }  // the server works on the client's call
    Clock::time_point Since() const { return _since; }  // since when the server has waited for the client
    std::size_t Held() const { return _held; }          // bytes

private:
    // Sets how long the client may take for his next step, and how many bytes beside `IdleBytes` the connection holds
    // until then. The keeper may close this connection at once, to make room.
    void Expect(Clock::duration within, std::size_t bytes = 0);
    // The value of `within` while the server answers a call: the client can't be late then.
    static constexpr Clock::duration UntilAnswered = Clock::duration::max();
    using Step = void (Connection::*)();
    // Calls `step` when the client has sent or read something.
    void Await(Step step);
    // Calls `step`: at once, or later if the client's home has used up its share of the thread.
    void GoOn(Step step);
    void GoOnLater(Step step);    // after a short pause
    void Greet();                 // begins to read, once the client's first bytes have come
    bool IsBeingGreeted() const;  // the rest of a TLS greeting is yet to come
    void Read();
    // Adds what has arrived to the call. True while more of the call must be read.
    bool TakeReceived();
    void HandOver();  // the complete call, to the keeper
    void Refuse(int status);
    void Write();
    // Tells the keeper how many bytes were sent since the last TellSent, with all that TLS adds.
    void TellSent();
    void TakeLeave();  // after the last answer: closes the connection once the client has finished
    void Drain();      // reads what still comes, and drops it

    asio::ip::tcp::socket _socket;
    asio::steady_timer _pause;
    Keeper& _keeper;
    SSL_CTX* _context;
    BIO* _wire = nullptr;                 // deciphers what comes, enciphers what goes
    std::string _received;                // yet to be read
    std::unique_ptr<CallReader> _reader;  // of the call that is coming
    std::string _answer;
    std::size_t _written = 0;  // bytes of `_answer` that have left
    std::uint64_t _sent = 0;   // all bytes that had been sent at the last TellSent
    bool _isLast = false;      // the connection ends with this answer
    std::size_t _held = 0;     // bytes, as the keeper counts them
    Clock::time_point _since;
    Clock::duration _within{};
};

}  // namespace server
