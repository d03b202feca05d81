#pragma once

#include "engine/base/Random.h"
#include "trackeditor/states/StateEditTrack.h"

namespace vexa {

// Opens a track in the editor as a player does, and places things there with a finger.
class Gardener {
public:
    explicit Gardener(const TrackData& track);

    vexa::Track& Track() { return *_editor->Track(); }
    CommandHistory& History() { return *_editor->CommandHistory; }
    std::string Record() { return WriteTrackData(Track().Data); }

    // Plants, moves or removes a thing, or takes all of it to another place; answers what.
    std::string EditAtRandom(Random& random);
    // A finger takes hold of the road's end and goes over those places.
    void DrawRoad(const std::vector<Vector3>& way);
    // Names what stands where it mustn't; empty when all is well.
    std::string Fault();
    void Frames(int count);

private:
    void Drag(const std::vector<Vector2>& way);
    void Choose(Random& random);
    std::string Plant(Random& random);
    std::string MoveSomething(Random& random);
    std::string RemoveSomething(Random& random);
    std::string ChangePlace(Random& random);

    StateEditTrack* _editor;
};

}  // namespace vexa
