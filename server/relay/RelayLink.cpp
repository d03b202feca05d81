#include "server/relay/RelayLink.h"

#include <algorithm>
#include <array>
#include <stdexcept>

#include "protocol/relay/Asio.h"
#include "protocol/relay/Message.h"
#include "server/http/HomeOf.h"

namespace server {

using asio::ip::tcp;

RelayLink::RelayLink(tcp::socket socket, RelayRole& role, std::function<void(RelayLink&)> onPending)
    : _socket(std::move(socket)), _rest(_socket.get_executor()), _role(role), _onPending(std::move(onPending)) {
    asio::error_code ignored;
    _socket.non_blocking(true, ignored);
    _socket.set_option(asio::ip::tcp::no_delay(true), ignored);
    Address = HomeOf(_socket);
    _home = &(*_role.Homes)[Address];
    ++_home->Links;
    _role.Add(*this);
}

bool RelayLink::IsForgotten() {
    const double now = RelayRole::Clock();
    if (IsIn) _lastIn = now;
    return now - _heard > LongestSilence || now - _lastIn > LongestIdling;
}

void RelayLink::Read() {
    _socket.async_wait(tcp::socket::wait_read, [self = shared_from_this()](asio::error_code failure) {
        if (failure || self->IsClosed()) return self->Close();
        static thread_local std::array<char, 8 << 10> bytes;  // waiting players need none
        const std::size_t count = self->_socket.read_some(asio::buffer(bytes), failure);
        if (failure && failure != asio::error::would_block) return self->Close();
        self->Receive({bytes.data(), count});
        self->GoOn();
    });
}

void RelayLink::GoOn() {
    if (IsClosed()) return;
    if (!MustWait()) return Read();
    _rest.expires_after(std::chrono::milliseconds(50));
    _rest.async_wait([self = shared_from_this()](asio::error_code ended) {
        if (ended || self->IsClosed()) return;
        if (!self->MustWait()) self->Receive({});
        self->GoOn();
    });
}

bool RelayLink::MustWait() const { return _role.Homes->size() > 1 && _home->IsGreedy(RelayRole::Clock()); }

void RelayLink::Pay(double price) {
    _budget -= price;
    if (_budget < 0) throw std::runtime_error("it sends too much");
}

void RelayLink::Receive(std::string_view bytes) {
    const double now = RelayRole::Clock();
    _budget = std::min(LargestBurst, _budget + (now - std::exchange(_heard, now)) * MostBytesPerSecond);
    try {
        Pay(static_cast<double>(bytes.size()));
        _received.Add(bytes);
        while (!MustWait()) {
            const auto packet = _received.Next();
            if (!packet) break;
            Pay(_role.PriceOf(*packet));
            const double begun = RelayRole::Clock(), telling = _role.Telling;
            const std::size_t told = _told;
            try {
                _role.Receive(*this, *packet);
            } catch (const std::logic_error& failure) {
                _role.Complain("Packet of player " + std::to_string(Id) + " dropped: " + failure.what());
                Pay(PriceOfFault);
            }
            const double ended = RelayRole::Clock();
            _home->Work(ended - begun + _role.Telling - telling, ended);
            Pay(static_cast<double>(_told - told) * PriceOfAnswer);
        }
        _received.Shrink();
        if (Weigh()) throw std::runtime_error("too much waits for the end of its words");
        if (_received.Unfinished() > vexa::PacketStream::LongestPacket) throw std::runtime_error("a packet has no end");
    } catch (const std::runtime_error& failure) {
        _role.Complain("Player " + std::to_string(Id) + " disconnected: " + failure.what());
        Close();
    }
}

bool RelayLink::Weigh() {
    const std::size_t now = IsClosed() ? 0 : _waiting.size() + _writing.size() + _received.Unfinished();
    _role.Held += now - std::exchange(_held, now);
    return _role.Held > MostInAll && now > Few;
}

void RelayLink::Send(std::string_view framed) {
    if (IsClosed() || _isLost) return;
    _waiting += framed;
    _told += framed.size();
    _role.Telling += TimeToTell + TimeOfByte * static_cast<double>(framed.size());
    if (_waiting.size() > _nextTidying) {
        _waiting = vexa::KeepNewestCarStates(_waiting).Bytes;
        _nextTidying = std::max<std::size_t>(32 << 10, 2 * _waiting.size());
    }
    if (Weigh()) {
        _isLost = true;  // others are being told the same: it closes later
        _waiting = {};
        Weigh();
    }
    if (!std::exchange(_isPending, true)) _onPending(*this);
}

void RelayLink::Flush() {
    _isPending = false;
    if (_isLost || _waiting.size() > MostWaiting) {
        _role.Complain("Player " + std::to_string(Id) + " disconnected: it reads too slowly");
        return Close();
    }
    while (!_isBlocked && !IsClosed()) {
        if (_written == _writing.size()) {
            _writing.clear();
            if (_writing.capacity() > Few) _writing = {};
            _written = 0;
            std::swap(_writing, _waiting);
            if (_writing.empty()) return void(Weigh());
        }
        asio::error_code failure;
        _written += _socket.write_some(asio::buffer(_writing.data() + _written, _writing.size() - _written), failure);
        if (failure == asio::error::would_block) {
            _isBlocked = true;
            _socket.async_wait(tcp::socket::wait_write, [self = shared_from_this()](asio::error_code error) {
                self->_isBlocked = false;
                if (!error) self->Flush();
            });
        } else if (failure) {
            Close();
        }
    }
}

void RelayLink::Close() {
    if (IsClosed()) return;
    asio::error_code ignored;
    _socket.close(ignored);
    _rest.cancel();
    _waiting = {};
    _writing = {};
    Weigh();
    _role.Leave(*this);
    if (--_home->Links == 0) _role.Homes->erase(Address);
}

}  // namespace server
