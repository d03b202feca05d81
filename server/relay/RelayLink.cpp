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

// A link is a player's connection to a port of the relay. `_role` does what the port is for: races, matches or chats.
//
// Two things keep a player from disturbing others:
// - He has a budget of bytes, which grows with time. When he sends more, the link closes.
// - His address, the link's `_home`, is charged for the relay's work on his packets, and for the bytes that are sent
//   because of them (`Line`). When either is too much, all links from that address wait.
//
// Packets to the player wait until the next Flush, so that several leave together. `_onPending` asks for that Flush.

// When all packets have left, the link keeps their memory for the next ones, unless it is more than this.
static constexpr std::size_t MostMemoryKept = 48 << 10;  // bytes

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
    if (IsIn) _lastIn = now;  // the player is in a room or a queue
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
    _pause.async_wait([self = shared_from_this()](asio::error_code cancelled) {
        if (cancelled || self->IsClosed()) return;
        if (!self->MustWait()) self->Receive({});  // no new bytes, but packets that have come before the pause
        self->ReadWhenAllowed();
    });
}

bool RelayLink::MustWait() const {
    const double now = RelayRole::Clock();
    const bool isAlone = _role.Homes->All.size() <= 1;  // nobody else needs the thread
    return _home->Line.IsFull(now) || (!isAlone && _home->IsGreedy(now));
}

void RelayLink::Receive(std::string_view bytes) {
    const double now = RelayRole::Clock();
    RefillBudget(now);
    // The player's address is charged after each packet, for the work since the last charge.
    WorkDone atLastCharge{now, _role.SendingSeconds, _role.BytesSent};
    try {
        TakeFromBudget(static_cast<double>(bytes.size()));
        _received.Add(bytes);
        while (!_closesAtFlush && !MustWait()) {
            const auto packet = _received.Next();
            if (!packet) {
                const bool isTooLong = _received.Unfinished() > vexa::PacketStream::LongestPacket;
                if (isTooLong) throw std::runtime_error("a packet has no end");
                break;
            }
            const std::size_t sentBefore = _bytesSent;
            Handle(*packet);  // closes no link at once, at most at the next Flush
            atLastCharge = ChargeAddress(atLastCharge);
            TakeFromBudget(static_cast<double>(_bytesSent - sentBefore) * PriceOfAnswer);
        }
        _received.Shrink();
        CountPacketBytes();
        ChargeAddress(atLastCharge);
    } catch (const std::runtime_error& failure) {
        _role.Complain("Player " + std::to_string(Id) + " disconnected: " + failure.what());
        Close();
    }
}

void RelayLink::Handle(const vexa::PacketStream::Packet& packet) {
    TakeFromBudget(_role.SurchargeOf(packet));
    try {
        _role.Receive(*this, packet);
    } catch (const std::logic_error& failure) {
        _role.Complain("Packet of player " + std::to_string(Id) + " dropped: " + failure.what());
        TakeFromBudget(PriceOfFault);
    }
}

void RelayLink::RefillBudget(double now) {
    const double share = _role.ShareOf(*this);
    _budget = std::min(LargestBurst * share, _budget + (now - _heard) * MostBytesPerSecond * share);
    _heard = now;
}

void RelayLink::TakeFromBudget(double bytes) {
    _budget -= bytes;
    if (_budget < 0) throw std::runtime_error("it sends too much");
}

RelayLink::WorkDone RelayLink::ChargeAddress(const WorkDone& before) {
    const WorkDone now{RelayRole::Clock(), _role.SendingSeconds, _role.BytesSent};
    // The address pays for the time that has passed, and for the sending of the answers. They leave only later, so
    // SendingSeconds holds an estimate of the time that this will take.
    _home->Spend((now.Time - before.Time) + (now.SendingSeconds - before.SendingSeconds), now.Time);
    if (!IsThisMachine(Address)) _home->Line.CountSent(now.BytesSent - before.BytesSent, now.Time);
    return now;
}

void RelayLink::CountPacketBytes() {
    const bool isClosing = IsClosed() || _closesAtFlush;
    const std::size_t now = isClosing ? 0 : _waiting.size() + _writing.size() + _received.Unfinished();
    const std::size_t before = std::exchange(_packetBytes, now);
    _home->PacketBytes = _home->PacketBytes + now - before;
    _role.Homes->PacketBytes = _role.Homes->PacketBytes + now - before;
    if (now > before) CloseHeaviestLinks();
}

// A link that closes counts as empty at once, so each round of these loops leaves fewer bytes.
void RelayLink::CloseHeaviestLinks() {
    const auto heaviestOf = [](const RelayHome& home) {
        return *std::ranges::max_element(home.Links, {}, &RelayLink::_packetBytes);
    };
    while (_home->PacketBytes > MostOfHome) heaviestOf(*_home)->CloseAtFlush();
    const auto bytesOf = [](const auto& home) { return home.second.PacketBytes; };
    while (_role.Homes->PacketBytes > MostInAll) {
        const auto heaviestHome = std::ranges::max_element(_role.Homes->All, {}, bytesOf);
        heaviestOf(heaviestHome->second)->CloseAtFlush();
    }
}

void RelayLink::CloseAtFlush() {
    _closesAtFlush = true;
    engine::Free(_waiting);
    CountPacketBytes();
    AskForFlush();
}

void RelayLink::AskForFlush() {
    if (_isPending) return;
    _isPending = true;
    _onPending(*this);
}

void RelayLink::Send(std::string_view framed) {
    if (IsClosed() || _closesAtFlush) return;
    _waiting += framed;
    _bytesSent += framed.size();
    _role.BytesSent += framed.size();
    _role.SendingSeconds += TimeOfPacket + TimeOfByte * static_cast<double>(framed.size());
    if (_waiting.size() > _tidyAbove) {
        _waiting = vexa::KeepNewestCarStates(_waiting).Bytes;
        // Tidying takes time, so it isn't repeated until twice as many bytes wait as now.
        _tidyAbove = std::max<std::size_t>(32 << 10, 2 * _waiting.size());
    }
    CountPacketBytes();
    AskForFlush();
}

void RelayLink::Flush() {
    _isPending = false;
    if (_closesAtFlush || _waiting.size() > MostWaiting) {
        _role.Complain("Player " + std::to_string(Id) + " disconnected: too much waits for it");
        return Close();
    }
    while (!_isBlocked && !IsClosed()) {
        const bool hasAllLeft = _written == _writing.size();
        if (hasAllLeft) {
            _writing.clear();
            if (_writing.capacity() > MostMemoryKept) engine::Free(_writing);
            _written = 0;
            std::swap(_writing, _waiting);
        }
        if (_writing.empty()) return CountPacketBytes();
        WriteSome();
    }
}

void RelayLink::WriteSome() {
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

void RelayLink::Close() {
    if (IsClosed()) return;
    HangUp(_socket);
    _pause.cancel();
    engine::Free(_waiting);
    engine::Free(_writing);
    CountPacketBytes();
    _role.Leave(*this);
    std::erase(_home->Links, this);
    // A home without links is forgotten, but not while it is charged for sent bytes: a new link would start with a
    // fresh share. In that case RelayServer forgets it later.
    if (_home->Links.empty() && _home->Line.IsFree(RelayRole::Clock())) _role.Homes->All.erase(Address);
}

}  // namespace server
