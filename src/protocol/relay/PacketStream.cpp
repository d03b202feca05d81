#include "protocol/relay/PacketStream.h"

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/text/Codec.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/Message.h"

// A packet is Base64 text, whose bytes are all below 128, and then one byte of 128 or more: its type.
namespace vexa {

void PacketStream::Add(std::string_view bytes) {
    _bytes.erase(0, _start);
    _scanned -= _start;
    _start = 0;
    _bytes += bytes;
}

std::optional<PacketStream::Packet> PacketStream::Next() {
    const auto isType = [](char c) { return static_cast<unsigned char>(c) >= 128; };
    const auto type = std::find_if(_bytes.begin() + static_cast<std::ptrdiff_t>(_scanned), _bytes.end(), isType);
    _scanned = static_cast<std::size_t>(type - _bytes.begin());
    if (type == _bytes.end()) return {};  // the packet isn't whole yet
    const Packet packet{std::string_view(_bytes).substr(_start, _scanned - _start), static_cast<std::uint8_t>(*type)};
    ++_scanned;
    _start = _scanned;
    return packet;
}

void PacketStream::Shrink() {
    constexpr std::size_t Usual = 8 << 10;
    if (_bytes.capacity() <= Usual) return;
    std::string(_bytes, _start).swap(_bytes);  // an assignment would keep the memory
    _scanned -= _start;
    _start = 0;
}

// The id of the player whose car the packet tells of; nothing for any other packet.
static std::optional<std::uint32_t> CarOwner(const PacketStream::Packet& packet) {
    if (packet.Type != Message::RelayPacket) return {};
    const auto body = engine::Base64Decode(packet.Text);
    if (!body || body->size() < 4 || !body->ends_with(Message::CarStateEnd)) return {};
    return ByteReader(*body).Read<std::uint32_t>();
}

Backlog KeepNewestCarStates(std::string_view framed) {
    PacketStream stream;
    stream.Add(framed);
    Backlog backlog;
    std::vector<std::string> cars;                          // the newest state of each car
    std::unordered_map<std::uint32_t, std::size_t> places;  // where each owner's car stands in `cars`
    while (const auto packet = stream.Next()) {
        std::string bytes(packet->Text);
        bytes += static_cast<char>(packet->Type);
        const auto owner = CarOwner(*packet);
        if (!owner) {
            backlog.Bytes += bytes;
            ++backlog.Packets;
            continue;
        }
        const auto known = places.find(*owner);
        if (known == places.end()) {
            places[*owner] = cars.size();
            cars.push_back(std::move(bytes));
        } else {
            cars[known->second] = std::move(bytes);
            ++backlog.Skipped;
        }
    }
    // The states go last, even behind packets that are newer. That does no harm: each state tells for which moment it
    // holds. If a newer packet has taken the car out of the race, the receiver drops the car's state.
    for (const std::string& bytes : cars) backlog.Bytes += bytes;
    backlog.Packets += static_cast<int>(cars.size());
    return backlog;
}

}  // namespace vexa
