#include "garage/StateCardInfo.h"

#include <algorithm>

#include "career/Leagues.h"
#include "core/popups/Deny.h"
#include "core/ports/Shop.h"
#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/widgets/LocalizedButton.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/RacingLeague.h"
#include "gamedata/Rarity.h"
#include "garage/BuildManager.h"
#include "garage/CarRank.h"
#include "garage/CardInfoPanelBodySkin.h"
#include "garage/CardUpgrade.h"
#include "garage/Fitting.h"
#include "garage/GarageVehicleInstantiator.h"
#include "garage/StatItem.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "progression/PlayerProgressionManager.h"
#include "vehicle/drive/BoostFill.h"

namespace vexa {

static const RegisterComponent<CardInfoTabButton> registeredTab("CardInfoTabButton");
static const RegisterComponent<StateCardInfo> registered("StateCardInfo");
static const RegisterCall<&StateCardInfo::OnBackPressed> closes("StateCardInfo.Back");
static const RegisterCall<&StateCardInfo::OnBuyButtonPressed> buys("StateCardInfo.Buy");
static const RegisterCall<&StateCardInfo::OnSelect> selects("StateCardInfo.Select");

void StateCardInfo::OnCreated() {
    StateWithView::OnCreated();
    for (CardInfoTabButton* tab : Owner().GetAllInChildren<CardInfoTabButton>(true))
        tab->Owner().Get<Button>()->Clicked.Add([this, tab] { SetTab(tab->Tab); });
    BuildPanel->OnCardUpgradeClicked = [this](const auto& card) {
        if (card == _card) return SetTab(CardInfoTab::Upgrade);
        const auto car = _card;
        Initialize(card);
        _openedFrom = car;
        ShowCard();
    };
}

void StateCardInfo::Initialize(std::shared_ptr<InventoryCardData> cardItem, CardInfoTab paramTab) {
    _card = std::move(cardItem);
    _openedFrom = nullptr;
    _tab = paramTab;
}

void StateCardInfo::OnStateActivated() {
    StateWithView::OnStateActivated();
    ShowCard();
}

void StateCardInfo::OnBackPressed() {
    if (_tab == CardInfoTab::Build && BuildPanel->HidePartsCollection()) return;
    if (!_openedFrom) return EndState();
    Initialize(_openedFrom, CardInfoTab::Build);
    ShowCard();
}

void StateCardInfo::EndState() {
    inspCustomizationPanel->SetDefaultCustomizations();
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->LookClosely(false);
    StateWithView::EndState();
}

bool StateCardInfo::IsSelected() const {
    const auto build = PlayerData::Self->PlayerBuilds.ActiveBuild();
    return build->Car == _card || std::ranges::find(build->Parts, _card) != build->Parts.end();
}

// A car that is still to be found can be looked at, and nothing else.
bool StateCardInfo::IsFound() const { return PlayerData::Self->Inventory.HasCard(_card->Id); }

void StateCardInfo::ShowCard() {
    const CardAssetData& asset = *_card->BaseData();
    if (auto* stage = GarageVehicleInstantiator::Instance()) {
        if (const auto car = Car())
            stage->Initialize(*car);
        else
            stage->Initialize(asset);
    }
    inspItemNameLabel->Value = asset.Name();
    inspItemDescLabel->Value = asset.Description();
    const auto* car = dynamic_cast<const CarValues*>(&asset);
    if (car && BoostFill::Of(car->Class).Type == NosType::DriftNoS)
        inspItemDescLabel->Value += " <color=#FFE27D>" + Localization::Translate("Tutorial/Boost/Slides");
    inspRarityIcon->Sprite = asset.Rarity->Stars;
    inspRarityLabel->Value = asset.Rarity->Name();
    inspRarityLabel->Tint = asset.Rarity->ColorLighter;
    inspLeagueIcon->Sprite = asset.League->IconInCard;
    LeagueName->Value = asset.League->Name();
    LeagueName->Tint = asset.League->LeagueColorLight;
    Rect& stars = *inspRarityIcon->Owner().Get<Rect>();
    const Vector2 drawn = inspRarityIcon->PreferredSize();
    stars.Size.X = stars.Size.Y * drawn.X / std::max(1.0f, drawn.Y);
    for (const auto& item : {inspSpeedStatItem, inspAccelerationStatItem, inspHandlingStatItem, inspBoostStatItem})
        item->Clear();
    Rank->Owner().SetActive(Car() && IsFound());
    if (Car()) Rank->Show(*Car());
    UpdateCardInformation();
    SetTab(_tab);
}

void StateCardInfo::SetTab(CardInfoTab paramTab) {
    if (_tab == CardInfoTab::Customization && paramTab != _tab) inspCustomizationPanel->SetDefaultCustomizations();
    _tab = paramTab;
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->LookClosely(true);
    for (CardInfoTabButton* tab : Owner().GetAllInChildren<CardInfoTabButton>(true)) {
        tab->Owner().SetActive(Car() && IsFound() && (tab->Tab != CardInfoTab::Build || IsSelected()));
        tab->Panel->SetActive(tab->Tab == _tab);
        tab->Mark->SetEnabled(tab->Tab == _tab);
    }
    BuildPanel->ShowBetterParts();
    // Elsewhere the car needs the room.
    inspItemDescLabel->Owner().Parent()->SetActive(_tab == CardInfoTab::Upgrade);
    if (_tab == CardInfoTab::Customization) inspCustomizationPanel->Initialize(Car());
    if (_tab == CardInfoTab::Build) BuildPanel->InitializeBuild();
}

void StateCardInfo::ShowAttributes(bool showIncrease) {
    const CardAssetData& asset = *_card->BaseData();
    const auto show = [&](StatItem& item, int value) {
        if (Car()) return item.UpdateItem(value, _card->StatLevel, showIncrease);
        item.UpdatePartItem(value, _card->StatLevel, showIncrease);
    };
    show(*inspSpeedStatItem, asset.Speed);
    show(*inspAccelerationStatItem, asset.Acceleration);
    show(*inspHandlingStatItem, asset.Handling);
    show(*inspBoostStatItem, asset.Boost);
}

void StateCardInfo::UpdateCardInformation() {
    const CardUpgrade step = CardUpgrade::Of(*_card);
    inspLevelLabel->Value = std::to_string(_card->StatLevel);
    inspSpecLabel->Value =
        Car() ? Localization::Translate("General/Terms/Power") + " " +
                    std::to_string(PlayerData::Self->PlayerBuilds.PowerOf(Car()))
              : Localization::Translate("Card/Type/Name/" +
                                        std::string(CarPartTypeNames[static_cast<int>(_card->BaseData()->Type)]));
    ShowAttributes(!step.IsMaxed);

    const bool isLocked = Car() && !Car()->IsUnlocked();
    CardsLabel->Value = Localization::Translate(isLocked ? "Garage/Cards To Drive" : "Garage/Cards");
    const int experience = PlayerProgressionManager::Instance().CalculatePlayerExperienceGained(
        _card->BaseData()->RarityId(), _card->StatLevel + 1);
    inspPlayerExpGainAmountLabel->Value = step.IsMaxed || isLocked ? "" : "+" + std::to_string(experience) + " XP";
    const int needed = isLocked ? InventoryCarData::CardsToUnlock : step.RequiredAmount;
    if (step.IsMaxed)
        inspCardAmountProgress->SetMaxedProgression(Localization::Translate("General/Terms/Max"));
    else
        inspCardAmountProgress->SetProgressionInstant(
            Clamp01(static_cast<float>(_card->Amount) / static_cast<float>(needed)), _card->Amount, needed);
    inspCardAmountProgress->CheckAndSetMaxedBarEffects();
    inspStatUpgradeButton->Interactable = !step.IsMaxed;
    inspStatUpgradeButton->ChangeColor(step.CanAfford ? ButtonColorScheme::Confirm : ButtonColorScheme::Disabled);
    inspStatUpgradeButton->SetLocalizedText(step.IsMaxed ? Localization::Translate("Garage/Buttons/Maxed")
                                                         : Localization::Translate("Garage/Buttons/Upgrade") + "  " +
                                                               ToMoneyFormat(step.Price) + " <sprite=0>");
    const bool isOpen = IsFound() && (!Car() || Car()->IsUnlocked()) && !IsSelected();
    selectButton->ChangeColor(isOpen ? ButtonColorScheme::Warning : ButtonColorScheme::Disabled);
    selectButton->SetLocalizedText(
        Localization::Translate(!IsFound()     ? "General/Terms/Not Owned"
                                : Car()        ? IsSelected() ? "Garage/Buttons/Selected" : "Garage/Buttons/Select"
                                : IsSelected() ? "Garage/Buttons/Fitted"
                                               : "Garage/Buttons/Fit"));
}

void StateCardInfo::OnBuyButtonPressed() {
    const CardUpgrade step = CardUpgrade::Of(*_card);
    if (!CardUpgrade::LevelUp(*_card)) {
        const int missing =
            step.HasCards ? step.Price - PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_SOFT).Amount
                          : step.RequiredAmount - _card->Amount;
        const Ref<StateCardInfo> self = this;
        const auto again = [self] {
            if (self) self->OnBuyButtonPressed();
        };
        if (Ask<Shop>().OfferMissing(step.HasCards ? MissingResourceType::Coin : MissingResourceType::Card, missing,
                                     step.HasCards ? step.Price : step.RequiredAmount, again))
            return;
        return Deny(inspStatUpgradeButton->Owner(),
                    ToMoneyFormat(missing) + " " +
                        Localization::Translate(step.HasCards ? "Garage/Missing Coins" : "Garage/Missing Cards"));
    }
    SoundManager::PlayUISound("UI_main_levelup");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    PunchScale(inspLevelLabel->Owner(), {0.5f, 0.5f, 0}, 0.6f, 5, 0.4f).SetTarget(inspLevelLabel);
    UpdateCardInformation();
}

void StateCardInfo::OnSelect() {
    if (IsSelected()) return OnBackPressed();
    if (const auto car = Car())
        SelectCar(car);
    else
        SelectPart(std::dynamic_pointer_cast<InventoryPartData>(_card));
}

void StateCardInfo::SelectCar(const std::shared_ptr<InventoryCarData>& car) {
    const RacingLeague& league = *car->BaseData()->League;
    if (!Leagues::IsOpen(league))
        return Deny(selectButton->Owner(), Localization::Translate("Garage/Closed League") + " " + league.Name());
    if (!ChooseCar(car))
        return Deny(selectButton->Owner(), std::to_string(InventoryCarData::CardsToUnlock - car->Amount) + " " +
                                               Localization::Translate("Garage/Missing Cards"));
    SoundManager::PlayUISound("UI_main_car_unlock");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    UpdateCardInformation();
    SetTab(_tab);
}

void StateCardInfo::SelectPart(const std::shared_ptr<InventoryPartData>& part) {
    if (!FitPart(part))
        return Deny(selectButton->Owner(),
                    Localization::Translate("Garage/Other League") + " " + part->BaseData()->League->Name());
    SoundManager::PlayUISound("UI_main_car_unlock");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    UpdateCardInformation();
}

}  // namespace vexa
