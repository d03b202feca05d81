#pragma once

#include <optional>
#include <string>

#include "core/UseEngine.h"
#include "protocol/ServerError.h"

namespace vexa {

// The server's answer to a call, as the call's callback gets it. When a call fails, a notice tells the player, and the
// callback isn't called. Calls that the game can do without are an exception: when the server refuses one of them, its
// callback gets a Result with empty Data.
template <class T>
struct Result {
    T Data{};
    std::string Message;               // not used
    Problems Unreadable;               // names the answer's members that had a wrong type and so aren't in Data
    Json Answer;                       // the whole answer, as it came
    std::optional<vexa::Error> Error;  // nothing sets it yet, not even a refusal by the server

    bool Success() const { return !Error; }
};

// What the player has entered in a popup. Nothing uses it yet.
template <class T>
struct PopupResult {
    T Data{};
    bool Ok = false;
};

}  // namespace vexa
