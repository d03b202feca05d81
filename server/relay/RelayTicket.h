#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace server {

// Lets a matched player into the room of his race. Each player gets a key of his own. The name of the room holds the
// number of these players, and a lock for each key. So any relay can check a ticket by itself: nobody has to tell it
// about the match.
struct RelayTicket {
    std::string Room;  // the same for all players of a match
    std::string Key;   // empty for a room that wasn't made for a match

    static std::vector<RelayTicket> ForMatch(std::size_t people);
    // Reads the ticket from the name by which a game asks for a room.
    static RelayTicket Read(std::string_view name);
    std::string Text() const { return Key.empty() ? Room : Room + "/" + Key; }

    // How many players were sent to that room; 0 for rooms without a match.
    static std::size_t PeopleSentTo(std::string_view room);
    // True when the key fits one of the room's locks, or the room has none.
    bool Opens() const;
};

}  // namespace server
