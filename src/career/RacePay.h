#pragma once

#include <string>
#include <vector>

#include "player/record/Wallet.h"

namespace vexa {

// What the player has earned in a race, beside what his cup pays.
struct RacePay {
    int Place = 0;                // from 0
    int CarsBehind = 0;           // each brings a medal
    float Time = 0;               // seconds; longer than any race when he didn't come in
    int Trophies = 0;             // of an online race: those of a cup are paid at its end
    std::vector<Currency> Coins;  // from the road

    // A race without rivals isn't won.
    bool HasWon() const { return Place == 0 && CarsBehind > 0; }
    void Pay() const;

    // An online race is paid when its place is sure. Until then the device keeps what is owed to the player: when the
    // game is killed meanwhile, he is paid at the next start.
    void Owe() const;
    void PayOnline() const;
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
