#pragma once

#include <string>
#include <vector>

#include "backend/Rewards.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// What the player's place in a daily event earns. The server tells the place by a message that it keeps until the
// reward is safe; a mark in the player's record says that it was given, so that it comes exactly once, whatever is
// closed on the way.
struct EventPlaces {
    static std::vector<RewardDataDTO> RewardsOf(const EventPlacementDTO& place);
    static bool IsPaid(const std::string& messageId);
    // Marks the message as paid and answers what the caller has to give; both are to be saved together. Nothing for a
    // message that isn't there, or was paid before.
    static std::vector<RewardDataDTO> Take(const std::string& messageId);
    // Lets the server forget the messages whose rewards are saved.
    static void Settle();
};

}  // namespace vexa
