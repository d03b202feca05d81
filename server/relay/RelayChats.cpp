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

// An open chat always keeps its last lines. A private chat keeps them only when the member who opens it wants that.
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

// Each member may send only a limited number of bytes a second. This returns how many bytes a packet counts in
// addition to its length. For a chat line these are so many that nobody writes more than a few lines a second.
double RelayChats::SurchargeOf(const vexa::PacketStream::Packet& packet) const {
    return packet.Type == Message::RelayPacket ? PriceOfLine : RelayRooms::SurchargeOf(packet);
}

const RelayGuest* RelayChats::WriterFor(const std::string& room, const RelayGuest& guest) const {
    if (!Races || !IsPrivate(room)) return &guest;    // only tests leave `Races` null
    if (!room.ends_with(ChatSuffix)) return nullptr;  // it belongs to no race
    const std::string race = room.substr(0, room.size() - ChatSuffix.size());
    return Races->FindMember(race, guest);
}

// In an open chat, only a limited number of newcomers from one address are announced to the other members.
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
    // A chat takes only a limited number of lines from one address. Private chats and open ones have different limits.
    const bool isTaken = IsPrivate(room.Name) ? CountHeard(room, guest)
                                              : room.Said.Take(guest.Address, static_cast<std::int64_t>(Clock()));
    if (!isTaken) return;

    const auto bytes = Message::Decompress(packet.Text);
    const Json line = bytes ? engine::ParseJson(*bytes).Value : Json();
    if (!line.IsObject()) return RelayRooms::Forward(guest, packet);  // rubbish may pass: games show nothing of it
    // The line is written anew, with its writer's true name. It wouldn't be enough to check the name in the guest's own
    // text: the text could hold a second name, and games might read that one.
    constexpr int SaidByPlayer = 0;  // other types are notices, which games make themselves
    const Json signedLine = Json::Object({{"MessageType", SaidByPlayer},
                                          {"Timestamp", line["Timestamp"].AsString()},
                                          {"Username", writer->Name()},
                                          {"Content", line["Content"]}});
    const std::string text = Message::Compress(signedLine.Text());
    RelayRooms::Forward(guest, {text, packet.Type});
}

}  // namespace server
