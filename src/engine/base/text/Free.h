#pragma once

#include <string>

namespace engine {

// Gives back the memory of a text: a text that is only emptied keeps its memory.
inline void Free(std::string& text) { std::string().swap(text); }

}  // namespace engine
