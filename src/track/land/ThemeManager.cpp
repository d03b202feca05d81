#include "track/land/ThemeManager.h"

#include <stdexcept>

#include "engine/base/Files.h"
#include "engine/scene/Template.h"

namespace vexa {

ThemeManager& ThemeManager::Instance() {
    static ThemeManager instance;
    return instance;
}

ThemeManager::ThemeManager() {
    for (const std::string& source : Files::List("themes")) {
        const Json theme = Files::ReadJson(Files::Content() / (source + ".json"));
        const std::string& id = theme["components"]["TrackBuilder"]["ThemeId"].AsString();
        if (!id.empty()) _themes.push_back({id, source});
    }
    if (_themes.empty()) throw std::runtime_error("Could not load ThemeManager");
}

const std::string& ThemeManager::GetBuilderSourceByThemeId(std::string_view themeId) {
    const auto found = std::ranges::find(_themes, themeId, &Theme::Id);
    if (found != _themes.end()) return found->Source;
    LogWarning("No theme has the id \"" + std::string(themeId) + "\"; " + _themes.front().Id + " (" +
               _themes.front().Source + ") stands in for it");
    return _themes.front().Source;
}

TrackBuilder* ThemeManager::InstantiateBuilderByThemeId(std::string_view themeId, ObjectMode mode) {
    return InstantiateBuilder(GetBuilderSourceByThemeId(themeId), mode);
}

TrackBuilder* ThemeManager::InstantiateBuilderFor(const TrackData& record, ObjectMode mode) {
    const std::string& look = record.EnvironmentData.TrackEnvironmentTypeId;
    // A look may have a second template, for tracks that were modelled by hand: they are built in other steps.
    const bool isMadeByHand = !record.TrackPrefab.Name.empty() || !record.PrefabId().empty();
    const std::string usual = "themes/looks/" + look, byHand = "themes/looks/hand-made/" + look;
    const auto exists = [&](const std::string& source) { return Files::IsSafeName(look) && TemplateExists(source); };
    if (isMadeByHand && exists(byHand)) return InstantiateBuilder(byHand, mode);
    if (exists(usual)) return InstantiateBuilder(usual, mode);
    if (!look.empty()) LogWarning("There is no look \"" + look + "\"; the theme's own stands in for it");
    return InstantiateBuilderByThemeId(record.ThemeId(), mode);
}

TrackBuilder* ThemeManager::InstantiateBuilder(const std::string& source, ObjectMode mode) {
    Object* object = Instantiate(source);
    TrackBuilder* builder = object ? object->Get<TrackBuilder>() : nullptr;
    if (!builder) return nullptr;
    for (GeneratorBase* step : builder->TrackModifiers)
        if (step) step->CreateFor = mode;  // for the editor, a race, or only to be looked at
    return builder;
}

}  // namespace vexa
