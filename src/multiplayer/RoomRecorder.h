#pragma once

#include <filesystem>
#include <fstream>

#include "core/UseEngine.h"

namespace vexa {

class OnlineRace;

// Writes down what this device sees of an online race, to be compared with what others see.
//
// The file has four kinds of lines. Drivers are named by their ids in the room, and times are seconds.
// - "at 1 84.02 3 10.5 0.2 -4": at 84.02 on the clock that all devices share, the car of driver 3 was at X 10.5, Y 0.2,
//   Z -4. The first number is 1 when this device drives the car, and 0 otherwise. Written after each step.
// - "ghost 12.5 3": 12.5 seconds after the start, the car of driver 3 was a ghost: others could drive through it.
//   Written after each step, as long as the car is a ghost.
// - "result 3 31.2 60.8": driver 3 completed his laps 31.2 and 60.8 seconds after the start. Written at the end, in the
//   order of the result.
// - "paid 3 0": driver 3, who plays on this device, was paid for the first place. Places count from 0.
class RoomRecorder : public Component {
public:
    static void Record(const std::filesystem::path& file);

private:
    Routine Run();
    void WriteStep(const OnlineRace& race);
    void WriteResult();

    std::ofstream _file;
};

}  // namespace vexa
