#pragma once

namespace vexa {

// Whose driver puts his car through another one, from side to side, rams it: in his own game cars are solid. The other
// drives through him for a while then, and after the second time to the end.
class RamWatch {
public:
    // Where the other car is, in metres to his right and ahead of him, when both head the same way.
    void See(float aside, float ahead, double now);
    // They head different ways, one of them is put back on the road, or nobody can touch him.
    void Reset() { _side = 0; }
    bool IsShunned(double now) const { return now < _until; }

private:
    int _side = 0;  // on which the other one was last; 0 when he wasn't beside it
    bool _hasRammed = false;
    double _until = 0;
};

}  // namespace vexa
