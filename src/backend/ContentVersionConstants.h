#pragma once

namespace vexa {

struct ContentVersionConstants {
    static constexpr int PlayerDataContentVersion = 12;  // of the player's record as this game writes it
    static constexpr int CupContentVersion = 4;          // cups of a later version are left out
};

}  // namespace vexa
