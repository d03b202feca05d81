#pragma once

#include <cstdio>

namespace engine {

// The log's lines go into this file instead of the terminal.
void SetLogFile(std::FILE* file);

}  // namespace engine
