#pragma once

#include "engine/base/text/Describe.h"

namespace vexa {

// What of a sent tree belongs to the record: members that its description doesn't name are left out, and so is
// everything where it expects another kind. A part of a record stays a part.
engine::Json KnownMembers(const engine::ValueInfo& type, const engine::Json& sent);

template <class T>
engine::Json KnownMembers(const engine::Json& sent) {
    return KnownMembers(engine::ValueOf<T>(), sent);
}

}  // namespace vexa
