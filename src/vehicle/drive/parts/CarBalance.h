#pragma once

namespace vexa {

class Drv_CarControllerV3;

// Keeps a car on its wheels.
class CarBalance {
public:
    explicit CarBalance(Drv_CarControllerV3& car) : _car(car) {}

    // Both are called in each step.
    void CatchFromTipping();
    void ResetWhenRolledOver();

    bool IsUpSideDown() const;

private:
    Drv_CarControllerV3& _car;
    float _resetTime = 0;  // seconds on its side or roof since the last reset
};

}  // namespace vexa
