#pragma once

#include <string>

#include "gamedata/RacingLeague.h"

namespace vexa {

// What a finished cup has paid.
struct CupReward {
    int Place = 0;  // the player's, from 0
    int Trophies = 0;
    int ChestPoints = 0;      // towards the next silver chest
    int MilestonePoints = 0;  // of the featured-car event
    std::string CardsOf;      // the car in which the player raced
    int Cards = 0;            // of that car; the league gives some now and then for a victory
};

// What the end of a cup changes in the player's record.
struct CupPay {
    // Pays the chest points for the player's place in the cup, and his points in the featured-car event. Both are
    // multiplied by `times`. Adds the points that were paid to `reward`.
    static void PayPoints(CupReward& reward, int times);
    // Notes a won or lost cup. A win makes the opponents of that league stronger, a loss makes them weaker.
    static void SetCupDifficult(const RacingLeague& league, bool won);
    // Adds `amount` to the trophies of the career and to those of the car that the player drives, and saves the record.
    // `amount` is negative when the cup costs trophies. Such a loss never takes the career's trophies below the number
    // at which the player's tier begins. Returns by how much the career's trophies have changed. The statistics count
    // this change for `league`.
    static int GivePlayerTrophies(const RacingLeague& league, int amount);
};

}  // namespace vexa
