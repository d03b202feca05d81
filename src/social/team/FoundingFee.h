#pragma once

#include <string>

namespace vexa {

// What a new team costs. Before the server is asked, a mark in the player's record promises the fee. As soon as the
// team is known to exist, the fee is taken and the mark removed, in one save. So the player pays exactly once, even if
// the answer gets lost or the game is closed.
struct FoundingFee {
    static void Promise(const std::string& teamId);
    static bool IsDue(const std::string& teamId);
    // To be called when the player is a member of the team. If he has founded it and still owes the fee, takes the fee
    // and returns true.
    static bool Take(const std::string& teamId);
    // To be called when the server has refused to found the team. Removes the mark, so that the player pays nothing.
    static void Forget(const std::string& teamId);
};

}  // namespace vexa
