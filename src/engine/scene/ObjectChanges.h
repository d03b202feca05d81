#pragma once

#include <cstdint>

namespace engine {

// Grows whenever any object moves or changes its layer. Code that follows many objects looks at them only when
// this has grown.
extern std::uint64_t ObjectChanges;

// While an UncountedMoves lives, changes don't count. Use it only where nothing follows the objects that move, or where
// the code that follows them moves them itself.
class UncountedMoves {
public:
    UncountedMoves() = default;
    UncountedMoves(const UncountedMoves&) = delete;
    ~UncountedMoves() { ObjectChanges = _before; }

private:
    const std::uint64_t _before = ObjectChanges;
};

}  // namespace engine
