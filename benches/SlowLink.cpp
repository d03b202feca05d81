/*
 * Forwards bytes both ways between players and a relay on the same machine, and holds each piece
 * back until the time that Arrival() gives. Accept() pairs a player's socket with a new one to the
 * relay and starts a Way for each direction. The stall times and the random numbers belong to all
 * links together, so a stall delays every player. Once the constructor has started the thread, the
 * handlers run on it alone and need no lock.
 */
#include "benches/SlowLink.h"

#include <algorithm>
#include <array>
#include <chrono>
#include <string>
#include <thread>

#include "engine/base/Random.h"
#include "protocol/relay/Asio.h"

using asio::ip::tcp;
using Clock = std::chrono::steady_clock;

static Clock::duration Seconds(double seconds) {
    return std::chrono::duration_cast<Clock::duration>(std::chrono::duration<double>(seconds));
}

struct SlowLink::Inside {
    // One direction of one player's link.
    struct Way : std::enable_shared_from_this<Way> {
        Inside& In;
        std::shared_ptr<tcp::socket> From, To;
        std::array<char, 16384> Bytes;
        Clock::time_point Last = Clock::now();  // when the last packet arrives: no later one may overtake it

        Way(Inside& in, std::shared_ptr<tcp::socket> from, std::shared_ptr<tcp::socket> to)
            : In(in), From(std::move(from)), To(std::move(to)) {}

        void Pass() {
            From->async_read_some(
                asio::buffer(Bytes), [self = shared_from_this()](asio::error_code failure, std::size_t count) {
                    asio::error_code ignored;
                    // Closing the far socket also ends the opposite Way's read there, which then
                    // closes this end. Pieces still on a timer are dropped.
                    if (failure) {
                        self->To->close(ignored);
                        return;
                    }
                    // If two timers ended at the same moment, either could come first. So there is a microsecond
                    // between them.
                    self->Last = std::max(self->Last + std::chrono::microseconds(1), self->In.Arrival());
                    auto timer = std::make_shared<asio::steady_timer>(self->In.Context, self->Last);
                    // The text is a copy, because Pass() reads into Bytes again before the timer
                    // ends. The handler holds the timer, whose destruction would cancel the wait.
                    timer->async_wait([self, timer, text = std::string(self->Bytes.data(), count)](asio::error_code) {
                        asio::error_code closed;
                        if (self->To->is_open()) asio::write(*self->To, asio::buffer(text), closed);
                    });
                    self->Pass();
                });
        }
    };

    const int RelayPort;
    const Weather Conditions;
    asio::io_context Context{1};
    tcp::acceptor Acceptor{Context, {asio::ip::make_address("127.0.0.1"), 0}};
    engine::Random Chances{3};
    Clock::time_point NextStall = Clock::now(), StallEnd = Clock::now();
    std::thread Thread;

    Inside(int relayPort, Weather weather) : RelayPort(relayPort), Conditions(weather) {}

    // When a packet arrives that is sent now.
    Clock::time_point Arrival() {
        const Clock::time_point now = Clock::now();
        if (now > NextStall) {
            StallEnd = now + Seconds(Conditions.LongestStall * Chances.Value());
            // With 9 seconds between stalls and a random value from 0 to 1, the next begins 4.5 to
            // 13.5 seconds from now.
            NextStall = now + Seconds(Conditions.BetweenStalls * (0.5 + Chances.Value()));
        }
        const double jitter = Conditions.Jitter * (2 * Chances.Value() - 1);
        // A packet sent 0.1 seconds before a stall ends takes that time plus 0.06 to 0.1 seconds.
        return std::max(now, StallEnd) + Seconds(Conditions.Delay + jitter);
    }

    void Accept() {
        Acceptor.async_accept([this](asio::error_code failure, tcp::socket socket) {
            if (failure) return;
            const auto player = std::make_shared<tcp::socket>(std::move(socket));
            const auto relay = std::make_shared<tcp::socket>(Context);
            asio::error_code refused;
            relay->connect({asio::ip::make_address("127.0.0.1"), static_cast<unsigned short>(RelayPort)}, refused);
            // If the relay refuses, both sockets close here, but the next player is still
            // accepted.
            if (!refused) {
                for (const auto& end : {player, relay}) end->set_option(tcp::no_delay(true));
                std::make_shared<Way>(*this, player, relay)->Pass();
                std::make_shared<Way>(*this, relay, player)->Pass();
            }
            Accept();
        });
    }
};

SlowLink::SlowLink(int relayPort, Weather weather) : _inside(std::make_unique<Inside>(relayPort, weather)) {
    // Accepting comes first: without pending work, run() would return at once.
    _inside->Accept();
    _inside->Thread = std::thread([in = _inside.get()] { in->Context.run(); });
}

SlowLink::~SlowLink() {
    // An accept is always pending, so without this join() would wait forever.
    _inside->Context.stop();
    _inside->Thread.join();
}

int SlowLink::Port() const { return _inside->Acceptor.local_endpoint().port(); }
