/*
 * Runs the page of one car, selectedCar, where the player can raise its level or make it the car
 * he races with. OnStateActivated puts the car on the garage's stage and calls UpdateUI, which
 * redraws the page from the car's present data. A successful upgrade or selection changes that
 * data first and then calls UpdateUI again, while a refused one ends in Deny, which gives the
 * reason. StatItem remembers the value it showed last, and so can let a stat grow visibly after an
 * upgrade.
 */
#include "garage/CarUpgradeController.h"

#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/widgets/InGameNotificationPanel.h"
#include "core/widgets/LocalizedButton.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/Rarity.h"
#include "garage/CardUpgrade.h"
#include "garage/GarageVehicleInstantiator.h"
#include "player/PlayerWalletManager.h"
#include "player/record/PlayerData.h"
#include "player/services/ServicesController.h"

namespace vexa {

static const RegisterComponent<StatItem> registeredItem("StatItem");
static const RegisterComponent<CarUpgradeController> registered("CarUpgradeController");
static const RegisterCall<&CarUpgradeController::Close> closes("CarUpgradeController.Close");
static const RegisterCall<&CarUpgradeController::OnCarUpgrade> upgrades("CarUpgradeController.OnCarUpgrade");
static const RegisterCall<&CarUpgradeController::OnCarSelect> selects("CarUpgradeController.OnCarSelect");

void StatItem::Show(int value, int next) {
    static constexpr float FullBar = 450;
    // A negative _shown means that there is no earlier value to count from. Then, and when the
    // value falls or stays, the new one is set without animation.
    const bool grows = _shown >= 0 && value > _shown;
    // A tween still running would go on writing to the same text and bar, over the values set
    // below.
    Tween::KillAll(&Owner(), true);
    if (grows) {
        CountText(*Value, _shown, value, 0.5f).SetTarget(&Owner());
        engine::Fill(*Fill, static_cast<float>(value) / FullBar, 0.5f).SetTarget(&Owner());
        PunchScale(Value->Owner(), {0.25f, 0.25f, 0}, 0.5f, 4, 0.4f).SetTarget(&Owner());
    } else {
        Value->Value = std::to_string(value);
        Fill->FillAmount = static_cast<float>(value) / FullBar;
    }
    _shown = value;
    // The second bar gets the whole next value, not the gain. With 180 now and 198 next, Fill goes
    // to 0.4, GainFill to 0.44, and the text says "+18".
    GainFill->FillAmount = static_cast<float>(next) / FullBar;
    Gain->Value = next > value ? "+" + std::to_string(next - value) : "";
}

// selectedCar must be set before the state starts, as it is used without a check. EndState takes
// back the close view that is switched on here.
void CarUpgradeController::OnStateActivated() {
    StateWithView::OnStateActivated();
    if (auto* stage = GarageVehicleInstantiator::Instance()) {
        stage->Initialize(*selectedCar);
        stage->LookClosely(true);
    }
    UpdateUI();
}

void CarUpgradeController::EndState() {
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->LookClosely(false);
    StateWithView::EndState();
}

// Compares pointers, so a copy of the same car wouldn't count as selected.
bool CarUpgradeController::IsSelected() const {
    return PlayerData::Self->PlayerBuilds.ActiveBuild()->Car == selectedCar;
}

void CarUpgradeController::UpdateUI() {
    const InventoryCarData& car = *selectedCar;
    const CarValues& values = *car.BaseCarValues();
    const CardUpgrade step = CardUpgrade::Of(car);
    carNameText->Value = values.Name();
    carDescriptionText->Value = values.Description();
    levelText->Value = std::to_string(car.StatLevel);
    const CardDataCalculator calculator;
    powerLevelText->Value =
        Localization::Translate("General/Terms/Power") + " " + std::to_string(calculator.CalculateCardSpec(&car));
    RarityImage->Sprite = values.Rarity->Stars;

    const AttributeData now = InventoryCarData::GetCarAttributes(car);
    // At the last level both sets are equal, so no level beyond it is asked for and the stats show
    // no gain.
    const AttributeData next = step.IsMaxed ? now : InventoryCarData::GetCarAttributes(car, car.StatLevel + 1);
    inspBuildSpeed->Show(now.Speed, next.Speed);
    inspBuildAcceleration->Show(now.Acceleration, next.Acceleration);
    inspBuildHandling->Show(now.Handling, next.Handling);
    inspBuildBoost->Show(now.Boost, next.Boost);

    // RequiredAmount is used as a divisor only below the last level. With 30 of 50 cards the bar
    // stands at 0.6. With 70 of 50 it stops at 1, but the text still gets both real numbers.
    if (step.IsMaxed)
        cardAmountBar->SetMaxedProgression(Localization::Translate("General/Terms/Max"));
    else
        cardAmountBar->SetProgressionInstant(
            Clamp01(static_cast<float>(car.Amount) / static_cast<float>(step.RequiredAmount)), car.Amount,
            step.RequiredAmount);
    upgradeButton->Owner().SetActive(!step.IsMaxed);
    // The colour is only a hint. OnCarUpgrade decides for itself, and answers a tap that comes too
    // early with what is missing.
    upgradeButton->ChangeColor(step.CanAfford ? ButtonColorScheme::Confirm : ButtonColorScheme::Disabled);
    upgradeButton->SetLocalizedText(Localization::Translate("Garage/Buttons/Upgrade") + "  " +
                                    ToMoneyFormat(step.Price) + " <sprite=0>");
    selectButton->ChangeColor(IsSelected() ? ButtonColorScheme::Disabled : ButtonColorScheme::Warning);
    selectButton->SetLocalizedText(
        Localization::Translate(IsSelected() ? "Garage/Buttons/Selected" : "Garage/Buttons/Select"));
}

void CarUpgradeController::OnCarUpgrade() {
    // Taken before LevelUp, so that on a refusal it describes the step that the player asked for.
    const CardUpgrade step = CardUpgrade::Of(*selectedCar);
    if (!CardUpgrade::LevelUp(*selectedCar)) {
        // Missing cards are named before missing coins when both are short. Having 12 of 20 cards
        // gives 8, and having 400 coins for a price of 1000 gives 600.
        const int missing =
            step.HasCards ? step.Price - PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_SOFT).Amount
                          : step.RequiredAmount - selectedCar->Amount;
        return Deny(*upgradeButton,
                    ToMoneyFormat(missing) + " " +
                        Localization::Translate(step.HasCards ? "Garage/Missing Coins" : "Garage/Missing Cards"));
    }
    SoundManager::PlayUISound("UI_main_levelup");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    PunchScale(levelText->Owner(), {0.5f, 0.5f, 0}, 0.6f, 5, 0.4f).SetTarget(levelText);
    // The stat items still remember the values from before the upgrade, so this call makes them
    // count up to the new ones.
    UpdateUI();
}

// It races from now on: it takes the place of the first car, and of its parts those that its league allows.
void CarUpgradeController::OnCarSelect() {
    // For the car that already races, the button just leaves the page.
    if (IsSelected()) return Close();
    if (!selectedCar->IsUnlocked())
        return Deny(*selectButton, std::to_string(InventoryCarData::CardsToUnlock - selectedCar->Amount) + " " +
                                       Localization::Translate("Garage/Missing Cards"));
    PlayerBuilds& builds = PlayerData::Self->PlayerBuilds;
    // An empty list first receives the active build, so that the car set below lands in the
    // player's record and is saved with it.
    if (builds.PlayerCarBuilds.empty()) builds.PlayerCarBuilds.push_back(builds.ActiveBuild());
    builds.ActiveBuild()->Car = selectedCar;
    // Has to follow the change of car, since the new car's league decides which parts may stay or
    // be put in.
    builds.ActiveBuild()->FillSlots(PlayerData::Self->Inventory.CarPartDatas);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    SoundManager::PlayUISound("UI_main_car_unlock");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    UpdateUI();
}

// Expects a reason that is already translated, because the callers join a number to it. A shake
// still running is ended first, so that quick taps don't pile up several on one button.
void CarUpgradeController::Deny(Component& button, const std::string& reason) {
    SoundManager::PlayUISound("UI_main_btn_denied");
    Tween::KillAll(&button, true);
    PunchPosition(button.Owner(), {10, 0, 0}, 0.4f, 8, 1).SetTarget(&button);
    if (auto* notices = InGameNotificationPanel::Instance()) notices->ShowNonTranslatedNotification(reason);
}

}  // namespace vexa
