#pragma once

#include "engine/base/text/Describe.h"

namespace vexa {

// The part of a sent tree that fits the type's description. Unknown members are left out; a list or an object where a
// single value belongs becomes null. Members that weren't sent aren't added.
engine::Json KnownMembers(const engine::ValueInfo& type, const engine::Json& sent);

template <class T>
engine::Json KnownMembers(const engine::Json& sent) {
    return KnownMembers(engine::ValueOf<T>(), sent);
}

}  // namespace vexa
