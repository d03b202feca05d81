#pragma once

#include <vector>

#include "core/UseEngine.h"

namespace vexa {

// What a car is told to do. Input sources and AI drivers add samples. The car reads them, after a delay if
// SetInputDelay has set one.
class Drv_CarInputControls {
public:
    // Values of BoostInput, so far apart that a short press still shows in the mean of several samples.
    static constexpr float BoostReleased = 1, BoostPressed = 5;

    // A sample: what the driver does at one moment.
    struct Inputs {
        double Timestamp = 0;
        float GasInput = 0;
        float BoostInput = BoostReleased;
        float SteerInput = 0;  // -1 is left
        float BrakeInput = 0;
        bool InUse = false;      // waits to be read
        int combiningCount = 0;  // samples that AddToCombine has added up

        void Set(float gas, float boost, float steer, float brake);
        void SetNoCheck(const Inputs& source);  // unlike Set, no error when in use
        // Adds the sample to this one. The sum divided by `combiningCount` is the mean.
        void AddToCombine(const Inputs& source);
        void UnSet();
        std::string ToString() const;
    };

    Drv_CarInputControls(float gas = 0, float boost = BoostReleased, float steer = 0, float brake = 0,
                         double delay = 0);

    // Sets the seconds from Add to Get. Samples that are still under way are lost.
    void SetInputDelay(double seconds);
    void Add(float gas, float boost, float steer, float brake);
    // The input of now. The reference is valid only until the next call.
    const Inputs& Get();
    // Releases the boost. The car hears of it after the delay, if there is one.
    void ResetBoostInput();

private:
    bool IsDelayed() const { return !_inputs.empty(); }
    std::size_t Next(std::size_t slot) const { return slot + 1 < _inputs.size() ? slot + 1 : 0; }

    double _inputDelay = 0;                            // seconds
    Inputs _lastInputs;                                // what Get answers
    std::vector<Inputs> _inputs;                       // samples under way, as a ring; empty without a delay
    std::size_t _inputsAddPos = 0, _inputsGetPos = 0;  // the slots of the next new sample and of the oldest one
};

}  // namespace vexa
