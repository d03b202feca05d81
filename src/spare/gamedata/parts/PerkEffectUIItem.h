#pragma once

#include "core/widgets/UICollectionItem.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// A row for what a perk adds.
class PerkEffectUIItem : public UICollectionItem {
public:
    static constexpr const char* POSITIVE_PERK_SEPARATOR = "+";  // stands before an effect above 0
    static constexpr const char* NEUTRAL_PERK_SEPARATOR = "";    // before any other

    Ref<Text> Label;
    Ref<Image> Icon;

    // The effect stands below the description, but only when it is above 0.
    void Init(const std::string& description, int effect);
    // The effect stands beside the icon, also when it is 0 or less.
    void InitWithIcon(const std::string& icon, int effect);

    static void Describe(auto& type) {
        type.Field("Label", &PerkEffectUIItem::Label);
        type.Field("Icon", &PerkEffectUIItem::Icon);
    }
};

}  // namespace vexa
