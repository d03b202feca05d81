#include "server/relay/RelayChats.h"

#include "protocol/relay/Message.h"
#include "protocol/relay/RoomWords.h"
#include "server/relay/RelayNames.h"

namespace server {

using engine::Json;
using vexa::Message, vexa::RoomWords;

// A chat that is open to all always keeps its last lines: its first member has no say in that.
Json RelayChats::AllowedRoomData(const std::string& room, Json wanted) const {
    const bool keepsLog = !IsPrivate(room) || wanted[RoomWords::KeepOfflineLog].AsBool();
    return Json::Object({{RoomWords::KeepOfflineLog, keepsLog}});
}

// Keeps only the id and the name: a newcomer is told of all members, and there may be hundreds.
Json RelayChats::AllowedMemberData(Json told) const {
    const Json& user = told["User"];
    const std::string name = ShownName(user["PublicUsername"].AsString());
    return Json::Object({{"User", Json::Object({{"Id", user["Id"].AsInt()}, {"PublicUsername", name}})}});
}

double RelayChats::PriceOf(const vexa::PacketStream::Packet& packet) const {
    return packet.Type == Message::RelayPacket ? PriceOfLine : RelayRooms::PriceOf(packet);
}

// Only members of a friends' race talk in its chat. In open chats everybody does.
const RelayGuest* RelayChats::KnownAs(const std::string& room, const RelayGuest& guest) const {
    if (!Races || !IsPrivate(room)) return &guest;
    if (!room.ends_with(ChatSuffix)) return nullptr;  // the chat of no race: nobody talks there
    const std::string race = room.substr(0, room.size() - ChatSuffix.size());
    return Races->FindMember(race, guest);
}

// A chat that is open to all announces only so many newcomers from one address.
bool RelayChats::TakeAnnouncement(RelayRoom& room, const RelayGuest& guest) const {
    return IsPrivate(room.Name) || room.Announced.Take(guest.Address, static_cast<std::int64_t>(Clock()));
}

// Changes of data are left out: nobody reads them in a chat.
void RelayChats::Command(RelayGuest& guest, const Json& command) {
    if (command.Has("Room") || command.Has("ListRooms")) RelayRooms::Command(guest, command);
}

// Signs each line with its writer's name, and marks it as a message (type 0): games make their notices themselves.
void RelayChats::Forward(RelayGuest& guest, const vexa::PacketStream::Packet& packet) {
    constexpr std::size_t Longest = 6 << 10;  // letters: games don't read longer lines
    const RelayGuest* writer = guest.Room ? KnownAs(guest.Room->Name, guest) : nullptr;
    if (!writer || packet.Text.size() > Longest) return;
    RelayRoom& room = *guest.Room;
    const bool mayWrite = IsPrivate(room.Name) ? CountHeard(room, guest)
                                               : room.Said.Take(guest.Address, static_cast<std::int64_t>(Clock()));
    if (!mayWrite) return;
    const auto bytes = Message::Decompress(packet.Text);
    const Json line = bytes ? engine::ParseJson(*bytes).Value : Json();
    if (!line.IsObject()) return RelayRooms::Forward(guest, packet);  // no chat line: games overlook it
    // The line is written anew, since it may hold a field twice: games would read the other one.
    const Json signedLine = Json::Object({{"MessageType", 0},
                                          {"Timestamp", line["Timestamp"].AsString()},
                                          {"Username", writer->Name()},
                                          {"Content", line["Content"]}});
    const std::string text = Message::Compress(signedLine.Text());
    RelayRooms::Forward(guest, {text, packet.Type});
}

}  // namespace server
