#include "menu/StateRaceView.h"

#include "career/CupManager.h"
#include "core/Gval.h"
#include "engine/Button.h"
#include "engine/Call.h"
#include "engine/Image.h"
#include "engine/Text.h"
#include "gamedata/MasterCatalog.h"
#include "menu/MenuController.h"
#include "menu/StateMainScreen.h"
#include "player/PlayerData.h"
#include "player/UIUpdateManager.h"
#include "store/StateLootModule.h"
#include "store/UILootBoxItem.h"

namespace vexa {

static const RegisterComponent<StateRaceView> registered("StateRaceView");
static const RegisterCall<&StateRaceView::OpenTracks> opens("StateRaceView.OpenTracks");

void StateRaceView::InitializeState(StateMainScreen& mainScreen) {
    StateMainScreenViewBase::InitializeState(mainScreen);
    for (UILootBoxItem* item : Owner().GetAllInChildren<UILootBoxItem>())
        item->OnOpen = [this](LootBoxType type) { OpenCrate(type); };
    // Without races the menu is all there is.
    RaceButton->Owner().SetActive(TemplateExists("scenes/" + std::string(Gval::RaceSceneName)));
    RaceButton->Clicked.Replace([] { CupManager::Instance().StartRace(); });
}

void StateRaceView::OnStateActivated() {
    StateMainScreenViewBase::OnStateActivated();
    Refresh();
}

void StateRaceView::OnChildStateEnded(StateBase& childState) {
    StateMainScreenViewBase::OnChildStateEnded(childState);
    Refresh();
}

void StateRaceView::Refresh() {
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    const CarValues& car = PlayerData::Self->PlayerBuilds.ActiveCar();
    CarPicture->Sprite = car.CardIcon;
    CarName->Value = car.Name();
    CarLevel->Value = "LVL " + std::to_string(build->Car ? build->Car->StatLevel : 1);
    CarLevel->Tint = car.Rarity->ColorLighter;
    for (UILootBoxItem* item : Owner().GetAllInChildren<UILootBoxItem>()) item->UpdateUI();
    UIUpdateManager::Instance().CheckForAllUpdates();
    UIUpdateManager::Instance().CheckExperienceUpdates();
}

void StateRaceView::OpenTracks() {
    MenuController& menu = *_mainScreen->GetMenuController();
    if (menu.GetActiveState() == this) menu.SetActiveState(TrackList);
}

void StateRaceView::OpenCrate(LootBoxType type) {
    MenuController& menu = *_mainScreen->GetMenuController();
    if (menu.GetActiveState() != this) return;
    menu.SetActiveState(menu.LootModule);
    menu.LootModule->InitializeState(type);
}

}  // namespace vexa
