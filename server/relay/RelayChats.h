#pragma once

#include <string>

#include "server/relay/RelayRooms.h"

namespace server {

// Chat rooms. In the chat of a friends' race only the friends talk; the other chats are open to everybody who knows
// their name.
class RelayChats : public RelayRooms {
public:
    // Bytes that a line takes from its writer's budget (RelayLink), so that nobody writes more than a few a second.
    static constexpr double PriceOfLine = 4 << 10;

    const RelayRooms* Races = nullptr;  // the rooms where friends race; set by RelayServer

    double PriceOf(const vexa::PacketStream::Packet& packet) const override;

private:
    // A chat needs little data: whether it keeps its last lines, and each member's id and name.
    engine::Json AllowedRoomData(const std::string& room, engine::Json wanted) const override;
    engine::Json AllowedMemberData(engine::Json told) const override;
    bool IsOpenTo(const std::string& room, const RelayGuest& guest) const override {
        return WriterFor(room, guest) != nullptr;
    }
    // False when the others in an open chat aren't told of the guest: too many have come from his address.
    bool CountAnnouncement(RelayRoom& room, const RelayGuest& guest) const override;
    void Forward(RelayGuest& guest, const vexa::PacketStream::Packet& packet) override;
    void Command(RelayGuest& guest, const engine::Json& command) override;
    // The guest whose name stands below this one's lines. In the chat of a friends' race it is the member of that race
    // with the same account and address. In an open chat it is the guest himself. Null when he may not be in the chat.
    const RelayGuest* WriterFor(const std::string& room, const RelayGuest& guest) const;
};

}  // namespace server
