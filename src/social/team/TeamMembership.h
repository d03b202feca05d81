#pragma once

#include <memory>

#include "social/list/TeamData.h"

namespace vexa {

// The player's own team, and all that joining and leaving bring with them, whichever screen is open.
struct TeamMembership {
    // The team as the server told it last. Null while the player has none, or the server hasn't answered yet.
    static const std::shared_ptr<TeamData>& Current();
    static bool HasTeam();
    static bool WasMember();  // he had a team when he played last

    // Takes over what the server says of the player's team now; empty when there is none. He may have joined or left
    // one meanwhile.
    static void Renew(const TeamDTO& record);
    // For when the server has let the player join or leave: both count it and save it in his record. `kicked`: somebody
    // else has sent him away.
    static void Join(const TeamDTO& record);
    static void Leave(bool kicked);
};

}  // namespace vexa
