#include "app/Command.h"

namespace vexa {

const std::vector<Command>& Commands() {
    static const std::vector<Command> commands = {};
    return commands;
}

}  // namespace vexa
