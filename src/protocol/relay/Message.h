#pragma once

#include <cstdint>
#include <optional>
#include <string>
#include <string_view>
#include <vector>

#include "engine/base/text/Json.h"

namespace vexa {

class PacketStream;

// One packet between a player and a relay.
class Message {
public:
    enum Type : std::uint8_t {
        RelayPacket = 255,    // for the other members of the room
        PingPacket = 254,     // the sender's time (f64); in the relay's answer, the relay's time follows
        CommandPacket = 253,  // a JSON object
        PongPacket = 252,     // unused
        CarKilled = 250,      // whose car (i64), why (i16)
        // This is no type, but the largest byte that the text of a packet can have. Behind the text, a packet has one
        // byte for its type. All types are larger, so a reader knows that the packet ends there.
        MaxMessageByte = 127,
    };
    // The last bytes of each relay packet that tells where a car is.
    static constexpr std::string_view CarStateEnd = "ITEM_";

    std::string Data;
    std::uint8_t MessageType;
    // True while Data holds Base64 text, as it is sent. In this class, to "compress" bytes only means to write them as
    // Base64 text: nothing gets smaller.
    bool IsCompressed = false;
    std::uint32_t PlayerID = 0;  // the member that the message is about, such as a bot; 0: the sender

    explicit Message(std::uint8_t type) : MessageType(type) {}
    Message(std::string data, std::uint8_t type) : Data(std::move(data)), MessageType(type) {}
    Message(const engine::Json& object, std::uint8_t type) : Data(object.Text()), MessageType(type) {}

    bool IsRelay() const { return MessageType == RelayPacket; }
    bool IsPing() const { return MessageType == PingPacket; }
    bool IsCommand() const { return MessageType == CommandPacket; }
    bool IsCarKilled() const { return MessageType == CarKilled; }
    const std::string& StringValue() const { return Data; }
    // The payload as a JSON object, null when it is none.
    const engine::Json& Json() const;
    const char* GetTypeName() const;

    // Turns Data into a packet, as it is sent: Base64 text, and then one byte for the type.
    void CompressData();
    static std::string Framed(Message message);  // the packet for this message
    // Turns the Base64 text of a received packet back into the bytes that it stands for. Data must hold this text
    // alone, without the byte for the type. If the text is damaged, Data stays as it is, and the log tells of it.
    void DecompressData() { DecompressData(0, Data.size()); }
    // The same for a part of Data: only the `count` bytes from `offset` on are decoded, and the others are dropped. To
    // undo CompressData, decode all bytes but the last one, which is the type.
    void DecompressData(std::size_t offset, std::size_t count);
    // Puts the member's id in front of Data, and the footer behind it.
    Message& AddClientId(std::uint32_t id, std::string_view footer = {});

    // Base64 text for these bytes. Unlike CompressData, it adds no byte for the type.
    static std::string Compress(std::string_view bytes);
    static std::optional<std::string> Decompress(std::string_view text);  // none when the text is damaged

    // Takes all complete packets out of the stream, in order. The beginning of a further packet stays in the stream.
    static std::vector<Message> GetMultiplayerPackets(PacketStream& stream);

private:
    mutable engine::Json _json;
};

}  // namespace vexa
