#pragma once

namespace vexa {

// Watches one car, the suspect, for two kinds of foul play against another car, the victim. Ramming: the suspect gets
// from one side of the victim to the other, straight through it. Cars are solid, so an honest game never does that.
// Blocking: the suspect stays right in front of the victim wherever the victim goes, or brakes there. After either, the
// suspect is shunned: the victim drives through it as through a ghost. The first shunning ends after a while, the
// second one lasts until the race ends.
class RamWatch {
public:
    // Tells where the victim is: so many metres to the right of the suspect, and so many ahead of it. Called only while
    // both cars head the same way.
    void NotePlace(float aside, float ahead, double now);
    // The victim was held up behind the suspect, and has lost `seconds` by that.
    void NoteLoss(float seconds, double now);
    // Forgets on which side the victim was. Called when the two cars head different ways, when the suspect is put back
    // on the road, and while the cars may go through each other.
    void Reset() { _side = 0; }
    bool IsShunned(double now) const { return now < _until; }

private:
    void Shun(double now);

    int _side = 0;    // the side of the suspect on which the victim was last: 1 right, -1 left, 0 not beside it
    float _lost = 0;  // seconds that the suspect has cost since it was last shunned
    bool _wasShunned = false;
    double _until = 0;  // when the shunning ends
};

}  // namespace vexa
