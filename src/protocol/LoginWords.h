#pragma once

namespace vexa {

// What a game says at its login. The answer is a PlayerDTO.
struct LoginWords {
    static constexpr const char* PlayerId = "_id";
    static constexpr const char* Password = "PPW";     // the player's own on this device
    static constexpr const char* GamePassword = "PW";  // what the server asks of every game
    // True when the game knows that it got its PlayerId and Password from this server. The server may have lost the
    // player's record since then.
    static constexpr const char* IsOfThisServer = "KN";
    // Says what happens when the password doesn't open the player's record. True: he gets a new record. False: he is
    // turned away.
    static constexpr const char* BeginsAnew = "BR";
};

}  // namespace vexa
