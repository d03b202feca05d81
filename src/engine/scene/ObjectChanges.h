#pragma once

#include <cstdint>

namespace engine {

// Grows whenever any object moves or changes its layer: who looks after many of them can tell when to.
extern std::uint64_t ObjectChanges;

}  // namespace engine
