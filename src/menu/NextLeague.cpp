#include "menu/NextLeague.h"

#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"

namespace vexa {

static const RegisterComponent<NextLeague> registered("NextLeague");

static const RacingLeague* FindNext(int careerTrophies) {
    const RacingLeague* next = nullptr;
    for (const auto& league : MasterCatalog::AllLeagues()) {
        const bool isAhead = league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked &&
                             league.UnlockTrophyRequirement > careerTrophies;
        if (isAhead && (!next || league.UnlockTrophyRequirement < next->UnlockTrophyRequirement)) next = &league;
    }
    return next;
}

void NextLeague::Show(int careerTrophies) {
    const RacingLeague* next = FindNext(careerTrophies);
    Owner().SetActive(next);
    if (!next) return;
    Icon->Sprite = next->IconInCard;
    League->Value = Localization::Translate("Menu/Next League") + next->Name();
    Trophies->Value = ToMoneyFormat(careerTrophies) + " / " + ToMoneyFormat(next->UnlockTrophyRequirement);
    Progress->FillAmount = static_cast<float>(careerTrophies) / static_cast<float>(next->UnlockTrophyRequirement);
}

}  // namespace vexa
