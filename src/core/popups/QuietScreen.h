#pragma once

namespace vexa {

// A screen that can hold back news, which are the messages that the player hasn't asked for. While WantsQuiet is true,
// InGameNotificationPanel lets them wait.
class QuietScreen {
public:
    virtual ~QuietScreen() = default;
    virtual bool WantsQuiet() const { return false; }
};

}  // namespace vexa
