#include "app/Command.h"

#include "app/RaceTable.h"
#include "reports/EconomyReport.h"
#include "reports/HandlingReport.h"
#include "reports/LapRecording.h"
#include "reports/MonthReport.h"
#include "reports/RaceRun.h"
#include "reports/TrackReport.h"

namespace vexa {

const std::vector<Command>& Commands() {
    // Each text says what the command does and, after a semicolon, which arguments it takes. A word in capitals stands
    // for a value. RaceTable.h explains the arguments of --races.
    static const std::vector<Command> commands = {
        {"--economy", "what chests and play give over a month; RACES a day, DAYS, SEED", RunEconomyReport},
        {"--ghosts", "records the ghosts that come with the game; TRACK... for some of them", RecordGhosts},
        {"--handling", "how each car drives, in figures; CAR... for some of them", RunHandlingReport},
        {"--month", "a month of three players; DAYS, SEED", RunMonthReport},
        {"--race",
         "a whole race without a picture; TRACK [--cars N] [--laps N] [--seed N] [--parts RARITY] "
         "[--report FILE]",
         RunHeadlessRace},
        {"--races", "how players of all kinds fare; first-cup, career [each] [days=N] or TRACK... [seeds=N]",
         RaceTable::Print},
        {"--tracks", "drives a lap on every track, or on those named, and tells how it went", RunTrackReport},
    };
    return commands;
}

}  // namespace vexa
