#pragma once

#include <cstdint>

namespace vexa {

// A race of a daily event costs a ticket. While the player has fewer than MaxFreeTicketsAmount tickets, he gets a free
// one from time to time, also while the game is closed.
struct EventTickets {
    static int Count();
    // Takes a ticket; false when there is none. If no free ticket was missing before, the wait for the next one begins.
    static bool Pay();
    // Takes a ticket for another try after a race; false when there is none. On purpose, this never begins a wait: if
    // the last wait is over, the next free ticket comes at once.
    static bool PayAgain();
    // Called when the paid race begins: from then on GiveBack doesn't return its ticket.
    static void Use();
    // Called in the menu: gives back the ticket of a race that never began.
    static void GiveBack();
    // Gives the player the free tickets that have become due since the last call.
    static void Refresh();
    // Called after an advertisement that was seen to its end.
    static void GiveForAd();
    // Seconds to the next free ticket; 0 when no free ticket is missing.
    static double NextIn();

    // A step of Refresh, which has already counted `gainedTickets` free tickets. Returns these plus the further ones
    // that are due by now, but at most `stillMissing` of them. If fewer are due, this also sets when the next one
    // comes.
    static int CalculateGainedTicketAmount(int gainedTickets, int stillMissing);
};

}  // namespace vexa
