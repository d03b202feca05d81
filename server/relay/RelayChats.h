#pragma once

#include <string>

#include "server/relay/RelayRooms.h"

namespace server {

// Chat rooms. In the chat of a friends' race only the friends talk; the other chats are open to everybody who knows
// their name.
class RelayChats : public RelayRooms {
public:
    // Each player has a budget of bytes that he may send (see RelayLink). A chat line takes this many bytes from the
    // budget in addition to its own length, so that nobody writes more than a few lines a second.
    static constexpr double PriceOfLine = 4 << 10;

    const RelayRooms* Races = nullptr;  // the rooms where friends race; set by RelayServer

    double SurchargeOf(const vexa::PacketStream::Packet& packet) const override;

private:
    // A chat needs little data: whether it keeps its last lines, and each member's id and name.
    engine::Json AllowedRoomData(const std::string& room, engine::Json wanted) const override;
    engine::Json AllowedMemberData(engine::Json told) const override;
    bool IsOpenTo(const std::string& room, const RelayGuest& guest) const override {
        return WriterFor(room, guest) != nullptr;
    }
    // Returns whether the other members are to be told that the guest has come. An open chat counts how many newcomers
    // it has announced from each address. When there were too many from the guest's address, he isn't announced.
    bool CountAnnouncement(RelayRoom& room, const RelayGuest& guest) const override;
    void Forward(RelayGuest& guest, const vexa::PacketStream::Packet& packet) override;
    void Command(RelayGuest& guest, const engine::Json& command) override;
    // Returns the player under whose name the chat shows the lines of `guest`. In an open chat that is `guest` himself.
    // In the chat of a friends' race it is the member of the race who has the same account and address as `guest`.
    // Returns null when `guest` may not be in the chat.
    const RelayGuest* WriterFor(const std::string& room, const RelayGuest& guest) const;
};

}  // namespace server
