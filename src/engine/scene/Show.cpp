/*
 * Looks up a name among the registered kinds first, then among the scene files, then among the
 * templates. RegisterShow fills the table of kinds and Show reads it. Once a kind matches, its
 * function alone decides the result: a failure there is logged and doesn't lead on to scenes or
 * templates.
 */
#include "engine/scene/Show.h"

#include <exception>
#include <map>

#include "engine/base/Log.h"
#include "engine/scene/Template.h"
#include "engine/scene/World.h"

namespace engine {

// As a local static the table is built at first use, so a static RegisterShow in any source file
// can fill it before main.
static std::map<std::string, ShowFunction, std::less<>>& Kinds() {
    static std::map<std::string, ShowFunction, std::less<>> kinds;
    return kinds;
}

RegisterShow::RegisterShow(std::string kind, ShowFunction show) { Kinds()[std::move(kind)] = std::move(show); }

// Brings up what the player has named after `--show`, such as "car/NAME", a scene or a template.
bool Show(std::string_view kindAndName) {
    // Without a slash the whole text is the kind: "car/NAME" gives "car" and "NAME", while "car"
    // gives "car" and an empty name.
    const std::size_t slash = std::min(kindAndName.find('/'), kindAndName.size());
    const auto kind = Kinds().find(kindAndName.substr(0, slash));
    if (kind != Kinds().end()) {
        const std::string_view name = kindAndName.substr(std::min(slash + 1, kindAndName.size()));
        try {
            if (kind->second(name)) return true;
            LogError("There is no " + kind->first + " \"" + std::string(name) + "\" to show");
        } catch (const std::exception& failure) {
            LogError(std::string(kindAndName) + " can't be shown: " + failure.what());
        }
        return false;
    }
    if (TemplateExists("scenes/" + std::string(kindAndName))) {
        World::Instance().LoadScene(std::string(kindAndName));
        return true;
    }
    if (Object* made = Instantiate(kindAndName)) {
        made->SetActive(true);  // popups and the like wait to be opened
        return true;
    }
    std::string known;
    for (const auto& entry : Kinds()) known += " " + entry.first + "/...";
    LogError("Nothing to show is called \"" + std::string(kindAndName) + "\"; known kinds:" + known +
             ", scenes and templates of content/");
    return false;
}

}  // namespace engine
