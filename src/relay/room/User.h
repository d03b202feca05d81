#pragma once

#include "core/UseEngine.h"
#include "protocol/User.h"

namespace vexa::relay {

// Who a member of a room is; every member tells it the others.
struct User : vexa::User {
    // The player of this device, from his record as it was at the first call: that comes after the login.
    static User& Me();
    bool IsMe() const { return Id == Me().Id; }
    // From the player's record.
    void UpdateRatings();
    std::string ToString() const;

    static void Describe(auto& type) { vexa::User::Describe(type); }
};

}  // namespace vexa::relay
