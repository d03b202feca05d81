#pragma once

#include "core/UseEngine.h"
#include "protocol/BackendRecords.h"

namespace vexa::relay {

// What a member of a room tells the other members about himself.
struct User : vexa::User {
    // The player of this device. Not to be called before the login.
    static User& Me();
    bool IsMe() const { return Id == Me().Id; }
    // Takes over what the player's record says now: he may have another name, car or garage.
    void Refresh();
    std::string ToString() const;  // "#7 (Name)"
};

}  // namespace vexa::relay
