#pragma once

#include <string_view>

#include "engine/base/Random.h"
#include "track/build/Track.h"
#include "trackeditor/rules/CommandHistory.h"
#include "trackeditor/rules/SegmentConstraints.h"

namespace vexa {

// An editor without its screen: a new track on the grid, its history and its rules.
class Workshop {
public:
    Workshop();

    vexa::Track& Track() { return *_track; }
    CommandHistory& History() { return *_history; }
    SegmentConstraints& Rules() { return *_rules; }
    GridGraph& Grid() { return *_track->TrackGrid; }
    GridNode& End();

    std::string Fault();  // what is wrong with the track; empty when nothing is
    std::string Record() { return WriteTrackData(_track->Data); }
    // Leads the road on to the cell, as a finger does.
    void Extend(const GridNode& node);
    // The same, to the cell that lies so many columns and rows from the road's end. False when the rules forbid it.
    bool Extend(int columns, int rows);
    // Leads the road on by a cell for each digit. A digit is a direction, as on a number pad: 8 is up, 3 is down to the
    // right. False when the rules forbid a step.
    bool Draw(std::string_view way);
    void Shorten();
    // Does one of the things that a player can do. Returns its name.
    std::string EditAtRandom(Random& random);
    // Draws `steps` cells at random, and then the way back to the start. False when it doesn't get there.
    bool DrawLoop(Random& random, int steps);

private:
    vexa::Track* _track;
    CommandHistory* _history;
    SegmentConstraints* _rules;
};

}  // namespace vexa
