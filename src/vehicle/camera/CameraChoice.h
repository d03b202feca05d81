#pragma once

namespace vexa {

// How far behind the car the player likes the race camera: near, usual or far.
class CameraChoice {
public:
    static int Index();  // 0: near, 1: usual, 2: far
    static void Set(int index);
    // Factor on the distance that the track asks for.
    static float DistanceFactor();
};

}  // namespace vexa
