#pragma once

#include <string>

namespace engine {

// Gives back the memory of a text: one that is only set to nothing keeps it.
inline void Free(std::string& text) { std::string().swap(text); }

}  // namespace engine
