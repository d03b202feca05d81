#pragma once

#include <cstddef>
#include <cstdint>
#include <optional>
#include <string>
#include <string_view>

namespace vexa {

// Cuts the bytes of a relay connection into packets. Each is Base64 text, closed by its type: the only byte of 128
// or more.
class PacketStream {
public:
    struct Packet {
        std::string_view Text;  // valid until the next Add or Shrink
        std::uint8_t Type;
    };
    static constexpr std::size_t LongestPacket = 256 << 10;  // a connection that sends a longer one is closed

    void Add(std::string_view bytes);
    std::optional<Packet> Next();
    // Frees the memory that a large packet has taken.
    void Shrink();
    // The bytes that have come of a packet that isn't whole yet.
    std::size_t Unfinished() const { return _bytes.size() - _start; }

private:
    std::string _bytes;
    std::size_t _start = 0;    // where the next packet begins
    std::size_t _scanned = 0;  // where Next goes on to look for a packet's type
};

// Packets that waited for a slow link, in the form that PacketStream reads. Of each car only the newest state is kept.
struct Backlog {
    std::string Bytes;
    int Packets = 0;  // in Bytes
    int Skipped = 0;  // older car states, which were left out
};
Backlog KeepNewestCarStates(std::string_view framed);

}  // namespace vexa
