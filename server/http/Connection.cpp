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

static constexpr std::size_t LongestHead = 2 << 10;  // bytes; in memory, a header field takes twenty times its length
static constexpr std::size_t LongestBody = 1 << 20;  // bytes
static constexpr std::size_t MostPairs = 20;         // "name=value", behind a path
// Bytes; OpenSSL makes room for as much as a client announces.
static constexpr std::size_t LongestGreeting = 160 << 10;
static constexpr int MostReadsAtOnce = 4;  // before other connections have their turn
static constexpr std::chrono::seconds LongestSilence{60}, LongestCall{20}, LongestLeave{10};

// Reads one call, within the limits above.
class CallReader : public http::request_parser<http::string_body> {
public:
    CallReader() {
        header_limit(LongestHead);
        body_limit(LongestBody);
        eager(true);  // reads on into the body, where the head ends
    }
    std::size_t LengthOfBody() {
        return !is_header_done() ? 0 : chunked() ? LongestBody : static_cast<std::size_t>(content_length().value_or(0));
    }
};

static int StatusOf(const boost::system::error_code& fault) {
    return fault == http::error::body_limit ? 413 : fault == http::error::header_limit ? 431 : 400;
}

static std::string Decoded(std::string_view text) {
    static constexpr std::string_view digits = "0123456789abcdef";
    const auto digit = [&](std::size_t at) {  // `| 0x20` makes capitals small
        return at < text.size() ? digits.find(static_cast<char>(text[at] | 0x20)) : std::string_view::npos;
    };
    std::string decoded;
    for (std::size_t i = 0; i < text.size(); ++i) {
        const std::size_t high = digit(i + 1), low = digit(i + 2);
        if (text[i] == '%' && high < digits.size() && low < digits.size()) {
            decoded += static_cast<char>(high * 16 + low);
            i += 2;
        } else {
            decoded += text[i] == '+' ? ' ' : text[i];
        }
    }
    return decoded;
}

static HttpCall CallOf(http::request<http::string_body> request) {
    const auto header = [&](std::string_view name) { return std::string(request[{name.data(), name.size()}]); };
    HttpCall call;
    call.Token = header("x-access-token");
    call.Cookie = header("Cookie");
    call.Body = std::move(request.body());
    const std::string target(request.target());
    const std::size_t end = std::min(target.find('?'), target.size());
    call.Path = target.substr(0, end);
    for (std::size_t from = end + 1; from < target.size() && call.Query.size() < MostPairs;) {
        const std::size_t to = std::min(target.find('&', from), target.size());
        const std::string_view pair = std::string_view(target).substr(from, to - from);
        const std::size_t sign = std::min(pair.find('='), pair.size());
        call.Query.emplace(Decoded(pair.substr(0, sign)), Decoded(pair.substr(std::min(sign + 1, pair.size()))));
        from = to + 1;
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
    if (_keeper.HasBeenSentEnough(*this)) return GoOnLater(&Connection::Greet);  // a greeting sends a long certificate
    _wire = BIO_new_socket(_socket.native_handle(), BIO_NOCLOSE);
    if (_context) _wire = BIO_push(BIO_new_ssl(_context, false), _wire);
    _reader = std::make_unique<CallReader>();
    Read();
}

void Connection::Expect(Clock::duration within, std::size_t bytes) {
    _since = Clock::now();
    _within = within;
    const std::size_t before = std::exchange(_held, Idle + bytes);
    _keeper.CountHeld(*this, static_cast<std::ptrdiff_t>(_held - before));
}

void Connection::Await(Step step) {
    if (!BIO_should_retry(_wire)) return Close();
    _socket.async_wait(BIO_should_write(_wire) ? tcp::socket::wait_write : tcp::socket::wait_read,
                       [self = shared_from_this(), step](asio::error_code failure) {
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
    SSL* cipher = nullptr;
    if (_context) BIO_get_ssl(_wire, &cipher);
    return cipher && SSL_get_state(cipher) == TLS_ST_SR_CLNT_HELLO;
}

void Connection::GoOnLater(Step step) {
    _pause.expires_after(std::chrono::milliseconds(50));
    _pause.async_wait([self = shared_from_this(), step](asio::error_code) { self->GoOn(step); });
}

void Connection::TellSent() {
    const std::uint64_t sent = BIO_number_written(BIO_find_type(_wire, BIO_TYPE_SOCKET));
    _keeper.CountSent(*this, static_cast<std::size_t>(sent - std::exchange(_sent, sent)));
}

void Connection::Read() {
    static thread_local std::array<char, 16 << 10> bytes;  // one for all connections of the thread
    for (int reads = 0; !IsClosed() && !TakeCall(); ++reads) {
        if (reads == MostReadsAtOnce)
            return asio::post(_socket.get_executor(), [self = shared_from_this()] { self->GoOn(&Connection::Read); });
        ERR_clear_error();  // OpenSSL has one list of faults for a thread: an old one would count for this connection
        const int count = BIO_read(_wire, bytes.data(), static_cast<int>(bytes.size()));
        TellSent();
        if (count <= 0) {
            // The memory for the greeting is counted once, as its first part comes.
            if (IsBeingGreeted() && _held == Idle) Expect(LongestCall, LongestGreeting);
            if (!IsClosed()) Await(&Connection::Read);  // Expect may have closed it, to make room
            return;
        }
        if (_received.empty() && !_reader->got_some()) Expect(LongestCall);  // a new call begins
        _received.append(bytes.data(), static_cast<std::size_t>(count));
    }
}

bool Connection::TakeCall() {
    if (_received.empty()) return false;
    const bool wasHeadDone = _reader->is_header_done();
    boost::system::error_code fault;
    _received.erase(0, _reader->put(boost::asio::buffer(_received), fault));
    if (fault && fault != http::error::need_more) {
        Refuse(StatusOf(fault));
        return true;
    }
    const std::size_t body = _reader->LengthOfBody();
    if (!_reader->is_done()) {
        if (!wasHeadDone && body > 0) Expect(LongestCall, body);
        return IsClosed();  // Expect may have closed it, to make room
    }
    auto request = std::exchange(_reader, std::make_unique<CallReader>())->release();
    const bool isKnown = request.method() == http::verb::get || request.method() == http::verb::post;
    if (!isKnown || !request.target().starts_with('/')) {
        Refuse(isKnown ? 400 : 405);
        return true;
    }
    _isLast = !request.keep_alive();
    Expect(Answering, body);
    if (!IsClosed()) _keeper.AnswerCall(*this, CallOf(std::move(request)));
    return true;
}

void Connection::Refuse(int status) {
    _isLast = true;  // what still comes would be taken for the next call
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

// The connection ends only once the client has finished: one that still sends would lose the answer otherwise.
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
        ended ? self->Close() : self->GoOn(&Connection::Drain);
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
