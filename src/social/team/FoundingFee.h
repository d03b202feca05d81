#pragma once

#include <string>

namespace vexa {

// What a new team costs. Before the server is asked, a mark in the player's record promises the fee. As soon as the
// team is known to exist, the fee is taken and the mark removed, in one save. So the player pays exactly once, even if
// the answer gets lost or the game is closed.
struct FoundingFee {
    static void Promise(const std::string& teamId);
    static bool IsDue(const std::string& teamId);
    // The player has this team now. True when he founded it, and pays for it.
    static bool Take(const std::string& teamId);
    // The team wasn't founded.
    static void Forget(const std::string& teamId);
};

}  // namespace vexa
