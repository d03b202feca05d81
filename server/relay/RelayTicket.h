#pragma once

#include <cstddef>
#include <string>
#include <string_view>
#include <vector>

namespace server {

// By it somebody who was matched comes into the room of his race. The room's name tells how many people were sent there
// and holds a lock for each of them, so that any relay can see who they are; each has only his own key.
struct RelayTicket {
    std::string Room;  // one for all of them
    std::string Key;   // none for rooms to which nobody was sent

    static std::vector<RelayTicket> ForMatch(std::size_t people);
    // What a game names when it comes.
    static RelayTicket Read(std::string_view name);
    std::string Text() const { return Key.empty() ? Room : Room + "/" + Key; }

    // How many were sent there; 0 for other rooms.
    static std::size_t PeopleSentTo(std::string_view room);
    // False without a key to a room that has locks.
    bool Opens() const;
};

}  // namespace server
