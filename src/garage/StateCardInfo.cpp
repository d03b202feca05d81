#include "garage/StateCardInfo.h"

#include <algorithm>

#include "career/Leagues.h"
#include "core/popups/Deny.h"
#include "core/ports/Shop.h"
#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/widgets/LocalizedButton.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/RacingLeague.h"
#include "gamedata/Rarity.h"
#include "garage/BuildManager.h"
#include "garage/CarRank.h"
#include "garage/CardInfoPanelBodySkin.h"
#include "garage/CardUpgrade.h"
#include "garage/Fitting.h"
#include "garage/GarageVehicleInstantiator.h"
#include "garage/MakerEmblem.h"
#include "garage/RacePower.h"
#include "garage/StatItem.h"
#include "player/DropGenerator.h"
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
static const RegisterCall<&StateCardInfo::OnFind> finds("StateCardInfo.Find");

void StateCardInfo::OnCreated() {
    StateFullView::OnCreated();
    for (CardInfoTabButton* tab : Owner().GetAllInChildren<CardInfoTabButton>(InactiveToo))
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
    StateFullView::OnStateActivated();
    returnStraightToHomeScreen = false;
    ShowCard();
}

void StateCardInfo::OnChildStateEnded(StateBase& childState) {
    StateFullView::OnChildStateEnded(childState);
    ShowCard();
}

void StateCardInfo::OnBackPressed() {
    SoundManager::PlayUISound("UI_main_btn_back");
    if (_tab == CardInfoTab::Build && BuildPanel->HidePartsCollection()) return;
    if (!_openedFrom) return EndState();
    Initialize(_openedFrom, CardInfoTab::Build);
    ShowCard();
}

void StateCardInfo::EndState() {
    inspCustomizationPanel->SetDefaultCustomizations();
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->LookClosely(false);
    StateFullView::EndState();
}

bool StateCardInfo::IsSelected() const {
    const auto part = std::dynamic_pointer_cast<InventoryPartData>(_card);
    return part ? IsFitted(*part) : PlayerData::Self->PlayerBuilds.ActiveBuild()->Car == _card;
}

// False for a card that is still to be found. The player can look at it, and do nothing else.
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
    inspManufacturerIcon->Show(&asset);
    inspLeagueIcon->Sprite = asset.League->IconInCard;
    LeagueName->Value = asset.League->Name();
    LeagueName->Tint = asset.League->LeagueColorLight;
    ShowDescription();
    ShowRarityAndRank();
    for (const auto& item : {inspSpeedStatItem, inspAccelerationStatItem, inspHandlingStatItem, inspBoostStatItem})
        item->Clear();
    SetTab(_tab);
}

void StateCardInfo::ShowDescription() {
    const CardAssetData& asset = *_card->BaseData();
    inspItemDescLabel->Value = asset.Description();
    const auto* car = dynamic_cast<const CarValues*>(&asset);
    if (car && BoostFill::Of(car->Class).Type == NosType::DriftNoS)
        inspItemDescLabel->Value += "\n<color=#FFE27D>" + Localization::Translate("Tutorial/Boost/Slides");
    // How long a challenge still lends the car power; empty for other cars.
    const std::string lentFor = Car() ? LentFor(*Car()) : "";
    Challenge->Owner().Parent()->SetActive(!lentFor.empty());
    if (!lentFor.empty())
        Challenge->Value = Localization::Translate(
            "Garage/Lent", LentShare(*Car()) + " " + Localization::Translate("Garage/Lent For", lentFor));
}

// The stars, the rarity's name and a car's rank share one line.
void StateCardInfo::ShowRarityAndRank() {
    const CardAssetData& asset = *_card->BaseData();
    inspRarityIcon->Sprite = asset.Rarity->Stars;
    inspRarityLabel->Value = asset.Rarity->Name();
    if (!Car()) inspRarityLabel->Value += "  ·  " + asset.TypeName();
    inspRarityLabel->Tint = asset.Rarity->ColorLighter;
    Rect& stars = *inspRarityIcon->Owner().Get<Rect>();
    const Vector2 drawn = inspRarityIcon->PreferredSize();
    stars.Size.X = stars.Size.Y * drawn.X / std::max(1.0f, drawn.Y);
    Rank->Owner().SetActive(Car() && IsFound());
    if (Car()) Rank->Show(*Car());
    Rect& rarity = *inspRarityLabel->Owner().Get<Rect>();
    const float end = Rank->Owner().IsActive() ? Rank->Owner().Get<Rect>()->Position.X
                                               : inspItemNameLabel->Owner().Get<Rect>()->Size.X;
    // The rarity's name hangs on the stars: its place counts from their right edge.
    rarity.Size.X = end - stars.Position.X - stars.Size.X - rarity.Position.X;
}

void StateCardInfo::SetTab(CardInfoTab paramTab) {
    if (_tab == CardInfoTab::Customization && paramTab != _tab) inspCustomizationPanel->SetDefaultCustomizations();
    _tab = paramTab;
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->LookClosely(true);
    for (CardInfoTabButton* tab : Owner().GetAllInChildren<CardInfoTabButton>(InactiveToo)) {
        tab->Owner().SetActive(Car() && IsFound() && (tab->Tab != CardInfoTab::Build || IsSelected()));
        tab->Panel->SetActive(tab->Tab == _tab);
        tab->Mark->SetEnabled(tab->Tab == _tab);
    }
    UpdateCardInformation();
    BuildPanel->ShowBetterParts();
    // The description shows only on the first tab: on the others the car needs the room.
    inspItemDescLabel->Owner().Parent()->SetActive(_tab == CardInfoTab::Upgrade);
    if (_tab == CardInfoTab::Customization) inspCustomizationPanel->Initialize(Car());
    if (_tab == CardInfoTab::Build) BuildPanel->InitializeBuild();
}

AttributeData StateCardInfo::AttributesAt(int level) const {
    if (!Car()) return CardDataCalculator().CalculateAttributes(*_card->BaseData(), level);
    return PlayerData::Self->PlayerBuilds.With(AtLevel(*Car(), level)).GetBuildAttributes();
}

int StateCardInfo::PowerAt(int level) const {
    const PlayerBuilds& builds = PlayerData::Self->PlayerBuilds;
    const auto part = std::dynamic_pointer_cast<InventoryPartData>(_card);
    return part ? builds.PowerOf(AtLevel(*part, level)) : builds.PowerOf(AtLevel(*Car(), level));
}

int StateCardInfo::LevelInReach() const { return _card->StatLevel + (CardUpgrade::Of(*_card).CanAfford ? 1 : 0); }

void StateCardInfo::ShowAttributes() {
    const AttributeData now = AttributesAt(_card->StatLevel);
    const AttributeData next = AttributesAt(LevelInReach());
    const auto show = [this](StatItem& item, int value, int effect) {
        Car() ? item.UpdateItem(value, effect) : item.UpdatePartItem(value, effect);
    };
    show(*inspSpeedStatItem, now.Speed, next.Speed - now.Speed);
    show(*inspAccelerationStatItem, now.Acceleration, next.Acceleration - now.Acceleration);
    show(*inspHandlingStatItem, now.Handling, next.Handling - now.Handling);
    show(*inspBoostStatItem, now.Boost, next.Boost - now.Boost);
}

void StateCardInfo::ShowPower(std::int64_t power) {
    inspSpecLabel->Value = Localization::Translate("General/Terms/Power") + (Car() ? " " : " +") +
                           std::to_string(power) + PowerChange(PowerAt(LevelInReach()) - PowerAt(_card->StatLevel));
}

void StateCardInfo::CelebrateLevel(int powerBefore) {
    SoundManager::PlayUISound("UI_main_levelup");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    PunchScale(inspLevelLabel->Owner(), {0.5f, 0.5f, 0}, 0.6f, 5, 0.4f).SetTarget(inspLevelLabel);
    const int power = PowerAt(_card->StatLevel);
    Tween::Count(powerBefore, power, 1, [this](std::int64_t now) { ShowPower(now); }).SetTarget(inspSpecLabel);

    Gain->Value = "<size=60%><color=#FFF1DC>" + Localization::Translate("General/Terms/Level") + " " +
                  std::to_string(_card->StatLevel) + "</color></size>\n" +
                  Localization::Translate("General/Terms/Power") + " +" + std::to_string(power - powerBefore);
    Object& gain = Gain->Owner();
    Tween::KillAll(&gain, Tween::ToTheEnd);  // an earlier gain disappears at once
    gain.SetActive(true);
    Gain->Tint.A = 1;
    Scale(gain, 1, 0.35f).From(0.4f).SetEase(Ease::OutBack).SetTarget(&gain);
    Fade(*Gain.Get(), 0, 0.3f).SetDelay(1.4f).SetTarget(&gain).OnComplete([&gain] { gain.SetActive(false); });
}

bool StateCardInfo::WaitsForLeague() const {
    const RacingLeague& league = *_card->BaseData()->League;
    return IsLocked() && league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked &&
           !Leagues::IsOpen(league);
}

std::string StateCardInfo::WhereCardsAre() const {
    if (WaitsForLeague()) return Localization::Translate("Garage/League Opens", _card->BaseData()->League->Name());
    const bool isUsable = IsFound() && !IsLocked();
    const ChestAssetData* chest = isUsable ? nullptr : DropGenerator::SimplestChestWith(*_card->BaseData());
    return chest ? Localization::Translate("Garage/Cards To Drive", chest->Name())
                 : Localization::Translate("Garage/Cards");
}

void StateCardInfo::UpdateCardInformation() {
    const CardUpgrade step = CardUpgrade::Of(*_card);
    inspLevelLabel->Value = std::to_string(_card->StatLevel);
    Tween::KillAll(inspSpecLabel);  // CelebrateLevel may still count
    ShowPower(PowerAt(_card->StatLevel));
    ShowAttributes();
    ShowProgress(step);
    ShowButtons(step);
}

// What the player has of the cards for the next level, or of the trophies for the car's league.
void StateCardInfo::ShowProgress(const CardUpgrade& step) {
    CardsLabel->Value = step.IsMaxed ? "" : WhereCardsAre();
    const int experience = PlayerProgressionManager::Instance().CalculatePlayerExperienceGained(
        _card->BaseData()->RarityId(), _card->StatLevel + 1);
    inspPlayerExpGainAmountLabel->Value =
        step.IsMaxed || IsLocked()
            ? ""
            : "+" + std::to_string(experience) + " " + Localization::Translate("General/Terms/Experience");
    const bool waitsForLeague = WaitsForLeague();
    const int have = waitsForLeague ? PlayerData::Self->Progression.CareerTrophies : _card->Amount;
    const int needed = waitsForLeague ? _card->BaseData()->League->UnlockTrophyRequirement
                       : IsLocked()   ? InventoryCarData::CardsToUnlock
                                      : step.RequiredAmount;
    if (step.IsMaxed)
        inspCardAmountProgress->SetMaxedProgression(Localization::Translate("General/Terms/Max"));
    else
        inspCardAmountProgress->SetProgressionInstant(Clamp01(static_cast<float>(have) / static_cast<float>(needed)),
                                                      have, needed);
    inspCardAmountProgress->CheckAndSetMaxedBarEffects();
    // Enough cards colour the bar. With enough coins for the level it shines, too.
    inspCardAmountProgress->ToggleMaxBarEffect(step.CanAfford);
}

void StateCardInfo::ShowButtons(const CardUpgrade& step) {
    const bool isUsable = IsFound() && !IsLocked();
    inspStatUpgradeButton->Owner().SetActive(isUsable);
    inspStatUpgradeButton->Interactable = !step.IsMaxed;
    // Without enough cards or coins the button stays bright: it then leads to where they can be had.
    inspStatUpgradeButton->ChangeColor(step.IsMaxed ? ButtonColorScheme::Disabled : ButtonColorScheme::Confirm);
    inspStatUpgradeButton->SetLocalizedText(step.IsMaxed ? Localization::Translate("Garage/Buttons/Maxed")
                                                         : Localization::Translate("Garage/Buttons/Upgrade") + "  " +
                                                               ToMoneyFormat(step.Price) + " " + TextIcons::Coin);
    FindButton->Owner().SetActive(!isUsable);
    FindButton->SetLocalizedText(Localization::Translate(WaitsForLeague() ? "Menu/Race" : "Garage/Buttons/Find"));
    Chosen->Owner().Parent()->SetActive(IsSelected());
    Chosen->Value = Localization::Translate(Car() ? "Garage/Buttons/Selected" : "Garage/Buttons/Fitted");
    selectButton->Owner().SetActive(isUsable && !IsSelected());
    selectButton->ChangeColor(ButtonColorScheme::Warning);
    selectButton->SetLocalizedText(Localization::Translate(Car() ? "Garage/Buttons/Select" : "Garage/Buttons/Fit"));
}

void StateCardInfo::OnBuyButtonPressed() {
    const CardUpgrade step = CardUpgrade::Of(*_card);
    const int powerBefore = PowerAt(_card->StatLevel);
    if (!CardUpgrade::LevelUp(*_card)) {
        const bool lacksCoins = step.HasCards;  // with enough cards, only coins can be missing
        const int needed = lacksCoins ? step.Price : step.RequiredAmount;
        const int have =
            lacksCoins ? PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_SOFT).Amount : _card->Amount;
        const Ref<StateCardInfo> self = this;
        const auto again = [self] {
            if (self) self->OnBuyButtonPressed();
        };
        if (Ask<Shop>().OfferMissing(lacksCoins ? MissingResourceType::Coin : MissingResourceType::Card, needed - have,
                                     needed, again))
            return;
        return Deny(inspStatUpgradeButton->Owner(),
                    ToCountFormat(needed - have, lacksCoins ? "Garage/Missing Coins" : "Garage/Missing Cards"));
    }
    UpdateCardInformation();
    CelebrateLevel(powerBefore);
}

void StateCardInfo::OnFind() {
    if (!WaitsForLeague()) return Ask<Shop>().ShowOffers();
    returnStraightToHomeScreen = true;
    EndState();
}

void StateCardInfo::OnSelect() {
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
        return Deny(selectButton->Owner(),
                    ToCountFormat(InventoryCarData::CardsToUnlock - car->Amount, "Garage/Missing Cards"));
    SoundManager::PlayUISound("UI_main_car_unlock");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    returnStraightToHomeScreen = true;
    EndState();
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
