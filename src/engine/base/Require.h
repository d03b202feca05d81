#pragma once

#include <source_location>
#include <stdexcept>
#include <string>

namespace engine {

// States what must hold here, so that a wrong call is found where it is made and not where its harm shows. If it
// doesn't hold, Require throws: the engine logs the component that failed, and the game goes on.
inline void Require(bool holds, const char* rule, std::source_location where = std::source_location::current()) {
    if (!holds) throw std::logic_error(std::string(rule) + " (" + where.function_name() + ")");
}

}  // namespace engine
