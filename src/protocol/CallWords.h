#pragma once

namespace vexa {

// Some calls to the server send only a few values, and no whole record. These are the names of their fields, which
// `ServerAPI` writes and the server reads. The same letters can mean something else in another group.
struct CallWords {
    // The player who calls. The server doesn't read it: it believes only his access token.
    static constexpr const char* Caller = "PI";
    static constexpr const char* Id = "_id";   // the player or the team that the call is about
    static constexpr const char* Team = "TI";  // the team, in calls without an `Id`

    // Pages of lists.
    static constexpr const char* Limit = "L";
    static constexpr const char* Skip = "S";
    static constexpr const char* Country = "CC";

    // Accounts outside the game.
    static constexpr const char* SocialUser = "FI";  // the account's id in a social network
    static constexpr const char* DeviceUser = "GI";  // the account's id at the device's game service
    static constexpr const char* Token = "T";
    static constexpr const char* Owner = "O";  // the player to whom the account is linked
    // True when the device asks for a password, with which it can go on as the linked player.
    static constexpr const char* WantsPassword = "R";
    static constexpr const char* Score = "S";  // trophies, for the ranking of the device's game service

    // Daily hot laps.
    static constexpr const char* Event = "EID";
    static constexpr const char* Pool = "PID";
    static constexpr const char* Ghosts = "GID";  // ids of the players whose recorded laps are asked for

    // Teams.
    static constexpr const char* Member = "MI";
    static constexpr const char* Members = "IDS";
    static constexpr const char* InvitingTeam = "ITI";
    static constexpr const char* Invited = "IPI";    // a player
    static constexpr const char* LastHeard = "LTS";  // a time in seconds: only later chat lines are asked for
    static constexpr const char* ChatLine = "MD";    // a ChatMessageDTO
    static constexpr const char* Board = "ABI";      // which of the team's boards, from 0
    static constexpr const char* Task = "TID";

    // Other calls.
    static constexpr const char* Name = "N";      // a player's name
    static constexpr const char* Message = "MI";  // the id of a message in the mailbox
    static constexpr const char* Friends = "FI";  // ids of players
};

}  // namespace vexa
