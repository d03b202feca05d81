#include "server/relay/RelayTicket.h"

#include <charconv>

#include "engine/base/text/Codec.h"
#include "engine/base/text/OneLine.h"

namespace server {

static constexpr std::size_t Letters = 16;  // of a key, and of a lock

static std::string LockOf(const std::string& key) { return engine::HexText(engine::Sha256(key)).substr(0, Letters); }

// Only the players of a match may enter its room, so the room's name holds a lock for each of them. A match of two has
// the room "2/<lock><lock>", and each player the ticket "2/<lock><lock>/<key>".
std::vector<RelayTicket> RelayTicket::ForMatch(std::size_t people) {
    std::vector<RelayTicket> tickets(people);
    std::string room = std::to_string(people) + "/";
    for (RelayTicket& ticket : tickets) {
        ticket.Key = engine::HexText(engine::SecretBytes(Letters / 2));
        room += LockOf(ticket.Key);
    }
    for (RelayTicket& ticket : tickets) ticket.Room = room;
    return tickets;
}

RelayTicket RelayTicket::Read(std::string_view name) {
    // The name of a match's room has one slash. In a ticket, a second slash and the key follow.
    const std::size_t lastSlash = name.rfind('/');
    const bool hasKey = PeopleSentTo(name) > 0 && lastSlash != name.find('/');
    if (!hasKey) return {engine::OneLine(name), ""};  // so names that look the same lead to the same room
    return {std::string(name.substr(0, lastSlash)), std::string(name.substr(lastSlash + 1))};
}

std::size_t RelayTicket::PeopleSentTo(std::string_view room) {
    std::size_t people = 0;
    const char* const end = room.data() + room.size();
    const auto [rest, failure] = std::from_chars(room.data(), end, people);
    return failure == std::errc() && rest != end && *rest == '/' ? people : 0;
}

bool RelayTicket::Opens() const {
    const std::size_t people = PeopleSentTo(Room);
    const std::size_t firstLock = Room.find('/') + 1;  // where it begins in the room's name
    const bool hasLocks = people > 0 && Room.size() - firstLock == people * Letters;
    if (!hasLocks) return true;  // the room wasn't made for a match, so anybody may enter
    const std::string own = LockOf(Key);
    for (std::size_t at = firstLock; at < Room.size(); at += Letters)
        if (Room.compare(at, Letters, own) == 0) return true;
    return false;
}

}  // namespace server
