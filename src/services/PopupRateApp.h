#pragma once

#include "core/popups/PopupBase.h"

namespace vexa {

// Asks what the player thinks of the game. The question comes when he has raced for half an hour in all, and has won
// his latest race. If he puts it off, it comes again after another hour of racing. If he only closes the popup, it
// comes again after ten hours of racing.
struct RateAppManager {
    // The name of a preference. It holds how many seconds the player must have raced in all before the question comes.
    static constexpr const char* RATE_TIMESTAMP = "ratets";

    static void NoteRace(bool isWon);
    static bool IsDue();
    // Asks the question if it is due; true when it does.
    static bool CheckAppRatingStatus();
    // Puts the question off by an hour of racing.
    static void ResetRateTimer();
};

class PopupRateApp : public PopupBase {
public:
    void Rate();
    void No();
    void Later();

private:
    // The question is never asked again.
    void Settle();
};

}  // namespace vexa
