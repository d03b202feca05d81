/*
 * Keeps one set of volume groups for the whole program, which Load replaces from JSON and
 * TotalVolume multiplies anew on each call, so changed volumes count at once.
 */
#include "engine/sound/Mixer.h"

#include "engine/base/Files.h"
#include "engine/base/Log.h"
#include "engine/base/text/Describe.h"

namespace engine {

Mixer& Mixer::Active() {
    static Mixer mixer;
    return mixer;
}

Mixer& Mixer::Load(std::string_view name) {
    const std::string file = std::string(name) + ".json";
    Problems problems;
    // Assigns into the same object: references from Active stay valid, but pointers from FindGroup
    // must be fetched again.
    Active() = FromJson<Mixer>(Files::ReadJson(Files::Content() / "config" / file), &problems);
    for (const std::string& problem : problems) LogError(file + ": " + problem);
    return Active();
}

Mixer::Group* Mixer::FindGroup(std::string_view text) {
    for (Group& group : Groups)
        if (group.Name.find(text) != std::string::npos) return &group;
    return nullptr;
}

// A group's name is its path, as in "Car/Engine": "Car" is its parent.
float Mixer::TotalVolume(std::string_view name) const {
    float volume = 1;
    for (const Group& group : Groups) {
        // With the group "Car", "Car/Engine" leaves "/Engine" and matches, while "Cart/Engine"
        // leaves "t/Engine" and doesn't.
        const bool isParent = name.starts_with(group.Name) && name.substr(group.Name.size()).starts_with('/');
        if (group.Name == "Master" || group.Name == name || isParent) volume *= group.Volume;
    }
    return volume;
}

}  // namespace engine
