#include "server/http/Connection.h"

#include <openssl/bio.h>
#include <openssl/err.h>
#include <openssl/ssl.h>

#include <algorithm>
#include <array>
#include <boost/beast/http/parser.hpp>
#include <boost/beast/http/string_body.hpp>
#include <utility>

#include "engine/base/text/Free.h"
#include "server/http/Door.h"
#include "server/http/HomeOf.h"

namespace server {

using asio::ip::tcp;
namespace http = boost::beast::http;

// A connection does one step after the other, all on the listener's thread: it greets the client, reads a call, hands
// it over to its keeper (the listener), writes the answer, and reads the next call. A step that has to wait returns,
// and is called again later. `Expect` sets how long the client may take for what comes next, and counts the memory that
// the connection holds meanwhile. The address from which a client comes is his home; the keeper bounds what each home
// takes.

// The most bytes that the head and the body of a call may have. The head may have only few, because in memory a header
// field takes twenty times its length.
static constexpr std::size_t LongestHead = 2 << 10, LongestBody = 1 << 20;
static constexpr std::size_t MostPairs = 20;  // "name=value", behind a path
// The most bytes that a client's TLS greeting can take in memory. OpenSSL makes room for as many as the client
// announces, before they have come.
static constexpr std::size_t LongestGreeting = 160 << 10;
static constexpr int MostReadsAtOnce = 4;                  // before other connections have their turn
static constexpr std::chrono::seconds LongestSilence{60};  // between two calls
static constexpr std::chrono::seconds LongestCall{20};     // for its head, for its body, and for taking the answer
static constexpr std::chrono::seconds LongestLeave{10};    // from the last answer until the client closes his end

// Reads one call, within the limits above.
class CallReader : public http::request_parser<http::string_body> {
public:
    CallReader() {
        header_limit(LongestHead);
        body_limit(LongestBody);
        eager(true);  // without this, a read would stop between head and body
    }
    // Bytes, as the head announces them; 0 until the head has come.
    std::size_t LengthOfBody() {
        if (!is_header_done()) return 0;
        if (chunked()) return LongestBody;  // its length is known only at the end
        return static_cast<std::size_t>(content_length().value_or(0));
    }
};

static int StatusOf(const boost::system::error_code& fault) {
    if (fault == http::error::body_limit) return 413;
    if (fault == http::error::header_limit) return 431;
    return 400;
}

// The value of a hexadecimal digit; -1 for other characters.
static int ValueOfDigit(char digit) {
    if (digit >= '0' && digit <= '9') return digit - '0';
    if (digit >= 'a' && digit <= 'f') return digit - 'a' + 10;
    if (digit >= 'A' && digit <= 'F') return digit - 'A' + 10;
    return -1;
}

// Takes a name or a value from a query, where "%2F" stands for "/" and "+" for a space, and returns the text that was
// meant.
static std::string Decoded(std::string_view text) {
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        if (text[i] == '%' && i + 2 < text.size()) {
            const int high = ValueOfDigit(text[i + 1]), low = ValueOfDigit(text[i + 2]);
            if (high >= 0 && low >= 0) {
                decoded += static_cast<char>(high * 16 + low);
                i += 2;
                continue;
            }
        }
        decoded += text[i] == '+' ? ' ' : text[i];
    }
    return decoded;
}

// The text before the first `sign`, and the text behind it; without a sign, the whole text and an empty one.
static std::pair<std::string_view, std::string_view> SplitAt(char sign, std::string_view text) {
    const std::size_t at = text.find(sign);
    if (at == std::string_view::npos) return {text, {}};
    return {text.substr(0, at), text.substr(at + 1)};
}

static HttpCall CallOf(http::request<http::string_body> request) {
    const auto header = [&](std::string_view name) { return std::string(request[{name.data(), name.size()}]); };
    HttpCall call;
    call.Token = header("x-access-token");
    call.Cookie = header("Cookie");
    call.Body = std::move(request.body());
    const std::string target(request.target());
    auto [path, query] = SplitAt('?', target);
    call.Path = path;
    while (!query.empty() && call.Query.size() < MostPairs) {
        const auto [pair, rest] = SplitAt('&', query);
        const auto [name, value] = SplitAt('=', pair);
        call.Query.emplace(Decoded(name), Decoded(value));
        query = rest;
    }
    return call;
}

Connection::Connection(tcp::socket socket, SSL_CTX* context, Keeper& keeper)
    : Home(HomeOf(socket)),
      _socket(std::move(socket)),
      _pause(_socket.get_executor()),
      _keeper(keeper),
      _context(context) {
    asio::error_code ignored;
    _socket.non_blocking(true, ignored);
    _socket.set_option(tcp::no_delay(true), ignored);
}

Connection::~Connection() { BIO_free_all(_wire); }

void Connection::Start() {
    Expect(LongestSilence);
    _socket.async_wait(tcp::socket::wait_read, [self = shared_from_this()](asio::error_code failure) {
        if (!failure) self->GoOn(&Connection::Greet);
    });
}

void Connection::Greet() {
    // A greeting sends a long certificate, so it waits while much is on its way to this home.
    if (_keeper.HasBeenSentEnough(*this)) return GoOnLater(&Connection::Greet);
    _wire = BIO_new_socket(_socket.native_handle(), BIO_NOCLOSE);
    if (_context) _wire = BIO_push(BIO_new_ssl(_context, false), _wire);  // deciphers and enciphers on the way
    _reader = std::make_unique<CallReader>();
    Read();
}

void Connection::Expect(Clock::duration within, std::size_t bytes) {
    _since = Clock::now();
    _within = within;
    const std::size_t before = std::exchange(_held, IdleBytes + bytes);
    // To make room, the keeper may close any connection, and so this one.
    _keeper.CountHeld(*this, static_cast<std::ptrdiff_t>(_held - before));
}

void Connection::Await(Step step) {
    if (!BIO_should_retry(_wire)) return Close();
    const auto event = BIO_should_write(_wire) ? tcp::socket::wait_write : tcp::socket::wait_read;
    _socket.async_wait(event, [self = shared_from_this(), step](asio::error_code failure) {
        if (!failure) self->GoOn(step);
    });
}

void Connection::GoOn(Step step) {
    if (IsClosed()) return;
    if (_keeper.MustWait(*this)) return GoOnLater(step);
    const Clock::time_point begun = Clock::now();
    (this->*step)();
    _keeper.CountTime(*this, std::chrono::duration<double>(Clock::now() - begun).count());
}

bool Connection::IsBeingGreeted() const {
    if (!_context) return false;  // plain HTTP has no greeting
    SSL* cipher = nullptr;
    BIO_get_ssl(_wire, &cipher);
    // OpenSSL is in this state from the first part of the client's greeting until the last.
    return cipher && SSL_get_state(cipher) == TLS_ST_SR_CLNT_HELLO;
}

void Connection::GoOnLater(Step step) {
    _pause.expires_after(std::chrono::milliseconds(50));
    _pause.async_wait([self = shared_from_this(), step](asio::error_code) { self->GoOn(step); });
}

void Connection::TellSent() {
    const std::uint64_t before = _sent;
    _sent = BIO_number_written(BIO_find_type(_wire, BIO_TYPE_SOCKET));
    _keeper.CountSent(*this, static_cast<std::size_t>(_sent - before));
}

void Connection::Read() {
    static thread_local std::array<char, 16 << 10> bytes;  // one for all connections of the thread
    for (int reads = 0; !IsClosed(); ++reads) {
        const bool mustReadMore = TakeReceived();
        if (!mustReadMore) return;
        if (reads == MostReadsAtOnce)
            return asio::post(_socket.get_executor(), [self = shared_from_this()] { self->GoOn(&Connection::Read); });
        ERR_clear_error();  // OpenSSL has one list of faults for a thread: an old one would count for this connection
        const int count = BIO_read(_wire, bytes.data(), static_cast<int>(bytes.size()));
        TellSent();
        if (count <= 0) {
            // The memory for a greeting is counted only once, when its first part has come.
            const bool isGreetingCounted = _held > IdleBytes;
            if (IsBeingGreeted() && !isGreetingCounted) Expect(LongestCall, LongestGreeting);
            if (!IsClosed()) Await(&Connection::Read);
            return;
        }
        const bool isNewCall = _received.empty() && !_reader->got_some();
        if (isNewCall) Expect(LongestCall);
        _received.append(bytes.data(), static_cast<std::size_t>(count));
    }
}

bool Connection::TakeReceived() {
    if (_received.empty()) return true;
    const bool wasHeadDone = _reader->is_header_done();
    boost::system::error_code fault;
    const std::size_t taken = _reader->put(boost::asio::buffer(_received), fault);
    _received.erase(0, taken);
    if (fault && fault != http::error::need_more) {
        Refuse(StatusOf(fault));
        return false;
    }
    if (_reader->is_done()) {
        HandOver();
        return false;
    }
    // As soon as the head has come, it tells how much memory the body will need.
    const std::size_t body = _reader->LengthOfBody();
    if (!wasHeadDone && body > 0) Expect(LongestCall, body);
    return !IsClosed();
}

void Connection::HandOver() {
    const std::size_t body = _reader->LengthOfBody();
    http::request<http::string_body> request = _reader->release();
    _reader = std::make_unique<CallReader>();  // for the next call
    if (request.method() != http::verb::get && request.method() != http::verb::post) return Refuse(405);
    if (!request.target().starts_with('/')) return Refuse(400);
    _isLast = !request.keep_alive();
    Expect(UntilAnswered, body);
    if (!IsClosed()) _keeper.AnswerCall(*this, CallOf(std::move(request)));
}

void Connection::Refuse(int status) {
    _isLast = true;  // the rest of the refused call may still come, and would be taken for the next call
    Reply({status, "{}"});
}

void Connection::Reply(const HttpReply& reply) {
    if (IsClosed()) return;
    const auto reason = http::obsolete_reason(static_cast<http::status>(reply.Status));
    _answer =
        "HTTP/1.1 " + std::to_string(reply.Status) + " " + std::string(reason) +
        "\r\nContent-Type: application/json; charset=utf-8\r\nContent-Length: " + std::to_string(reply.Body.size());
    if (!reply.Cookie.empty()) _answer += "\r\nSet-Cookie: " + reply.Cookie;
    if (_isLast) _answer += "\r\nConnection: close";
    _answer += "\r\n\r\n" + reply.Body;
    _written = 0;
    Expect(LongestCall, _answer.size());
    GoOn(&Connection::Write);
}

void Connection::Write() {
    while (!IsClosed() && _written < _answer.size()) {
        if (_keeper.HasBeenSentEnough(*this)) return GoOnLater(&Connection::Write);
        ERR_clear_error();
        const int count = BIO_write(_wire, _answer.data() + _written, static_cast<int>(_answer.size() - _written));
        TellSent();
        if (count <= 0) return Await(&Connection::Write);
        _written += static_cast<std::size_t>(count);
    }
    engine::Free(_answer);
    if (IsClosed()) return;
    if (_isLast) return TakeLeave();
    Expect(LongestSilence);
    Read();
}

// The client may still be sending. If the server closed the connection at once, the client would lose the answer. So
// the server only says that it has finished, and then waits until the client closes his end.
void Connection::TakeLeave() {
    BIO_free_all(std::exchange(_wire, nullptr));
    asio::error_code ignored;
    _socket.shutdown(tcp::socket::shutdown_send, ignored);
    Expect(LongestLeave);
    Drain();
}

void Connection::Drain() {
    static thread_local std::array<char, 16 << 10> rubbish;
    asio::error_code failure;
    _socket.read_some(asio::buffer(rubbish), failure);
    if (failure && failure != asio::error::would_block) return Close();
    _socket.async_wait(tcp::socket::wait_read, [self = shared_from_this()](asio::error_code ended) {
        if (ended)
            self->Close();
        else
            self->GoOn(&Connection::Drain);
    });
}

void Connection::Close() {
    if (IsClosed()) return;
    BIO_free_all(std::exchange(_wire, nullptr));
    HangUp(_socket);
    engine::Free(_received);
    engine::Free(_answer);
    _reader.reset();
    _keeper.CountHeld(*this, -static_cast<std::ptrdiff_t>(std::exchange(_held, 0)));
}

}  // namespace server
