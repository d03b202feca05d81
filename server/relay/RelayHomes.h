#pragma once

#include <cstddef>
#include <string>
#include <unordered_map>
#include <vector>

#include "server/http/HomeLine.h"
#include "server/http/HomeTime.h"

namespace server {

class RelayLink;

// All links from one net address. The relay assumes that they belong to the players of one home, who share an internet
// connection. The base, HomeTime, counts for how long these links have kept the relay busy.
struct RelayHome : HomeTime {
    std::vector<RelayLink*> Links;  // the oldest first
    // How many bytes the relay keeps for these links: packets that it hasn't sent yet, and the beginnings of packets
    // that haven't come completely.
    std::size_t PacketBytes = 0;
    // Limits how much the relay sends to these links, and how much it sends to other players because of what came from
    // these links.
    HomeLine Line;
};

// All homes, by address, and the bytes of their packets together. A relay's ports share one RelayHomes, since they
// share its time and its memory.
struct RelayHomes {
    std::unordered_map<std::string, RelayHome> All;
    std::size_t PacketBytes = 0;
};

}  // namespace server
