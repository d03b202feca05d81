#pragma once

#include <string>
#include <vector>

#include "backend/Rewards.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// The rewards that lie in the player's mailbox: for places in daily events, from his team's boards, and gifts. The
// server keeps a message until its reward is safe; a mark in the player's record says that it was given, so that it
// comes exactly once, whatever is closed on the way.
struct MailRewards {
    // One reward for each tier of a daily event, the best first.
    static const std::vector<RewardDataDTO>& OfEvents(bool isVip);
    // What the player's place in a daily event earns.
    static std::vector<RewardDataDTO> RewardsOf(const EventPlacementDTO& place);
    static std::vector<RewardDataDTO> RewardsOf(const PlayerMailboxMessageDTO& message);
    // The messages that the player hasn't dealt with yet.
    static std::vector<PlayerMailboxMessageDTO> Waiting();
    static bool IsPaid(const std::string& messageId);
    // Marks the message as paid and answers what the caller has to give; both are to be saved together. Nothing for a
    // message that isn't there, or was paid before.
    static std::vector<RewardDataDTO> Take(const std::string& messageId);
    // Lets the server forget the messages whose rewards are saved.
    static void Settle();
};

}  // namespace vexa
