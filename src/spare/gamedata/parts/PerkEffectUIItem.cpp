/*
 * Fills a row with a perk's effect, either as text with a description or as a number with an icon,
 * and then shows the row.
 */
#include "spare/gamedata/parts/PerkEffectUIItem.h"

namespace vexa {

static RegisterComponent<PerkEffectUIItem> registered("PerkEffectUIItem");

static constexpr float NoDelay = 0;

// "+5" or "0".
static std::string Number(int effect) {
    // Only the plus has to be added: to_string writes a minus itself, so -3 becomes "-3".
    return (effect > 0 ? PerkEffectUIItem::POSITIVE_PERK_SEPARATOR : PerkEffectUIItem::NEUTRAL_PERK_SEPARATOR) +
           std::to_string(effect);
}

void PerkEffectUIItem::Init(const std::string& description, int effect) {
    Label->Value = effect > 0 ? description + "\n" + Number(effect) : description;
    Show(NoDelay);
}

void PerkEffectUIItem::InitWithIcon(const std::string& icon, int effect) {
    Label->Value = Number(effect);
    Icon->Sprite = icon;
    Show(NoDelay);
}

}  // namespace vexa
