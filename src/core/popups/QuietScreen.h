#pragma once

namespace vexa {

// A screen that can make news wait while it is open.
class QuietScreen {
public:
    virtual ~QuietScreen() = default;
    virtual bool WantsQuiet() const { return false; }
};

}  // namespace vexa
