#include "engine/scene/Guarded.h"

#include "engine/base/Log.h"
#include "engine/scene/Object.h"

namespace engine {

void LogFailure(const Entity* whose, const std::exception& failure) {
    std::string who = "A call";
    if (const auto* component = dynamic_cast<const Component*>(whose))
        who = TypeName(typeid(*component)) + " of " + component->Name();
    else if (const auto* object = dynamic_cast<const Object*>(whose))
        who = object->Name;
    LogError(who + ": " + failure.what());
}

}  // namespace engine
