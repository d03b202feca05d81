#pragma once

#include <cstdint>

namespace engine {

// Grows whenever any object moves or changes its layer. Code that follows many objects looks at them only when
// this has grown.
extern std::uint64_t ObjectChanges;

// While an UncountedMoves lives, changes don't count. Use it only for objects that no code follows, or inside the code
// that follows them.
class UncountedMoves {
public:
    UncountedMoves() = default;
    UncountedMoves(const UncountedMoves&) = delete;
    ~UncountedMoves() { ObjectChanges = _before; }

private:
    const std::uint64_t _before = ObjectChanges;
};

}  // namespace engine
