#pragma once

#include <exception>

#include "engine/base/Log.h"
#include "engine/base/Ref.h"

namespace engine {

// Logs the failure after the name of its source, as in "DriftScore of Car: ...". `source` is null for code that belongs
// to no component or object.
void LogFailure(const Entity* source, const std::exception& failure);

// Calls `call` with the owner. An exception goes to the log, so that other components still get their calls.
template <class Owner, class Call>
void Guarded(Owner& owner, Call&& call) {
    try {
        call(owner);
    } catch (const std::exception& failure) {
        LogFailure(&owner, failure);
    }
}

}  // namespace engine
