#pragma once

#include <exception>

#include "engine/base/Log.h"
#include "engine/scene/Component.h"

namespace engine {

// Calls into a component's own code. What it throws goes to the log, and the others still get their calls.
template <class Call>
void Guarded(Component& component, Call call) {
    try {
        call(component);
    } catch (const std::exception& failure) {
        LogError(component.Name() + ": " + failure.what());
    }
}

}  // namespace engine
