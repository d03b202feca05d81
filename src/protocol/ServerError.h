#pragma once

#include <string>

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

enum class StatusCode {
    OK = 200,
    BAD_REQUEST = 400,
    UNAUTHORIZED = 401,
    TIMEOUT = 408,
    TOO_MANY = 429,
    UNAVAILABLE = 503
};

// Why a call has failed.
struct Error {
    std::string Message;
    ServerErrorType ErrorType = ServerErrorType::MISC;
    int Status = 0;  // a StatusCode; 0 when no answer came
};

}  // namespace vexa
