#include "server/relay/RelayLink.h"

#include <algorithm>
#include <array>
#include <stdexcept>
#include <utility>

#include "engine/base/text/Free.h"
#include "protocol/relay/Asio.h"
#include "protocol/relay/Message.h"
#include "server/http/Door.h"
#include "server/http/HomeOf.h"

namespace server {

using asio::ip::tcp;

static constexpr std::size_t Usual = 48 << 10;  // bytes that a link may keep for the next packets

RelayLink::RelayLink(tcp::socket socket, RelayRole& role, std::function<void(RelayLink&)> onPending)
    : _socket(std::move(socket)), _pause(_socket.get_executor()), _role(role), _onPending(std::move(onPending)) {
    asio::error_code ignored;
    _socket.non_blocking(true, ignored);
    _socket.set_option(asio::ip::tcp::no_delay(true), ignored);
    Address = HomeOf(_socket);
    _home = &_role.Homes->All[Address];
    _home->Links.push_back(this);
    _role.GiveId(*this);
}

void RelayLink::CloseIfForgotten() {
    const double now = RelayRole::Clock();
    if (IsIn) _lastIn = now;
    if (now - _heard > _role.LongestSilence(*this) || now - _lastIn > LongestIdling) Close();
}

void RelayLink::Read() {
    _socket.async_wait(tcp::socket::wait_read, [self = shared_from_this()](asio::error_code failure) {
        if (failure || self->IsClosed()) return self->Close();
        static thread_local std::array<char, 8 << 10> bytes;  // one for all links, so that waiting players need none
        const std::size_t count = self->_socket.read_some(asio::buffer(bytes), failure);
        if (failure && failure != asio::error::would_block) return self->Close();
        self->Receive({bytes.data(), count});
        self->ReadWhenAllowed();
    });
}

void RelayLink::ReadWhenAllowed() {
    if (IsClosed()) return;
    if (!MustWait()) return Read();
    _pause.expires_after(std::chrono::milliseconds(50));
    _pause.async_wait([self = shared_from_this()](asio::error_code ended) {
        if (ended || self->IsClosed()) return;
        if (!self->MustWait()) self->Receive({});  // no new bytes, but packets that have come before the pause
        self->ReadWhenAllowed();
    });
}

bool RelayLink::MustWait() const {
    const double now = RelayRole::Clock();
    const bool isAlone = _role.Homes->All.size() <= 1;  // nobody else needs the thread
    return _home->Line.IsFull(now) || (!isAlone && _home->IsGreedy(now));
}

void RelayLink::TakeFromBudget(double bytes) {
    _budget -= bytes;
    if (_budget < 0) throw std::runtime_error("it sends too much");
}

void RelayLink::Receive(std::string_view bytes) {
    const double now = RelayRole::Clock();
    const double share = _role.ShareOf(*this);
    _budget = std::min(LargestBurst * share, _budget + (now - std::exchange(_heard, now)) * MostBytesPerSecond * share);
    // `_budget` bounds what the player sends. His address is charged for the work that this makes: `chargeAddress`
    // counts the time since its last call, the time that sending the answers will take, and their bytes.
    double chargedUntil = now, secondsCharged = _role.SendingSeconds;
    std::size_t bytesCharged = _role.BytesSent;
    const auto chargeAddress = [&] {
        const double ended = RelayRole::Clock();
        _home->Spend((ended - chargedUntil) + (_role.SendingSeconds - secondsCharged), ended);
        if (!IsThisMachine(Address)) _home->Line.CountSent(_role.BytesSent - bytesCharged, ended);
        chargedUntil = ended;
        secondsCharged = _role.SendingSeconds;
        bytesCharged = _role.BytesSent;
    };
    try {
        TakeFromBudget(static_cast<double>(bytes.size()));
        _received.Add(bytes);
        while (!_closesAtFlush && !MustWait()) {
            const auto packet = _received.Next();
            if (!packet) break;
            TakeFromBudget(_role.PriceOf(*packet));
            const std::size_t sentBefore = _bytesSent;
            try {
                _role.Receive(*this, *packet);
            } catch (const std::logic_error& failure) {
                _role.Complain("Packet of player " + std::to_string(Id) + " dropped: " + failure.what());
                TakeFromBudget(PriceOfFault);
            }
            chargeAddress();
            TakeFromBudget(static_cast<double>(_bytesSent - sentBefore) * PriceOfAnswer);
        }
        _received.Shrink();
        CountPacketBytes();
        chargeAddress();
        if (_received.Unfinished() > vexa::PacketStream::LongestPacket) throw std::runtime_error("a packet has no end");
    } catch (const std::runtime_error& failure) {
        _role.Complain("Player " + std::to_string(Id) + " disconnected: " + failure.what());
        Close();
    }
}

void RelayLink::CountPacketBytes() {
    const std::size_t now =
        IsClosed() || _closesAtFlush ? 0 : _waiting.size() + _writing.size() + _received.Unfinished();
    const std::size_t before = std::exchange(_packetBytes, now);
    _home->PacketBytes = _home->PacketBytes + now - before;
    _role.Homes->PacketBytes = _role.Homes->PacketBytes + now - before;
    if (now <= before) return;
    const auto heaviest = [](const RelayHome& home) {
        return *std::ranges::max_element(home.Links, {}, &RelayLink::_packetBytes);
    };
    // Each round ends with fewer bytes: a link that closes counts as empty at once.
    while (_home->PacketBytes > MostOfHome) heaviest(*_home)->CloseAtFlush();
    while (_role.Homes->PacketBytes > MostInAll) {
        const auto held = [](const auto& home) { return home.second.PacketBytes; };
        heaviest(std::ranges::max_element(_role.Homes->All, {}, held)->second)->CloseAtFlush();
    }
}

void RelayLink::CloseAtFlush() {
    _closesAtFlush = true;
    engine::Free(_waiting);
    CountPacketBytes();
    if (!std::exchange(_isPending, true)) _onPending(*this);
}

void RelayLink::Send(std::string_view framed) {
    if (IsClosed() || _closesAtFlush) return;
    _waiting += framed;
    _bytesSent += framed.size();
    _role.BytesSent += framed.size();
    _role.SendingSeconds += TimeToTell + TimeOfByte * static_cast<double>(framed.size());
    if (_waiting.size() > _nextTidying) {
        _waiting = vexa::KeepNewestCarStates(_waiting).Bytes;
        _nextTidying = std::max<std::size_t>(32 << 10, 2 * _waiting.size());
    }
    CountPacketBytes();
    if (!std::exchange(_isPending, true)) _onPending(*this);
}

void RelayLink::Flush() {
    _isPending = false;
    if (_closesAtFlush || _waiting.size() > MostWaiting) {
        _role.Complain("Player " + std::to_string(Id) + " disconnected: too much waits for it");
        return Close();
    }
    while (!_isBlocked && !IsClosed()) {
        if (_written == _writing.size()) {
            _writing.clear();
            if (_writing.capacity() > Usual) engine::Free(_writing);
            _written = 0;
            std::swap(_writing, _waiting);
            if (_writing.empty()) return CountPacketBytes();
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
    HangUp(_socket);
    _pause.cancel();
    engine::Free(_waiting);
    engine::Free(_writing);
    CountPacketBytes();
    _role.Leave(*this);
    std::erase(_home->Links, this);
    // While its line isn't free, RelayServer keeps the home: a new link must not start with a fresh share.
    if (_home->Links.empty() && _home->Line.IsFree(RelayRole::Clock())) _role.Homes->All.erase(Address);
}

}  // namespace server
