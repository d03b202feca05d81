#pragma once

#include "engine/base/text/Json.h"

namespace vexa {

// How the players of a room and its relay keep JSON trees in step: only what changed is sent.
struct JsonDelta {
    // What turns `from` into `to`; null when they are equal. An object lists its changed members: [new],
    // [old, new] or [old, 0, 0] for a removed one; an array lists its items by their new index, removed ones by
    // "_" and their old one; a long text is given as a patch.
    static engine::Json Diff(const engine::Json& from, const engine::Json& to);
    // A delta for another tree throws std::invalid_argument.
    static engine::Json Patch(const engine::Json& tree, const engine::Json& delta);
};

}  // namespace vexa
