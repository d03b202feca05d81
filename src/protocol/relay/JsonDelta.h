#pragma once

#include "engine/base/text/Json.h"

namespace vexa {

// How the players of a room and its relay keep JSON trees in step: only what changed is sent.
struct JsonDelta {
    // What turns `from` into `to`; null when they are equal.
    // - An object lists the members that differ: [new] for an added one, [old, new] for a changed one, [old, 0, 0] for
    //   a removed one.
    // - An array lists the items that were added or removed. "3": [new] is an added item, whose index is 3 in `to`.
    //   "_3": [old, 0, 0] is a removed item, whose index was 3 in `from`.
    // - A long text is given as a patch: [patch, 0, 2].
    static engine::Json Diff(const engine::Json& from, const engine::Json& to);
    // Returns the tree as the delta changes it. Throws std::invalid_argument when the delta doesn't fit the tree.
    static engine::Json Patch(const engine::Json& tree, const engine::Json& delta);
};

}  // namespace vexa
