#pragma once

#include <functional>
#include <string>

namespace vexa {

// Gives the player the reward for his place in an event, and shows it. The message in his mailbox tells the place.
// Returns false when the message brings no reward, or when the player has got it before. Calls `onSeen` when he has
// seen the reward.
bool ClaimEventPlace(const std::string& messageId, std::function<void()> onSeen = {});

}  // namespace vexa
