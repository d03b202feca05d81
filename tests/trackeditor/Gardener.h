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

    // Plants, moves or removes a thing, or moves the whole track to another land, such as the desert. Returns what it
    // has done.
    std::string EditAtRandom(Random& random);
    // Takes hold of the road's end with a finger, and draws the road over the places of `way`.
    void DrawRoad(const std::vector<Vector3>& way);
    // Names a thing that stands where it mustn't. Empty when there is none.
    std::string Fault();
    void Frames(int count);

private:
    void Drag(const std::vector<Vector2>& way);
    void Choose(Random& random);  // selects one of the things on the track
    std::string Plant(Random& random);
    std::string MoveSomething(Random& random);
    std::string RemoveSomething(Random& random);
    std::string ChangePlace(Random& random);  // moves the whole track to another land

    StateEditTrack* _editor;
};

}  // namespace vexa
