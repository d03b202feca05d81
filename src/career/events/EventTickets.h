#pragma once

#include <cstdint>

namespace vexa {

// A race of a daily event costs a ticket. Free ones come back by themselves, up to a few, also while the game is
// closed.
struct EventTickets {
    static int Count();
    // Takes a ticket; false when there is none. The first ticket that is missing starts the clock for new ones.
    static bool Pay();
    // Called when the race begins that was paid for.
    static void Use();
    // Called in the menu: gives back the ticket of a race that never began.
    static void GiveBack();
    // Gives what has come back since the last time.
    static void Refresh();
    // Called after an advertisement that was seen to its end.
    static void GiveForAd();
    // Seconds to the next free ticket; 0 while the player has all that are free.
    static double NextIn();

    // Called when `gainedTickets` have come back and `missingTickets` are still missing. Some of those may be due by
    // now, too: returns how many have come back in all, and sets when the next one is due.
    static int CalculateGainedTicketAmount(int gainedTickets, int missingTickets);
};

}  // namespace vexa
