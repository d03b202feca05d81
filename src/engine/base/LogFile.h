#pragma once

#include <cstdio>

namespace engine {

// The log's lines go into this file instead of the terminal. Returns the earlier file.
std::FILE* SetLogFile(std::FILE* file);

}  // namespace engine
