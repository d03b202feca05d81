/*
 * Finds the texts that players read for cards, and tells whether a card is still to be won. The
 * names and descriptions go through CardText, so a text from the card's file wins over the
 * translations. The kind of card only picks the prefix for the lookup.
 */
#include "gamedata/CardAssetData.h"

#include <algorithm>

#include "core/ports/SignedInPlayer.h"
#include "core/values/Constants.h"
#include "engine/base/Localization.h"
#include "gamedata/CarValues.h"
#include "gamedata/CustomizationCatalog.h"

namespace vexa {

// `id` is a copy, so replacing '#' leaves the card's own Id as it was.
std::string CardText(const std::string& authored, std::string_view prefix, std::string id) {
    if (!authored.empty()) return authored;
    std::ranges::replace(id, '#', ' ');  // translations write the id "v_str#9" as "v_str 9"
    return Localization::Translate(std::string(prefix) + id);
}

bool CardAssetData::CanBeUnlocked() const { return !Ask<SignedInPlayer>().Owns(Id); }

std::string CardAssetData::TypeName() const {
    // The enumeration's value is the index, so CarPartTypeNames must keep the same order: Engine
    // is 1 and gives the key "Card/Type/Name/Engine".
    return Localization::Translate("Card/Type/Name/" + std::string(CarPartTypeNames[static_cast<std::size_t>(Type)]));
}

std::string CarPartAssetData::Name() const { return CardText(_name, Constants::PART_NAME_PATH, Id); }
std::string CarPartAssetData::Description() const {
    return CardText(_description, Constants::PART_DESCRIPTION_PATH, Id);
}

// Cars and cosmetics find their texts in the same way.
std::string CarValues::Name() const { return CardText(_name, Constants::CAR_NAME_PATH, Id); }
std::string CarValues::Description() const { return CardText(_description, Constants::CAR_DESCRIPTION_PATH, Id); }

// The translations list paints and skins among the parts.
std::string CarCustomizationAssetData::Name() const { return CardText(_name, Constants::PART_NAME_PATH, Id); }
std::string CarCustomizationAssetData::Description() const {
    return CardText(_description, Constants::PART_DESCRIPTION_PATH, Id);
}

}  // namespace vexa
