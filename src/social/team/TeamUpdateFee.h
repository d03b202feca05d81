#pragma once

#include "protocol/TeamRecords.h"

namespace vexa {

// What a leader pays to change the team's name or emblem. He promises it before the server is asked, and pays as soon
// as the team is known to have changed.
struct TeamUpdateFee {
    static int Price();
    // `changed` is the team as it shall become.
    static void Promise(const TeamDTO& changed);
    // Takes the fee when `team`, as the server has it, shows the promised change.
    static void Take(const TeamDTO& team);
    // Takes the promise back, since the server has declined.
    static void Forget(const TeamDTO& changed);
};

}  // namespace vexa
