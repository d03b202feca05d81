#include "server/relay/RelayRole.h"

#include <algorithm>
#include <stdexcept>
#include <utility>

#include "engine/base/Log.h"
#include "engine/base/text/ForeignJson.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/JsonDelta.h"
#include "protocol/relay/Message.h"

namespace server {

using engine::Json;
using vexa::Message;

void NewsAge::Hear(double now) {
    if (_heard > 0 && now - _heard > ShortestSilence) {
        // What a stalled link held back comes in several parts: short pauses between them belong to the same silence.
        if (_heard > _silentUntil + Usual) _silentFrom = _heard;
        _silentUntil = now;
    }
    _heard = now;
}

double NewsAge::Oldest(double now) const {
    NewsAge heard = *this;
    heard.Hear(now);  // the silence until now counts, too
    const double usual = now - Usual;
    const bool wasSilent = heard._silentUntil >= usual;
    // News that comes now usually tells of the last second. If a silent link held it back, it may be as old as the
    // silence, but it never counts as older than `Longest`.
    return wasSilent ? std::max(std::min(usual, heard._silentFrom - LongestWay), now - Longest) : usual;
}

void RelayGuest::SendCommand(const Json& command) { Send(Message::Framed({command, Message::CommandPacket})); }

void RelayRole::Receive(RelayGuest& guest, const vexa::PacketStream::Packet& packet) {
    guest.News.Hear(Clock());
    if (packet.Type == Message::RelayPacket || packet.Type == Message::CarKilled) return Forward(guest, packet);
    const auto body = Message::Decompress(packet.Text);
    if (!body) throw std::invalid_argument("a packet isn't Base64");
    if (packet.Type == Message::PingPacket) {
        std::string answer;
        vexa::AddBytes(answer, vexa::ByteReader(*body).Read<double>());
        vexa::AddBytes(answer, Clock());
        guest.Send(Message::Framed({std::move(answer), Message::PingPacket}));
    } else if (packet.Type == Message::CommandPacket) {
        // A command that joins a room brings the member's data and the room's, in some further values.
        const auto command = engine::ParseForeignJson(*body, 3 * MostValues);
        if (!command.Value.IsObject()) throw std::invalid_argument("a command is no JSON object");
        Command(guest, command.Value);
    }
}

double RelayRole::PriceOf(const vexa::PacketStream::Packet& packet) const {
    constexpr double priceOfCommand = 1000;  // bytes: to read a command is more work than its length tells
    return packet.Type == Message::CommandPacket ? priceOfCommand : 0;
}

void RelayRole::Complain(const std::string& text) {
    if (_complained && Clock() - *_complained < BetweenComplaints) {
        ++_untold;
        return;
    }
    _complained = Clock();
    const std::size_t others = std::exchange(_untold, 0);
    engine::LogWarning(others == 0 ? text : text + " (and " + std::to_string(others) + " more since the last line)");
}

// The number of values in the data.
static std::size_t Measure(const Json& data, int levels) {
    if (levels == 0) throw std::invalid_argument("data nested too deeply");
    if (data.IsObject() && data.Size() > RelayRole::MostNames) throw std::invalid_argument("too many names");
    std::size_t values = 1;
    for (const Json& item : data.Items()) values += Measure(item, levels - 1);
    for (const auto& [name, value] : data.Fields()) values += Measure(value, levels - 1);
    return values;
}

void RelayRole::CheckShape(const Json& data) {
    if (Measure(data, MostLevels) > MostValues) throw std::invalid_argument("too many values");
}

std::size_t RelayRole::MemoryOf(const Json& data) {
    std::size_t bytes = sizeof(Json) + data.AsString().size();
    for (const Json& item : data.Items()) bytes += MemoryOf(item);
    for (const auto& [name, value] : data.Fields()) bytes += sizeof name + name.size() + MemoryOf(value);
    return bytes;
}

Json RelayRole::Changed(const Json& data, const Json& delta) {
    if (!delta.IsObject()) throw std::invalid_argument("a change is no object");
    CheckShape(delta);
    Json changed = vexa::JsonDelta::Patch(data, delta);
    CheckShape(changed);
    if (!changed.IsObject() || changed.Text().size() > MostData) throw std::invalid_argument("too much data");
    return changed;
}

}  // namespace server
