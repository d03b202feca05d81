#pragma once

#include <functional>
#include <string>

namespace vexa {

// Gives the reward for the place that a message of the mailbox tells, and shows it. However often it is called, the
// reward comes once; false when there is nothing (more) to give.
bool ClaimEventPlace(const std::string& messageId, std::function<void()> onSeen = {});

}  // namespace vexa
