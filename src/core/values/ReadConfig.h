#pragma once

#include <string>

#include "core/UseEngine.h"
#include "engine/base/Files.h"

namespace vexa {

// Reads content/config/NAME.json, for the one class that needs it. What isn't understood is logged and keeps its
// default.
template <class T>
T ReadConfig(const std::string& name) {
    const std::string file = "config/" + name + ".json";
    Problems problems;
    T read = FromJson<T>(Files::ReadJson(Files::Content() / file), &problems);
    for (const std::string& problem : problems) LogError(file + ": " + problem);
    return read;
}

}  // namespace vexa
