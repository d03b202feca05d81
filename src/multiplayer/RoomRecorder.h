#pragma once

#include <filesystem>
#include <fstream>

#include "core/UseEngine.h"

namespace vexa {

// Writes down what this device sees of an online race, to be compared with what others see.
//
// A line for each step and car: `at`, whether it is driven here, the shared clock, the member's id, X, Y and Z. One
// more while the car is a ghost, through which others drive: `ghost`, the race time, the member's id.
//
// At the end a line for each car in the order of the result: `result`, the member's id, its laps. One more for
// this device's player: `paid`, his id, the place that he was paid for, from 0.
class RoomRecorder : public Component {
public:
    static void Record(const std::filesystem::path& file);

private:
    Routine Run();
    void WriteStep(const class OnlineRace& race);
    void WriteResult();

    std::ofstream _file;
};

}  // namespace vexa
