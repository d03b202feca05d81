/*
 * Fills the header from one team record, taking the pictures from the sprite catalog. Show sets
 * every image and label anew, so nothing remains of a team shown before.
 */
#include "social/team/TeamHeader.h"

#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "gamedata/MasterCatalog.h"
#include "social/list/PeoplesWords.h"
#include "social/list/TeamRules.h"

namespace vexa {

static const RegisterComponent<TeamHeader> registered("TeamHeader");

// The last label joins a translated word and two numbers: 12 members under a limit of 50 would end
// in "12/50".
void TeamHeader::Show(const TeamData& team) {
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    inspTeamEmblem->Sprite = sprites.GetTeamEmblem(team.TeamEmblem);
    inspTeamFlag->Sprite = sprites.GetPlayerFlag(team.CountryCode);
    // Unlike the description, the name doesn't go through PeoplesWords, so it appears as the
    // record has it.
    inspTeamNameLabel->Value = Text::EscapeLine(team.TeamName);
    // PeoplesWords translates the description when the team is a made-up one.
    inspTeamDescription->Value = Text::EscapeLine(PeoplesWords(team.TeamDescription));
    inspTeamTrophiesLabel->Value = ToTrophiesFormat(team.TeamTrophies);
    // All members, online or not.
    inspTeamMembersOnlineCount->Value = Localization::Translate("Teams/General/Members") + " " +
                                        std::to_string(team.TeamMembers.size()) + "/" +
                                        std::to_string(Constants::MAX_AMOUNT_TEAM_MEMBERS);
}

}  // namespace vexa
