#pragma once

#include "engine/base/text/Json.h"

namespace vexa {

// How the players of a room and its relay keep JSON trees in step: only what changed is sent.
struct JsonDelta {
    // What turns `from` into `to`; null when they are equal.
    // - An object lists the members that differ: [new] for an added one, [old, new] for a changed one, [old, 0, 0] for
    //   a removed one.
    // - An array lists the same by index: added items as "3", by their new index, and removed ones as "_3", by their
    //   old index.
    // - A long text is given as a patch: [patch, 0, 2].
    static engine::Json Diff(const engine::Json& from, const engine::Json& to);
    // A delta for another tree throws std::invalid_argument.
    static engine::Json Patch(const engine::Json& tree, const engine::Json& delta);
};

}  // namespace vexa
