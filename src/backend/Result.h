#pragma once

#include <exception>
#include <memory>
#include <optional>
#include <string>

#include "core/UseEngine.h"

namespace vexa {

// What the game server gives as the reason of a refusal; the player sees the number.
enum class ServerErrorType {
    UPDATE_AVAILABLE = 0,
    TOKEN_EXPIRED = 1,
    MISC = 2,
    ACCOUNT = 3,
    CONFIGURATION = 4,
    CUP = 5,
    HIGHSCORE = 6,
    LEADERBOARD = 7,
    LOGIN = 8,
    MAILBOX = 9,
    PLAYER = 10,
    PLAYERCARD = 11,
    PLAYERSTATS = 12,
    REPORT = 13,
    TEAM = 14,
    TEAMCHAT = 15,
    TEST = 16,
    TRACK = 17,
    VEXAEVENT = 18,
    TIMEOUT = 408,
    NONE = 1000,  // no number is shown
};

enum class StatusCode { OK = 200, BAD_REQUEST = 400, UNAUTHORIZED = 401, TIMEOUT = 408 };

struct Error {
    std::string Message;
    ServerErrorType ErrorType = ServerErrorType::MISC;
    int Status = 0;
};

// The answer to a call. Failures end in a popup, so that a callback only ever sees a success.
template <class T>
struct Result {
    T Data{};
    std::string Message;
    std::optional<vexa::Error> Error;

    bool Success() const { return !Error; }
};

template <class T>
struct PopupResult {
    T Data{};
    bool Ok = false;
};

// The body of every POST.
template <class T>
struct PostDataDTO {
    T Data{};

    static void Describe(auto& type) { type.Field("Data", "D", &PostDataDTO::Data); }
};

}  // namespace vexa
