/*
 * Shows a car's rank, with a bar for the trophies won since that rank began.
 */
#include "garage/CarRank.h"

#include "core/values/FormattingExtensions.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/InventoryCardData.h"
#include "gamedata/SpriteCatalog.h"
#include "garage/UIRankIcon.h"

namespace vexa {

static const RegisterComponent<CarRank> registered("CarRank");

void CarRank::Show(const InventoryCarData& car) {
    Badge->Initialize(car.GetRank());
    const RankAssetData& rank = *Badge->RankAsset;
    if (RankName) RankName->Value = rank.FullName();
    // At the top rank the bar is simply full, and the next threshold isn't asked for.
    if (car.IsAtMaxRank()) {
        Fill->FillAmount = 1;
        Trophies->Value = ToTrophiesFormat(car.Trophies);
        return;
    }
    // With 340 trophies between 300 and 400 the bar stands at 0.4, while the text gives the total:
    // 340 / 400.
    const int from = car.GetCurrentRankTrophies(), to = car.GetNextRankTrophies();
    Fill->FillAmount = Clamp01(static_cast<float>(car.Trophies - from) / static_cast<float>(to - from));
    // The icon of a trophy stands only once, behind the second number.
    Trophies->Value = ToMoneyFormat(car.Trophies) + " / " + ToTrophiesFormat(to);
}

}  // namespace vexa
