#pragma once

#include "protocol/TeamRecords.h"

namespace vexa {

// What a leader pays to change the team's name or emblem. Like the fee for a new team, it is marked in his record
// before the server is asked, and taken together with the mark as soon as the team is known to have changed.
struct TeamUpdateFee {
    static int Price();
    static void Promise(const TeamDTO& changed);
    // Takes the fee when `team`, as the server has it, shows the promised change.
    static void Take(const TeamDTO& team);
    // The server has declined.
    static void Forget(const TeamDTO& changed);
};

}  // namespace vexa
