#include "garage/UIRankIcon.h"

#include "engine/ui/Image.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static const RegisterComponent<UIRankIcon> registered("UIRankIcon");

void UIRankIcon::Initialize(int rank) {
    RankAsset = &MasterCatalog::SpriteCatalog().GetRank(rank);
    inspRankIcon->Sprite = RankAsset->BaseSprite;
    if (inspRankNumeral) {
        inspRankNumeral->Sprite = RankAsset->NumeralSprite();
        inspRankNumeral->SetEnabled(!inspRankNumeral->Sprite.empty());
    }
    Owner().SetActive(true);
}

}  // namespace vexa
