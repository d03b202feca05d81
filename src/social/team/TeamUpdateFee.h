#pragma once

#include "protocol/TeamRecords.h"

namespace vexa {

// What a leader pays to change the team's name or emblem. As with the FoundingFee, a mark in his record promises it
// before the server is asked, and it is taken as soon as the team is known to have changed.
struct TeamUpdateFee {
    static int Price();
    static void Promise(const TeamDTO& changed);
    // Takes the fee when `team`, as the server has it, shows the promised change.
    static void Take(const TeamDTO& team);
    // The server has declined.
    static void Forget(const TeamDTO& changed);
};

}  // namespace vexa
