#include "app/Command.h"

#include "reports/EconomyReport.h"
#include "reports/HandlingReport.h"
#include "reports/LapRecording.h"
#include "reports/RaceRun.h"
#include "reports/TrackReport.h"

namespace vexa {

const std::vector<Command>& Commands() {
    static const std::vector<Command> commands = {
        {"--economy", "what chests and play give over a month; RACES a day, DAYS, SEED", RunEconomyReport},
        {"--ghosts", "records the ghosts that come with the game; TRACK... for some of them", RecordGhosts},
        {"--handling", "how each car drives, in figures; CAR... for some of them", RunHandlingReport},
        {"--race", "a whole race without a picture; TRACK [--cars N] [--laps N] [--seed N] [--report FILE]",
         RunHeadlessRace},
        {"--races", "ten races on every track, in a table; TRACK... [seeds=N]", RunRaceTable},
        {"--tracks", "drives a lap on every track, or on those named, and tells how it went", RunTrackReport},
    };
    return commands;
}

}  // namespace vexa
