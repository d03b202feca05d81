#pragma once

#include "engine/base/text/Describe.h"

namespace vexa {

// The part of a sent tree that fits the record's description: unknown members are left out, and so are lists and
// objects where a single value belongs. Members that weren't sent aren't added.
engine::Json KnownMembers(const engine::ValueInfo& type, const engine::Json& sent);

template <class T>
engine::Json KnownMembers(const engine::Json& sent) {
    return KnownMembers(engine::ValueOf<T>(), sent);
}

}  // namespace vexa
