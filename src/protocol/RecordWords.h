#pragma once

#include <string_view>

namespace vexa {

// The short names of the parts of a player's saved record, for code that reads it without making a PlayerDTO of it.
struct RecordWords {
    using Word = std::string_view;

    static constexpr Word Id = "_id";
    static constexpr Word Profile = "PD";
    static constexpr Word Inventory = "I";
    static constexpr Word Setups = "S";
    static constexpr Word Progression = "P";
    static constexpr Word Wallet = "W";
    static constexpr Word Team = "TI";
    static constexpr Word JSONData = "JD";
    static constexpr Word ContentVersion = "CV";
    static constexpr Word Writer = "WR";  // the run of the game that saved last
    static constexpr Word Runs = "RN";    // the runs that saved the record, see SavedRuns
    static constexpr Word Account = "A";
    static constexpr Word AuthenticationData = "AD";  // only in the answer to a login

    // In JSONData.
    static constexpr Word Statistics = "PS";
    static constexpr Word RewardTracks = "RT";
    // In the inventory.
    static constexpr Word Cars = "C";
    // In the wallet.
    static constexpr Word Currencies = "C";
    // In the profile.
    static constexpr Word Name = "N";
    static constexpr Word Avatar = "A";
    static constexpr Word Country = "CC";
    static constexpr Word IsVIP = "VIP";
    static constexpr Word IsCheater = "IC";
    static constexpr Word ShortId = "I";
    // In the progression.
    static constexpr Word Trophies = "T";
    static constexpr Word Rank = "R";
    // In the account.
    static constexpr Word LastLogin = "LL";
    static constexpr Word Password = "PW";
};

}  // namespace vexa
