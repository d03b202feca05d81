#pragma once

namespace vexa {

// Watches one car for two kinds of foul play. Ramming: it goes through another car from side to side, though cars are
// solid in its own game. Blocking: it stays right before another car wherever that car goes, or brakes there. Either
// way the other car then drives through this one: the first time for a while, the second time until the race ends.
class RamWatch {
public:
    // The other car's place, in metres to the right of this one and ahead of it, when both head the same way.
    void NotePlace(float aside, float ahead, double now);
    // Another car was behind this one, and has lost that many seconds by it.
    void NoteLoss(float seconds, double now);
    // Forgets where the other car was. Called when both head different ways, one of them is put back on the road, or
    // they may go through each other.
    void Reset() { _side = 0; }
    bool IsShunned(double now) const { return now < _until; }

private:
    void Shun(double now);

    int _side = 0;    // the side on which the other car was last; 0 when it wasn't beside this one
    float _lost = 0;  // seconds that others have lost since this car was last shunned
    bool _wasShunned = false;
    double _until = 0;  // when the shunning ends
};

}  // namespace vexa
