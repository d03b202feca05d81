#include "server/relay/RelayRole.h"

#include <algorithm>
#include <stdexcept>

#include "engine/base/Log.h"
#include "engine/base/text/ForeignJson.h"
#include "protocol/relay/Bytes.h"
#include "protocol/relay/JsonDelta.h"
#include "protocol/relay/Message.h"
#include "server/DatabaseFile.h"

namespace server {

using engine::Json;
using vexa::Message;

// A stalled link holds back a player's news. When it arrives, NewsAge tells how old it may be.
void NewsAge::Hear(double now) {
    const bool hasStalled = _heard > 0 && now - _heard > ShortestSilence;
    if (hasStalled) {
        // A stalled link may let some packets through, and then stall again. That is still the same silence.
        constexpr double LongestBurst = 1;  // seconds; when packets come for longer, the link works again
        const bool isNewSilence = _heard > _silentUntil + LongestBurst;
        if (isNewSilence) _silentFrom = _heard;
        _silentUntil = now;
    }
    _heard = now;
}

double NewsAge::HeardUntil(double now) const {
    // Hear notes a silence only when it ends. In this copy, a silence that still lasts ends now.
    NewsAge untilNow = *this;
    untilNow.Hear(now);
    const double earliestWithoutStall = now - Usual;  // news is no older than this when the link works
    const bool hasStalledLately = untilNow._silentUntil >= earliestWithoutStall;
    if (!hasStalledLately) return earliestWithoutStall;
    // The last packet before the silence told all that had happened until it was sent.
    const double sentBeforeSilence = untilNow._silentFrom - LongestWay;
    const double earliestOfAll = now - Longest;  // news never counts as older than this
    return std::clamp(sentBeforeSilence, earliestOfAll, earliestWithoutStall);
}

void RelayGuest::SendCommand(const Json& command) { Send(Message::Framed({command, Message::CommandPacket})); }

static bool MayCome(const std::string& account) {
    if (RelayRole::PlayersFile.empty()) return true;
    const auto known = DatabaseFile::FirstValue(RelayRole::PlayersFile, "SELECT id FROM players WHERE id = ?", account);
    const bool isUnreadable = !known;  // then everybody may come, so that no player misses his race
    return isUnreadable || !known->empty();
}

void RelayRole::Receive(RelayGuest& guest, const vexa::PacketStream::Packet& packet) {
    guest.News.Hear(Clock());
    if (packet.Type == Message::RelayPacket || packet.Type == Message::CarKilled) return Forward(guest, packet);
    const auto body = Message::Decompress(packet.Text);
    if (!body) throw std::invalid_argument("a packet isn't Base64");
    if (packet.Type == Message::PingPacket) {
        // The guest has sent the time on his clock. The answer holds this time, and then the time on the relay's clock.
        std::string answer;
        vexa::AddBytes(answer, vexa::ByteReader(*body).Read<double>());
        vexa::AddBytes(answer, Clock());
        guest.Send(Message::Framed({std::move(answer), Message::PingPacket}));
    } else if (packet.Type == Message::CommandPacket) {
        // The largest commands join a room: they hold the data of the member and of the room, and a few values more.
        constexpr std::size_t mostOfCommand = 3 * MostValues;
        const auto command = engine::ParseForeignJson(*body, mostOfCommand);
        if (!command.Value.IsObject()) throw std::invalid_argument("a command is no JSON object");
        const bool joins = command.Value.Has("Room");
        if (joins && !MayCome(command.Value["UniqueId"].AsString()))
            throw std::invalid_argument("nobody here knows the player");
        Command(guest, command.Value);
    }
}

double RelayRole::SurchargeOf(const vexa::PacketStream::Packet& packet) const {
    constexpr double priceOfCommand = 1000;  // bytes: to read a command is more work than its length tells
    return packet.Type == Message::CommandPacket ? priceOfCommand : 0;
}

void RelayRole::Complain(const std::string& text) {
    const bool isTooSoon = _complained && Clock() - *_complained < BetweenComplaints;
    if (isTooSoon) {
        ++_untold;
        return;
    }
    const std::string others = _untold == 0 ? "" : " (and " + std::to_string(_untold) + " more since the last line)";
    engine::LogWarning(text + others);
    _complained = Clock();
    _untold = 0;
}

// Counts the values in the data. Throws when it is nested too deeply, or an object has too many names.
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
    const bool isAccepted = changed.IsObject() && changed.Text().size() <= MostData;
    if (!isAccepted) throw std::invalid_argument("too much data");
    return changed;
}

}  // namespace server
