#pragma once

#include "core/widgets/UICollectionItem.h"

namespace engine {
class Text;
}

namespace vexa {

struct HighscoreDTO;

// A row in the list of a track's fastest drivers: the driver's place, name and time.
class UIHighscoreItem : public UICollectionItem {
public:
    Ref<Text> inspPositionText, inspNameText, inspTimeText;

    using UICollectionItem::OnCreation;
    void OnCreation(const HighscoreDTO& highscore, int position);

    static void Describe(auto& type) {
        type.Field("inspPositionText", &UIHighscoreItem::inspPositionText);
        type.Field("inspNameText", &UIHighscoreItem::inspNameText);
        type.Field("inspTimeText", &UIHighscoreItem::inspTimeText);
    }
};

}  // namespace vexa
