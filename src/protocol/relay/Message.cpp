#include "protocol/relay/Message.h"

#include <utility>

#include "engine/base/LogForeign.h"
#include "engine/base/text/Codec.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/PacketStream.h"

// A message travels as a packet: first its data as Base64 text, and then one byte for its type. All bytes of the text
// are below 128, and the type isn't. So a reader finds where the packet ends.
namespace vexa {

// To "compress" only means to write bytes as Base64 text here: nothing gets smaller.
std::string Message::Compress(std::string_view bytes) { return engine::Base64Encode(bytes); }
std::optional<std::string> Message::Decompress(std::string_view text) { return engine::Base64Decode(text); }

void Message::CompressData() {
    if (IsCompressed) return;
    Data = Compress(Data) + static_cast<char>(MessageType);
    IsCompressed = true;
}

std::string Message::Framed(Message message) {
    message.CompressData();
    return std::move(message.Data);
}

std::vector<Message> Message::GetMultiplayerPackets(PacketStream& stream) {
    std::vector<Message> messages;
    while (const auto packet = stream.Next()) {
        Message& message = messages.emplace_back(std::string(packet->Text), packet->Type);
        message.IsCompressed = true;
        message.DecompressData();
    }
    return messages;
}

void Message::DecompressData(std::size_t offset, std::size_t count) {
    if (!IsCompressed) return;
    const auto text = std::string_view(Data).substr(std::min(offset, Data.size()), count);
    if (auto bytes = Decompress(text)) {
        Data = std::move(*bytes);
        IsCompressed = false;
        return;
    }
    // The bytes come from other players: the log gets no more than a line of them.
    engine::LogForeignError("Could not DecompressData: " + std::to_string(text.size()) + " bytes of type " +
                            GetTypeName() + " that start with " + engine::HexText(text.substr(0, 16)));
}

const char* Message::GetTypeName() const {
    switch (MessageType) {
        case RelayPacket:
            return "relay";
        case PingPacket:
            return "ping";
        case CommandPacket:
            return "command";
        case CarKilled:
            return "carKilled";
        default:
            return "unknown";
    }
}

const engine::Json& Message::Json() const {
    if (_json.IsNull()) _json = engine::ParseJson(Data).Value;
    if (!_json.IsObject()) _json = {};
    return _json;
}

Message& Message::AddClientId(std::uint32_t id, std::string_view footer) {
    std::string bytes;
    AddBytes(bytes, id);
    Data = bytes + Data + std::string(footer);  // so far, no caller gives a footer
    return *this;
}

}  // namespace vexa
