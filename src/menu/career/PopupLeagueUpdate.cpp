/*
 * Turns a change of the player's career tier into a popup. ShowLeagueUpdate drops updates that
 * change no tier and passes the others to the popup manager inside a content object. Initialize
 * copies the event out of that content, so it has to run before RefreshContentDisplay, which
 * builds the title, icon and text from the copy. Whether the change has opened a league decides
 * the icon, part of the text and whether the button to the leagues is shown.
 */
#include "menu/career/PopupLeagueUpdate.h"

#include "career/Leagues.h"
#include "core/values/FormattingExtensions.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "gamedata/MasterCatalog.h"
#include "menu/career/StateRaceView.h"

namespace vexa {

static const RegisterPopup<PopupLeagueUpdate> registered("PopupLeagueUpdate", "popups/league-update");
static const RegisterCall<&PopupLeagueUpdate::OnOkClicked> ok("PopupLeagueUpdate.OnOkClicked");
static const RegisterCall<&PopupLeagueUpdate::GoToLeagues> goes("PopupLeagueUpdate.GoToLeagues");

// Increased, Decreased and Invariant say how the career's tier has changed. They aren't about the leagues.
using enum ProgressionUpdatedEvent::LeagueStatusChange;

void PopupLeagueUpdate::Initialize(PopupBaseContent& content) {
    _update = ContentAs<PopupLeagueUpdateContent>(content).Update;
    if (content.MaskClosesPopup) WireMask([this] { OnOkClicked(); });
}

// The next thing that the player can look forward to; empty when he has reached everything.
static std::string NextGoal(int trophies) {
    // A league that can still open goes before a tier, so the next border is named only when no
    // such league is left.
    if (const RacingLeague* league = Leagues::NextToOpen(trophies))
        return Localization::Translate("Popup/League/Next", Leagues::GoalOf(*league));
    // A border of 0 means that there is no higher tier.
    const int border = Leagues::NextBorder(trophies);
    return border ? Localization::Translate("Popup/League/Next Tier", ToTrophiesFormat(border)) : "";
}

// A league has opened when its requirement is above the old number of trophies and not above the
// new one. From 280 to 320, a league that needs 300 counts; from 300 to 320 it doesn't, as it was
// open already. After a loss no number fits both conditions, so the result is null. If several
// leagues fit, the first in the catalogue is taken.
static const RacingLeague* OpenedBy(const ProgressionUpdatedEvent& update) {
    for (const RacingLeague& league : MasterCatalog::AllLeagues())
        if (league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked &&
            league.UnlockTrophyRequirement > update.OldTrophies.value_or(0) &&
            league.UnlockTrophyRequirement <= update.Trophies.value_or(0))
            return &league;
    return nullptr;
}

// The player may already have a car for the league, from crates.
static std::string WhatWaitsIn(const RacingLeague& opened) {
    const auto car = Leagues::CarFor(opened);
    return car ? Localization::Translate("Popup/League/Opens To Car", car->BaseData()->Name())
               : Localization::Translate("Popup/League/Opens");
}

void PopupLeagueUpdate::RefreshContentDisplay() {
    PopupBase::RefreshContentDisplay();
    inspLeagueTitle->Value =
        Localization::Translate(_update.LeagueStatus == Increased ? "Popup LeagueUp" : "Popup LeagueDrop");
    const RacingLeague* opened = OpenedBy(_update);
    inspLeagueTierIcon->Sprite = opened ? opened->IconInLeagueSelect : MasterCatalog::SpriteCatalog().TrophyIcon;
    const int tier = _update.Rank.value_or(0) + 1;  // the event calls the tier a rank, and counts from 0
    std::string text = Localization::Translate("Popup/League/Tier") + " " + std::to_string(tier) + "\n";
    if (opened)
        text += opened->Name() + " " + WhatWaitsIn(*opened);
    else if (_update.LeagueStatus == Increased)
        text += NextGoal(_update.Trophies.value_or(0));
    Message->Value = text;
    LeaguesButton->SetActive(opened);
}

// Without a race page in the world, the button just closes the popup.
void PopupLeagueUpdate::GoToLeagues() {
    Deactivate();
    if (auto* page = World::Instance().FindFirst<StateRaceView>()) page->OpenLeagues();
}

void ShowLeagueUpdate(const ProgressionUpdatedEvent& update) {
    if (!update.Rank || update.LeagueStatus == Invariant || !PopUpManager::Instance()) return;
    const auto content = std::make_shared<PopupLeagueUpdateContent>();
    content->Update = update;
    PopUpManager::Instance()->Show<PopupLeagueUpdate>(content);
}

}  // namespace vexa
