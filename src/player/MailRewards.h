#pragma once

#include <string>
#include <vector>

#include "backend/Rewards.h"
#include "protocol/PlayerRecords.h"

namespace vexa {

// The rewards in the player's mailbox: those for his places in daily events, those from his team's boards, and gifts.
// The server keeps a message until its reward is saved, and a mark in the player's record says that the reward was
// given. So he gets each reward exactly once, even if the game or the server is closed in between.
struct MailRewards {
    // One reward for each tier of a daily event, the best first.
    static const std::vector<RewardDataDTO>& OfEvents(bool isVip);
    // What the player's place in a daily event earns.
    static std::vector<RewardDataDTO> RewardsOf(const EventPlacementDTO& place);
    static std::vector<RewardDataDTO> RewardsOf(const PlayerMailboxMessageDTO& message);
    // The messages that the player hasn't dealt with yet.
    static std::vector<PlayerMailboxMessageDTO> Waiting();
    static bool IsPaid(const std::string& messageId);
    // Marks the message as paid, and returns its rewards. The caller gives them to the player, and saves them together
    // with the mark. Returns no rewards when there is no such message, or when it was paid before.
    static std::vector<RewardDataDTO> Take(const std::string& messageId);
    // Lets the server forget the messages whose rewards are saved.
    static void Settle();
};

}  // namespace vexa
