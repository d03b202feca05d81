#include "server/relay/RelayChats.h"

#include "protocol/relay/Message.h"
#include "protocol/relay/RoomWords.h"
#include "server/relay/RelayNames.h"

namespace server {

using engine::Json;
using vexa::Message, vexa::RoomWords;

// There are two kinds of chats. An open one is for everybody. A private one belongs to a room where friends race, and
// is named like that room, with ChatSuffix behind. Only the members of the race may be there, and they bear the names
// that they have in the race.

// An open chat always keeps its last lines: its first member has no say in that.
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

// Bytes by which a line counts as longer than it is, so that nobody writes more than a few a second.
double RelayChats::PriceOf(const vexa::PacketStream::Packet& packet) const {
    return packet.Type == Message::RelayPacket ? PriceOfLine : RelayRooms::PriceOf(packet);
}

const RelayGuest* RelayChats::WriterFor(const std::string& room, const RelayGuest& guest) const {
    if (!Races || !IsPrivate(room)) return &guest;
    if (!room.ends_with(ChatSuffix)) return nullptr;  // it belongs to no race
    const std::string race = room.substr(0, room.size() - ChatSuffix.size());
    return Races->FindMember(race, guest);
}

// In an open chat, the others are told only of so many newcomers from one address.
bool RelayChats::CountAnnouncement(RelayRoom& room, const RelayGuest& guest) const {
    return IsPrivate(room.Name) || room.Announced.Take(guest.Address, static_cast<std::int64_t>(Clock()));
}

// Changes of data are left out: nobody reads them in a chat.
void RelayChats::Command(RelayGuest& guest, const Json& command) {
    if (command.Has("Room") || command.Has("ListRooms")) RelayRooms::Command(guest, command);
}

void RelayChats::Forward(RelayGuest& guest, const vexa::PacketStream::Packet& packet) {
    constexpr std::size_t Longest = 6 << 10;  // bytes; games would drop a longer line unread
    if (!guest.Room || packet.Text.size() > Longest) return;
    RelayRoom& room = *guest.Room;
    const RelayGuest* writer = WriterFor(room.Name, guest);
    if (!writer) return;
    // Each kind of chat takes only so many lines from one address, and counts this one.
    const bool isTaken = IsPrivate(room.Name) ? CountHeard(room, guest)
                                              : room.Said.Take(guest.Address, static_cast<std::int64_t>(Clock()));
    if (!isTaken) return;

    const auto bytes = Message::Decompress(packet.Text);
    const Json line = bytes ? engine::ParseJson(*bytes).Value : Json();
    if (!line.IsObject()) return RelayRooms::Forward(guest, packet);  // no chat line: games overlook it
    // The line is written anew, with its writer's true name. Were it passed on as it is, it could hold a field twice,
    // and games would read the other one.
    constexpr int SaidByPlayer = 0;  // other types are notices, which games make themselves
    const Json signedLine = Json::Object({{"MessageType", SaidByPlayer},
                                          {"Timestamp", line["Timestamp"].AsString()},
                                          {"Username", writer->Name()},
                                          {"Content", line["Content"]}});
    const std::string text = Message::Compress(signedLine.Text());
    RelayRooms::Forward(guest, {text, packet.Type});
}

}  // namespace server
