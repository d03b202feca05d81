#include "gamedata/ChestAssetData.h"

#include "core/values/Constants.h"
#include "engine/base/Localization.h"

namespace vexa {

std::string ChestAssetData::Name() const {
    if (!_name.empty()) return _name;  // the catalog may give a chest a name of its own
    const std::string_view type = ChestTypesNames[static_cast<std::size_t>(ChestType)];
    return Localization::Translate(std::string(Constants::CHEST_TYPE_PATH) + std::string(type) + "/" + Id);
}

std::string ChestAssetData::Description() const {
    return Localization::Translate(std::string(Constants::CHEST_DESCRIPTION_PATH) + Id);
}

}  // namespace vexa
