#pragma once

#include <cstddef>
#include <string>
#include <unordered_map>
#include <vector>

#include "server/http/HomeLine.h"
#include "server/http/HomeTime.h"

namespace server {

class RelayLink;

// All links from one address, which stands for one home and its line. HomeTime counts how long they keep the relay
// busy.
struct RelayHome : HomeTime {
    std::vector<RelayLink*> Links;  // the oldest first
    std::size_t PacketBytes = 0;    // bytes of packets that have yet to leave, or to arrive whole
    HomeLine Line;                  // bounds what is sent to these links, and to others because of them
};

// All homes, by address, and the bytes of their packets together. A relay's ports share one RelayHomes, since they
// share its time and its memory.
struct RelayHomes {
    std::unordered_map<std::string, RelayHome> All;
    std::size_t PacketBytes = 0;
};

}  // namespace server
