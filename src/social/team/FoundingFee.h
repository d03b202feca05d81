#pragma once

#include <string>

namespace vexa {

// What a new team costs. It is marked in the player's record before the server is asked, and taken together with the
// mark as soon as the team is known to exist: once, also when the answer got lost or the game was closed.
struct FoundingFee {
    static void Promise(const std::string& teamId);
    static bool IsDue(const std::string& teamId);
    // The player has this team now. True when he founded it, and pays for it.
    static bool Take(const std::string& teamId);
    // The team wasn't founded.
    static void Forget(const std::string& teamId);
};

}  // namespace vexa
