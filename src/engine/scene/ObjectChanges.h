#pragma once

#include <cstdint>

namespace engine {

// Grows whenever any object moves or changes its layer: who looks after many of them can tell when to.
extern std::uint64_t ObjectChanges;

// While it lives, changes don't count: because nobody looks after what moves, or because he moves it himself.
class UncountedMoves {
public:
    UncountedMoves() = default;
    UncountedMoves(const UncountedMoves&) = delete;
    ~UncountedMoves() { ObjectChanges = _before; }

private:
    const std::uint64_t _before = ObjectChanges;
};

}  // namespace engine
