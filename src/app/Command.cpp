#include "app/Command.h"

#include "progression/EconomyReport.h"

namespace vexa {

const std::vector<Command>& Commands() {
    static const std::vector<Command> commands = {
        {"--economy", "what chests and play give over a month; RACES a day, DAYS, SEED", RunEconomyReport},
    };
    return commands;
}

}  // namespace vexa
