#pragma once

#include "engine/base/text/Json.h"

namespace vexa {

// How the players of a room and its relay keep JSON trees in step: only what changed is sent.
struct JsonDelta {
    // Returns the delta, which is the change that turns `from` into `to`. It is null when they are equal.
    // - The delta of two objects names each member that differs. "name": [new] is an added member, and
    //   "name": [old, 0, 0] is a removed one. For a changed member, it has the delta of the two values.
    // - The delta of two arrays names the items that were added or removed. "3": [new] is an added item, whose index is
    //   3 in `to`. "_3": [old, 0, 0] is a removed item, whose index was 3 in `from`. A changed item has both entries.
    // - The delta of two texts is [patch, 0, 2] when one of them is long.
    // - The delta of any other two values is [old, new], and so is that of very long arrays.
    static engine::Json Diff(const engine::Json& from, const engine::Json& to);
    // Returns the tree as the delta changes it. Throws std::invalid_argument when the delta doesn't fit the tree.
    static engine::Json Patch(const engine::Json& tree, const engine::Json& delta);
};

}  // namespace vexa
