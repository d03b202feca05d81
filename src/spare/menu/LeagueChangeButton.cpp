/*
 * Fills a button from a league's data; Initialize can run again for another league, since each
 * value is overwritten and Replace swaps the click action instead of adding a second.
 */
#include "spare/menu/LeagueChangeButton.h"

#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/RacingLeague.h"

namespace vexa {

static const RegisterComponent<LeagueChangeButton> registered("LeagueChangeButton");

void LeagueChangeButton::Initialize(const RacingLeague& league, std::function<void()> onPressed) {
    BackgroundImage->Tint = league.LeagueColorDefault;
    LeagueNameText->Value = league.Name();
    LeagueIcon->Sprite = league.IconInLeagueSelect;
    ChangeButton->Clicked.Replace(std::move(onPressed));
}

}  // namespace vexa
