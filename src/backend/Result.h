#pragma once

#include <optional>
#include <string>

#include "core/UseEngine.h"
#include "protocol/ServerError.h"

namespace vexa {

// The answer to a call, as callbacks get it. A failed call ends in a popup and calls nothing back; but where the game
// can do without the answer, it comes with empty Data.
template <class T>
struct Result {
    T Data{};
    std::string Message;               // not used
    Problems Unreadable;               // members of the wrong kind, which Data lacks
    Json Answer;                       // the whole answer, as it came
    std::optional<vexa::Error> Error;  // always empty

    bool Success() const { return !Error; }
};

// What the player has entered in a popup. Nothing uses it yet.
template <class T>
struct PopupResult {
    T Data{};
    bool Ok = false;
};

}  // namespace vexa
