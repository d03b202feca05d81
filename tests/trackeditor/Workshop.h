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

    std::string Fault();
    std::string Record() { return WriteTrackData(_track->Data); }
    // As a finger does it, on to that cell.
    void Extend(const GridNode& node);
    bool Extend(int columns, int rows);  // from the end
    // On by a cell for each digit, as they lie on a number pad: 8 is up, 3 down to the right. False where none may go.
    bool Draw(std::string_view way);
    void Shorten();
    // One of all the things that a player can do; answers what.
    std::string EditAtRandom(Random& random);
    // Wanders about, then home; false when it has lost its way.
    bool DrawLoop(Random& random, int steps);

private:
    vexa::Track* _track;
    CommandHistory* _history;
    SegmentConstraints* _rules;
};

}  // namespace vexa
