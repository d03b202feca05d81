/*
 * Fills the page that stands before a race, and starts that race. Show runs when the page opens
 * and again when a page opened from it ends. It takes the race, league and line-up from the
 * CupManager and the car from the player's record. The buttons act only while this page is the
 * active state.
 */
#include "menu/career/StateRacePreview.h"

#include <algorithm>

#include "career/CupManager.h"
#include "career/RivalsManager.h"
#include "core/ports/Ads.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/Rarity.h"
#include "garage/StateCardInfo.h"
#include "menu/main/MenuController.h"
#include "player/saving/ServicesController.h"
#include "race/results/UICompetitorItem.h"
#include "track/display/PlacePanel.h"

namespace vexa {

static const RegisterComponent<StateRacePreview> registered("StateRacePreview");
static const RegisterCall<&StateRacePreview::OnPlayButtonClicked> plays("StateRacePreview.OnPlayButtonClicked");
static const RegisterCall<&StateRacePreview::GoToCardInfo> showsCar("StateRacePreview.GoToCardInfo");
static const RegisterCall<&StateRacePreview::GoToTracks> opensTracks("StateRacePreview.GoToTracks");

void StartCareerRace() {
    Ask<Ads>().ShowForcedAd([] {
        // Saves the whole record now, because the player may close the game during the race.
        ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
        CupManager::Instance().StartRace();
    });
}

void StateRacePreview::OnStateActivated() {
    StateFullView::OnStateActivated();
    Show();
}

// The player may have changed to a car of another league, which races on another track.
void StateRacePreview::OnChildStateEnded(StateBase& childState) {
    StateFullView::OnChildStateEnded(childState);
    Show();
}

void StateRacePreview::Show() {
    CupManager& cups = CupManager::Instance();
    PlayButton->SetActive(cups.ActiveRace != nullptr);
    // Without a race, only the button and this text are set; the rest of the page keeps what it
    // showed before.
    if (!cups.ActiveRace) {
        inspTextRaceInfo->Value = Localization::Translate("Career/Preview/No Race");
        return;
    }
    const TrackData track = cups.ActiveRace->TrackWithLaps();
    Place->Show(track);
    inspTextRaceInfo->Value = cups.ActiveLeague->FullName();
    Description->Value = Localization::Translate(track.DescriptionTerm());
    const CarValues& model = PlayerData::Self->PlayerBuilds.ActiveCar();
    const auto owned = PlayerData::Self->PlayerBuilds.ActiveBuild()->Car;  // null for a player without any car
    Car->Sprite = owned ? owned->Picture() : model.CardIcon;
    CarName->Value = model.Name() + "  <color=#FFC933>" + Localization::Translate("General/Terms/Level") + " " +
                     std::to_string(owned ? owned->StatLevel : 1);

    // Has to come before the rows are read, or the player's row could still show his previous car.
    cups.UpdatePlayerCar();  // in the line-up
    const CupRows& rows = cups.LineUp();
    // Rows that already exist are filled anew. No row is left over, as all cups have the same number of drivers.
    for (std::size_t i = 0; i < rows.size(); ++i) {
        // With 6 rows on the page and 8 drivers, rows 0 to 5 are used again, and 6 and 7 are made
        // from the template.
        Object& row = i < Standings->Children().size() ? *Standings->Children()[i] : Make(DriverRow, Standings);
        auto& item = *row.Get<UICompetitorItem>();
        // A copy, because the mark of a rival is appended to the car's name. Written into the
        // line-up itself, the mark would be added once more at each Show.
        CupCompetitorData driver = *rows[i];
        const bool isRival = RivalsManager::Instance().LeadOf(driver.UserID).has_value();
        if (isRival) driver.CarName += " · " + Localization::Translate("Career/Preview/Rival");
        item.OnCreation(driver, static_cast<int>(i), rows[i]->UserID == PlayerData::Self->Profile.Id);
        constexpr float atOnce = 0;
        // A row that is used again may still be visible, so it is hidden before it appears in its
        // turn: row 0 with 0, row 4 with 0.2.
        item.Hide(atOnce);
        item.Show(0.05f * static_cast<float>(i));  // one row after the other
    }
}

void StateRacePreview::OnPlayButtonClicked() { ExecuteIfThisIsActiveState(this, &StartCareerRace); }

void StateRacePreview::GoToCardInfo() {
    ExecuteIfThisIsActiveState(this, [this] {
        const auto owned = PlayerData::Self->PlayerBuilds.ActiveBuild()->Car;
        // A player without any car has no card to show, so the page stays. Otherwise the card page
        // gets its card before it becomes active.
        if (!owned) return;
        inspStateCardInfo->Initialize(owned, CardInfoTab::Build);
        StateManager->SetActiveState(inspStateCardInfo);
    });
}

void StateRacePreview::GoToTracks() {
    ExecuteIfThisIsActiveState(this, [this] { StateManager->SetActiveState(TrackList); });
}

}  // namespace vexa
