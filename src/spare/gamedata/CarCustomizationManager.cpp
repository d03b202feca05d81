/*
 * Keeps the setups of cars in memory and stores them in the preferences as one JSON array. The
 * first call of Instance loads them. Changes to the public list last only if SaveSetupsToPrefs is
 * called afterwards.
 */
#include "spare/gamedata/CarCustomizationManager.h"

#include "engine/base/Preferences.h"
#include "engine/base/Random.h"
#include "gamedata/SplatMapManager.h"

namespace vexa {

static constexpr const char* SetupsKey = "CAR_CUSTOMIZATION_SETUPS";

CarCustomizationManager& CarCustomizationManager::Instance() {
    static CarCustomizationManager instance = [] {
        CarCustomizationManager made;
        made.Init();
        return made;
    }();
    return instance;
}

void CarCustomizationManager::Init() {
    const ParsedJson stored = ParseJson(Preferences::GetString(SetupsKey));
    // A readable array replaces the whole list, so calling Init again discards unsaved changes.
    if (stored && stored.Value.IsArray())
        CarCustomizationSetups = FromJson<std::vector<CarCustomizationSetup>>(stored.Value);
}

void CarCustomizationManager::SaveSetupsToPrefs() const {
    Preferences::Set(SetupsKey, ToJson(CarCustomizationSetups, JsonStyle::Wire).Text());
}

std::string CarCustomizationManager::RandomizedSplatmap() const {
    std::vector<std::string> pictures;
    // Every skin adds an entry, so a picture that two skins share is entered twice.
    for (const auto& [id, skin] : SplatMapManager::Instance().SplatMapAssetBundle)
        pictures.push_back(skin.Data.SplatMap);
    return pictures.empty() ? "" : Random::Shared().Pick(pictures);
}

}  // namespace vexa
