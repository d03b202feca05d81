#pragma once

#include <cstdint>

namespace vexa {

// A race of a daily event costs a ticket. Free ones come back by themselves, up to a few, also while the game is
// closed.
struct EventTickets {
    static int Count();
    // False, with nothing taken, when there is none. The first ticket that is missing starts the clock for new ones.
    static bool Pay();
    // Gives what has come back since the last time.
    static void Refresh();
    // Called after an advertisement that was seen to its end.
    static void GiveForAd();
    // Seconds to the next one; 0 while the player has all that are free.
    static double NextIn();

    // How many have come back, with the first of them due, of at most so many more. The clock goes on to the next one.
    static int CalculateGainedTicketAmount(int gainedTickets, int missingTickets);
};

}  // namespace vexa
