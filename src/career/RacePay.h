#pragma once

#include <string>
#include <vector>

#include "player/record/Wallet.h"

namespace vexa {

// What the player has earned in a race, beside what his cup pays.
struct RacePay {
    int Place = 0;                // from 0
    int CarsBehind = 0;           // each brings a medal
    float Time = 0;               // seconds; longer than any race when he didn't finish
    int Trophies = 0;             // from an online race; a cup pays trophies at its end
    std::vector<Currency> Coins;  // from the road

    // A race without rivals isn't won.
    bool HasWon() const { return Place == 0 && CarsBehind > 0; }
    // Pays a race of the career, and counts it in the statistics.
    void Pay() const;

    // Keeps on the device what an online race would pay now. Called while the player's place isn't sure yet, so that
    // the player is paid even if the game is killed.
    void Owe() const;
    // Pays an online race, once the player's place is sure.
    void PayOnline() const;
    // At the next start: pays what is still owed, as the game was killed before PayOnline.
    static void PayOwed();

    static void Describe(auto& type) {
        type.Field("Place", &RacePay::Place);
        type.Field("CarsBehind", &RacePay::CarsBehind);
        type.Field("Time", &RacePay::Time);
        type.Field("Trophies", &RacePay::Trophies);
        type.Field("Coins", &RacePay::Coins);
    }
};

}  // namespace vexa
