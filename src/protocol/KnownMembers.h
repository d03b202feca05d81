#pragma once

#include "engine/base/text/Describe.h"

namespace vexa {

// The part of a sent tree that fits the type's description. Unknown members are left out, and members that weren't sent
// aren't added. A single value becomes null when a list or an object was sent in its place.
engine::Json KnownMembers(const engine::ValueInfo& type, const engine::Json& sent);

template <class T>
engine::Json KnownMembers(const engine::Json& sent) {
    return KnownMembers(engine::ValueOf<T>(), sent);
}

}  // namespace vexa
