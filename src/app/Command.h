#pragma once

#include <string>
#include <vector>

namespace vexa {

// Work that the program does instead of starting the game, as in `./play --handling`.
struct Command {
    const char* Name;
    const char* Help;
    int (*Run)(const std::vector<std::string>& arguments);  // returns the program's exit code
};
const std::vector<Command>& Commands();

}  // namespace vexa
