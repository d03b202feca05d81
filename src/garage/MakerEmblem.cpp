#include "garage/MakerEmblem.h"

#include "engine/ui/Image.h"
#include "gamedata/CardAssetData.h"

namespace vexa {

static const RegisterComponent<MakerEmblem> registered("MakerEmblem");

void MakerEmblem::Show(const CardAssetData* card) {
    const bool isKnown = card && !card->ManufactorerIcon.empty();
    Owner().SetActive(isKnown);
    if (isKnown) Owner().Get<Image>()->Sprite = card->ManufactorerIcon;
}

}  // namespace vexa
