/*
 * Builds the log line for a caught exception, with a name that depends on the dynamic type of its
 * source.
 */
#include "engine/scene/Guarded.h"

#include "engine/base/Log.h"
#include "engine/scene/Object.h"

namespace engine {

void LogFailure(const Entity* source, const std::exception& failure) {
    // Stays as it is for a null source, since dynamic_cast of null gives null.
    std::string name = "A call";
    if (const auto* component = dynamic_cast<const Component*>(source))
        name = TypeName(typeid(*component)) + " of " + component->Name();
    else if (const auto* object = dynamic_cast<const Object*>(source))
        name = object->Name;
    LogError(name + ": " + failure.what());
}

}  // namespace engine
