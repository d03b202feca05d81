/*
 * Runs the menu's race page: the car, the next race, the league with its crate, the hint and the
 * winnings that count up. Refresh writes all of it anew from the player's record and the managers,
 * when the page opens and when a page opened from it ends. In between, two endless routines
 * started by InitializeState keep the crate's text and the car's level line current. WhenFree
 * holds a callback back until the page is open, uncovered and done with counting. Open, ShowCard
 * and OpenCrate do nothing unless this page is the active state.
 */
#include "menu/career/StateRaceView.h"

#include <algorithm>

#include "career/CupManager.h"
#include "career/Leagues.h"
#include "career/RivalsManager.h"
#include "core/flow/TransitionManager.h"
#include "core/popups/PopUpManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/NotificationIndicator.h"
#include "engine/base/Localization.h"
#include "engine/base/Palette.h"
#include "engine/scene/Call.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/Rarity.h"
#include "garage/CarRank.h"
#include "garage/GarageVehicleInstantiator.h"
#include "garage/RacePower.h"
#include "garage/StateCardInfo.h"
#include "menu/career/CarHint.h"
#include "menu/career/CareerPathPanelController.h"
#include "menu/career/MenuLandscape.h"
#include "menu/career/StateRacePreview.h"
#include "menu/main/MainScreenTopPanel.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/RewardTracks.h"
#include "player/record/UIUpdateManager.h"
#include "progression/tutorial/TutorialManager.h"
#include "services/NotificationManager.h"
#include "store/HotOfferController.h"
#include "store/crates/LootBoxPanel.h"
#include "store/crates/StateLootModule.h"
#include "store/crates/UILootBoxItem.h"
#include "track/display/PlacePanel.h"

namespace vexa {

static const RegisterComponent<StateRaceView> registered("StateRaceView");
static const RegisterCall<&StateRaceView::OpenTracks> opens("StateRaceView.OpenTracks");
static const RegisterCall<&StateRaceView::OpenCar> opensCar("StateRaceView.OpenCar");
static const RegisterCall<&StateRaceView::OpenUpgrade> opensUpgrade("StateRaceView.OpenUpgrade");
static const RegisterCall<&StateRaceView::OpenPreview> opensPreview("StateRaceView.OpenPreview");
static const RegisterCall<&StateRaceView::OpenCareer> opensCareer("StateRaceView.OpenCareer");
static const RegisterCall<&StateRaceView::OpenLeagues> opensLeagues("StateRaceView.OpenLeagues");

// The page is looked up through the menu at each call. The result is null as long as there is no
// menu, so callers have to check it.
StateRaceView* StateRaceView::Instance() {
    const MenuController* menu = MenuController::Instance();
    return menu ? &menu->MainScreen->GetChildState<StateRaceView>() : nullptr;
}

void StateRaceView::InitializeState(StateMainScreen& mainScreen) {
    StateMainScreenViewBase::InitializeState(mainScreen);
    // Only the crate items that exist at this moment are wired. An item added later would need its
    // own OnOpen.
    for (UILootBoxItem* item : Owner().GetAllInChildren<UILootBoxItem>())
        item->OnOpen = [this](LootBoxType type) { OpenCrate(type); };
    RaceButton->Clicked.Replace(&StartCareerRace);
    Start(KeepCrateUpToDate());
    Start(KeepBonusUpToDate());
}

// Shows the crate before the first wait. The text can hold the time until the next crate, so it is
// written again each minute even if nothing else on the page changes.
Routine StateRaceView::KeepCrateUpToDate() {
    for (;;) {
        ShowLeagueCrate();
        co_await Seconds(60);
    }
}

// A challenge lends the car power for some time, and the countdown stands beside the car.
Routine StateRaceView::KeepBonusUpToDate() {
    for (;;) {
        co_await Seconds(1);
        // Checked anew each second, as ShowCarLevel reads the record. A second without a record is
        // skipped, and the routine goes on.
        if (PlayerData::Self) ShowCarLevel();
    }
}

void StateRaceView::OnStateActivated() {
    StateMainScreenViewBase::OnStateActivated();
    Refresh();
    // Asked for only when the page opens, not when a page opened from it ends.
    ShowPassedRivals();
}

void StateRaceView::OnChildStateEnded(StateBase& childState) {
    StateMainScreenViewBase::OnChildStateEnded(childState);
    Refresh();
}

void StateRaceView::Refresh() {
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    // The build's Car is null for a player without any car. Then the stage is left as it is and
    // the rank is hidden, while the name still comes from ActiveCar.
    if (auto* stage = GarageVehicleInstantiator::Instance(); stage && build->Car) stage->Initialize(*build->Car);
    CarName->Value = PlayerData::Self->PlayerBuilds.ActiveCar().Name();
    Rank->Owner().SetActive(build->Car != nullptr);
    if (build->Car) Rank->Show(*build->Car);
    ShowCarLevel();
    ShowHint();
    if (const auto& race = CupManager::Instance().ActiveRace) {
        NextPlace->Show(race->TrackWithLaps());
        // MenuLandscape::Show returns at once when the track has the look that is shown already,
        // so it may be called at each Refresh.
        if (const auto landscape = World::Instance().FindFirst<MenuLandscape>())
            landscape->Show(race->RaceInfo.TrackData);
    }
    CareerPanel->Initialize();
    if (HotOfferController* offer = HotOfferController::Instance()) offer->Initialize();
    ShowLeague();
    ShowWinnings();
}

// The line is assigned from its start and then extended, because KeepBonusUpToDate calls this each
// second: text that was only appended would grow without end. Without a car, the line ends after
// level 1.
void StateRaceView::ShowCarLevel() {
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    CarLevel->Tint = PlayerData::Self->PlayerBuilds.ActiveCar().Rarity->ColorLighter;
    CarLevel->Value =
        Localization::Translate("General/Terms/Level") + " " + std::to_string(build->Car ? build->Car->StatLevel : 1);
    if (!build->Car) return;
    CarLevel->Value += "  ·  " + PowerText(*build->Car, build->GetBuildSpecValue());
    // An empty duration means that no power is lent. Once a loan has run out, the next call
    // therefore writes the line without the countdown.
    if (const std::string lentFor = LentFor(*build->Car); !lentFor.empty())
        CarLevel->Value += " <size=80%>" + Localization::Translate("Garage/Lent For", lentFor) + "</size>";
}

void StateRaceView::ShowHint() {
    const CarHint hint = CarHint::Now();
    UpgradeHint->SetActive(!hint.Text.empty());
    UpgradeHint->GetInChildren<Text>()->Value = hint.Text;
    UpgradeHint->Get<Image>()->Tint = Palette::Get(hint.IsReady ? "blue" : "ink/70");
}

// Behind the curtain nothing counts up yet: WelcomeToMenu calls this again when the curtain has opened.
void StateRaceView::ShowWinnings() {
    const auto* curtain = TransitionManager::Instance();
    // Without a TransitionManager there is no curtain, so the page counts as seen.
    const bool isSeen = !curtain || !curtain->IsCovering();
    if (auto* crates = Owner().GetInChildren<LootBoxPanel>()) {
        if (isSeen) {
            crates->StartLootBoxPointsGainAnim(LootBoxType::Silver);
            crates->StartLootBoxPointsGainAnim(LootBoxType::Gold);
        }
        // The slots are refreshed behind the curtain too; only the counting waits for it to open.
        crates->RefreshAllSlots();
    }
    if (!isSeen) return;
    // The top panel counts up whatever has changed.
    UIUpdateManager::Instance().CheckForAllUpdates();
    UIUpdateManager::Instance().CheckExperienceUpdates();
}

// A missing popup manager, tutorial or crate panel is nothing that stands in the way, but a
// missing menu means that the page isn't open. The counting is looked at last, once the page is
// known to be open and uncovered.
bool StateRaceView::IsFree() const {
    const MenuController* menu = MenuController::Instance();
    const PopUpManager* popups = PopUpManager::Instance();
    const TutorialManager* teacher = TutorialManager::Instance();
    const auto* crates = Owner().GetInChildren<LootBoxPanel>();
    const bool isOpen = menu && menu->GetActiveState() == this;
    const bool isCovered = (popups && popups->PopupsActive) || (teacher && teacher->CurrentStage());
    if (!isOpen || isCovered) return false;
    const bool isCounting = _mainScreen->inspTopPanel->IsCounting() || (crates && crates->IsCounting());
    return !isCounting;
}

// The menu runs the routine, so that the waiting goes on while other pages are open.
void StateRaceView::WhenFree(std::function<void()> present) {
    _mainScreen->GetMenuController()->Start(PresentWhenFree(std::move(present)));
}

// The function is taken by value, so that the routine owns it. The caller has returned long before
// the wait ends, and a reference would then point to nothing.
Routine StateRaceView::PresentWhenFree(std::function<void()> present) {
    co_await NextFrame();  // by then the top panel has heard of the winnings
    co_await Until([this] { return IsFree(); });
    present();
}

// A call that comes while another page is active is dropped, so a second press on a button can't
// open a page over the one just opened.
void StateRaceView::Open(const Ref<StateBase>& state) {
    MenuController& menu = *_mainScreen->GetMenuController();
    if (menu.GetActiveState() == this) menu.SetActiveState(state);
}

void StateRaceView::ShowPassedRivals() {
    const std::vector<std::string> passed = RivalsManager::Instance().TakePassed();
    if (passed.empty()) return;
    // The first rival is named and the others are only counted. One passed rival gives just the
    // name, two add a fixed text for one more, and four add the number 3.
    std::string news = Localization::Translate("Career/Rivals/Passed") + " " + Text::EscapeLine(passed.front());
    if (passed.size() == 2) news += " " + Localization::Translate("Career/Rivals/Passed/One");
    if (passed.size() > 2)
        news += " " + Localization::Translate("Career/Rivals/Passed/More", std::to_string(passed.size() - 1));
    // The condition is asked later, perhaps after this method has returned. It holds its own copy
    // of _mainScreen instead of `this`, and answers no when that is null.
    const auto isRacePageOpen = [screen = _mainScreen] {
        return screen && screen->IsPageOpen(StateMainScreen::RacePage);
    };
    NotificationManager::ShowNews(std::move(news), isRacePageOpen);  // waits until the race page is open
}

// The reward track is asked for only if the league is open, so medals in a closed league never
// count as a reward.
static bool HasMedalReward(const RacingLeague& league) {
    return Leagues::IsOpen(league) && PlayerData::Self->RewardTracks->GetDailyRewardTrack(league.Id).IsClaimable();
}

// A text about a reward that waits in some league, or an empty text when none waits. A league that has just opened
// holds its kit, a crate with what the player needs there. Later, his medals bring him cards.
static std::string WhatLeaguesHold() {
    const std::vector<RacingLeague>& leagues = MasterCatalog::AllLeagues();
    // A kit goes before medal cards. If several leagues have one, the first in the catalogue is
    // named; the text about cards names no league.
    if (const auto opened = std::ranges::find_if(leagues, &Leagues::HasKit); opened != leagues.end())
        return Localization::Translate("Menu/New League", opened->Name());
    return std::ranges::any_of(leagues, HasMedalReward) ? Localization::Translate("Menu/League Cards") : "";
}

void StateRaceView::ShowLeague() {
    const RacingLeague& active = Leagues::OfActiveCar();
    League->Find("Icon")->Get<Image>()->Sprite = active.IconInCard;
    League->Find("Name")->Get<Text>()->Value = active.Name();
    ShowLeagueCrate();
    // Counts leagues, not rewards: a league with both a kit and a medal reward adds 1. A kit in
    // one league and cards in two others make 3.
    const auto holdsReward = [](const RacingLeague& league) {
        return Leagues::HasKit(league) || HasMedalReward(league);
    };
    const auto rewards = std::ranges::count_if(MasterCatalog::AllLeagues(), holdsReward);
    // The search includes inactive objects, so that an indicator that is switched off can still be
    // found when a reward comes.
    League->GetInChildren<NotificationIndicator>(InactiveToo)->Initialize(static_cast<int>(rewards));
}

// What the screen says while no league crate can be won: which other reward waits, or else when the next crate comes.
static std::string InsteadOfCrate(const RacingLeague& league) {
    const std::string waiting = WhatLeaguesHold();
    if (!waiting.empty()) return "<color=accent>" + waiting;
    const std::string untilNextCrate = TimeUtils::GetDuration(TimeUtils::RemainingTime(Leagues::NextCrate(league)));
    return Localization::Translate("General/Terms/New") + " " + TextIcons::Clock + " " + untilNextCrate;
}

// The crate has cards for one car, and only a win in that car brings them.
void StateRaceView::ShowLeagueCrate() {
    const RacingLeague& active = Leagues::OfActiveCar();
    const std::string car = Leagues::CrateCar(active);
    // A reference to the label's own text: the assignments below change what the screen shows.
    std::string& text = League->Find("Crate")->Get<Text>()->Value;
    if (car.empty()) {
        text = InsteadOfCrate(active);
        return;
    }
    // In another car the player wins no cards, so he sees the crate's goal instead of the number
    // of cards.
    const bool isDriven = PlayerData::Self->PlayerBuilds.ActiveCar().Id == car;
    text = isDriven ? Localization::Translate("Career/League/Win For") + " " +
                          ToCountFormat(Leagues::CrateCards(car), "Menu/Shop/Cards")
                    : Leagues::CrateGoal(active);
}

// Passes null for a player without any car; ShowCard then does nothing.
void StateRaceView::OpenCar() { ShowCard(PlayerData::Self->PlayerBuilds.ActiveBuild()->Car, CardInfoTab::Upgrade); }

void StateRaceView::OpenUpgrade() {
    // Worked out anew at the press, not kept from ShowHint, so the page that opens fits the
    // player's present state.
    const CarHint hint = CarHint::Now();
    if (!hint.Card) return OpenLeagues();  // a hint without a card tells of a new league
    ShowCard(hint.Card, hint.Tab);
}

void StateRaceView::ShowCard(const std::shared_ptr<InventoryCardData>& card, CardInfoTab tab) {
    MenuController& menu = *_mainScreen->GetMenuController();
    if (menu.GetActiveState() != this || !card) return;
    // The page gets its card before it becomes active, so that it doesn't open with the card of an
    // earlier visit.
    CarPage->Initialize(card, tab);
    menu.SetActiveState(CarPage);
}

void StateRaceView::OpenCrate(LootBoxType type) {
    MenuController& menu = *_mainScreen->GetMenuController();
    if (menu.GetActiveState() != this) return;
    menu.SetActiveState(menu.LootModule);
    menu.LootModule->InitializeState(type);  // this page is filled only once it is open, unlike others
}

}  // namespace vexa
