#pragma once

#include "protocol/TeamRecords.h"

namespace vexa {

// What another name or emblem of the team costs its leader. As a new team's fee, it is marked in his record before the
// server is asked, and taken together with the mark as soon as the team is known to have changed.
struct TeamUpdateFee {
    static int Price();
    static void Promise(const TeamDTO& changed);
    // Takes the fee when `team`, as the server has it, shows the promised change.
    static void Take(const TeamDTO& team);
    // The server has declined.
    static void Forget(const TeamDTO& changed);
};

}  // namespace vexa
