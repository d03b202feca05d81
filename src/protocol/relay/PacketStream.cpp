#include "protocol/relay/PacketStream.h"

#include <algorithm>
#include <unordered_map>
#include <utility>
#include <vector>

#include "engine/base/text/Codec.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/Message.h"

namespace vexa {

void PacketStream::Add(std::string_view bytes) {
    _bytes.erase(0, _start);
    _scanned -= _start;
    _start = 0;
    _bytes += bytes;
}

std::optional<PacketStream::Packet> PacketStream::Next() {
    // A packet's text is Base64, all below 128. The first byte from 128 on is its type, and ends it.
    const auto end = std::find_if(_bytes.begin() + static_cast<std::ptrdiff_t>(_scanned), _bytes.end(),
                                  [](char c) { return static_cast<unsigned char>(c) >= 128; });
    _scanned = static_cast<std::size_t>(end - _bytes.begin());
    if (end == _bytes.end()) return {};
    const Packet packet{std::string_view(_bytes).substr(_start, _scanned - _start), static_cast<std::uint8_t>(*end)};
    _start = ++_scanned;  // behind the type
    return packet;
}

void PacketStream::Shrink() {
    constexpr std::size_t Usual = 8 << 10;
    if (_bytes.capacity() <= Usual) return;
    std::string(_bytes, _start).swap(_bytes);  // an assignment would keep the memory
    _scanned -= std::exchange(_start, 0);
}

// The player whose car a packet tells of.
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
    std::vector<std::string> cars;  // the newest state of each, in the order of their first ones
    std::unordered_map<std::uint32_t, std::size_t> indices;  // in `cars`, by the owner
    while (const auto packet = stream.Next()) {
        std::string bytes(packet->Text);
        bytes += static_cast<char>(packet->Type);
        const auto owner = CarOwner(*packet);
        if (!owner) {
            backlog.Bytes += bytes;
            ++backlog.Packets;
            continue;
        }
        const auto [index, isNew] = indices.try_emplace(*owner, cars.size());
        if (isNew) {
            cars.push_back(std::move(bytes));
        } else {
            cars[index->second] = std::move(bytes);
            ++backlog.Skipped;
        }
    }
    // These go last. If a car is gone by then, its state is dropped on arrival.
    for (const std::string& bytes : cars) backlog.Bytes += bytes;
    backlog.Packets += static_cast<int>(cars.size());
    return backlog;
}

}  // namespace vexa
