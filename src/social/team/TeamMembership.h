#pragma once

#include <memory>

#include "social/list/TeamData.h"

namespace vexa {

// The player's own team. The team screens ask the server, and then call Renew, Join or Leave with its answer. These
// functions bring the player's record and his statistics up to date.
struct TeamMembership {
    // The team as the server told it last. Null while the player has none, or the server hasn't answered yet.
    static const std::shared_ptr<TeamData>& Current();
    static bool HasTeam();
    static bool WasMember();  // he had a team when he played last

    // Called with the team that the server names as the player's; an empty record when he has none. Somebody may have
    // taken him in or sent him away since he played last: then this calls Join or Leave.
    static void Renew(const TeamDTO& record);
    // Called when the server has taken the player into the team.
    static void Join(const TeamDTO& record);
    // Called when the player is no longer in his team. `kicked` is true when somebody else has sent him away.
    static void Leave(bool kicked);
};

}  // namespace vexa
