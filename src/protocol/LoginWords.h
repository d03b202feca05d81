#pragma once

namespace vexa {

// What a game says at its login. The answer is a PlayerDTO.
struct LoginWords {
    static constexpr const char* PlayerId = "_id";
    static constexpr const char* Password = "PPW";     // the player's own on this device
    static constexpr const char* GamePassword = "PW";  // what the server asks of every game
    // True: this very server gave the login, even if it has lost its records since.
    static constexpr const char* IsOfThisServer = "KN";
    // True: when the password doesn't open the player's record, he gets a new record. Otherwise he is turned away.
    static constexpr const char* BeginsAnew = "BR";
};

}  // namespace vexa
