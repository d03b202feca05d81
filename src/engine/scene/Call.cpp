/*
 * Keeps the table of named functions that templates can call: AddCall fills it, and Call looks a
 * name up and runs what it finds on the given object.
 */
#include "engine/scene/Call.h"

#include <map>

#include "engine/base/Log.h"
#include "engine/base/Require.h"
#include "engine/scene/TemplateCheck.h"

namespace engine {

// Made on first use, so static RegisterCall objects in other source files can fill it before main,
// in whatever order they are initialised.
static std::map<std::string, CallFunction, std::less<>>& Calls() {
    static auto& calls = *new std::map<std::string, CallFunction, std::less<>>;
    return calls;
}

void AddCall(std::string name, CallFunction call) {
    Require(Calls().try_emplace(std::move(name), std::move(call)).second, "two functions have one name in templates");
}

// Declared in TemplateCheck.h.
std::vector<std::string_view> CallNames() {
    std::vector<std::string_view> names;
    for (const auto& [name, call] : Calls()) names.push_back(name);
    return names;
}

bool Call(Object& from, std::string_view name) {
    const auto found = Calls().find(name);
    // For an unknown name the && stops before the end iterator is dereferenced.
    const bool done = found != Calls().end() && found->second(from);
    if (!done)
        LogError(from.Name + ": \"" + std::string(name) + "\" " +
                 (found == Calls().end() ? "is no registered function" : "finds no such component above it"));
    return done;
}

}  // namespace engine
