#pragma once

#include <string>

#include "gamedata/RacingLeague.h"

namespace vexa {

// What a finished cup has paid.
struct CupReward {
    int Place = 0;  // the player's, from 0
    int Trophies = 0;
    int ChestPoints = 0;      // crate points that the player got
    int MilestonePoints = 0;  // of the featured-car event
    std::string CardsOf;      // the car in which the player raced
    int Cards = 0;            // of that car; the league gives some now and then for a victory
};

// What the end of a cup changes in the player's record.
struct CupPay {
    // Pays `times` times the crate points of the place and the event's points, and adds them to `reward`.
    static void PayPoints(CupReward& reward, int times);
    // Notes that a cup was won or lost: it makes the opponents of that league stronger or weaker.
    static void SetCupDifficult(const RacingLeague& league, bool won);
    // Adds a cup's trophies to those of the career and of the car, and saves the record. In the career a loss stops
    // where the player's tier begins. Returns the career's gain or loss.
    static int GivePlayerTrophies(const RacingLeague& league, int amount);
};

}  // namespace vexa
