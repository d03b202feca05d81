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

// The page shows a car or a part. The player collects its cards, and has found it when he has the first one. A part is
// usable from then on. A car is locked, and can't be driven, until he has ten of its cards. Further cards raise the
// level, together with coins.
//
// Some leagues open only when the player has enough trophies, and he can't drive their cars before. While a league is
// closed, the page of a locked car from that league asks for the missing trophies, and not for cards.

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
    // BuildPanel shows a car and its fitted parts. The player can touch the car or a part there, to see its level.
    BuildPanel->OnCardUpgradeClicked = [this](const auto& touched) {
        const auto car = _card;
        if (touched == car) return SetTab(CardInfoTab::Upgrade);
        Initialize(touched);  // clears _openedFrom
        _openedFrom = car;
        ShowCard();
    };
}

void StateCardInfo::Initialize(std::shared_ptr<InventoryCardData> cardItem, CardInfoTab paramTab) {
    _card = std::move(cardItem);
    _openedFrom = nullptr;
    _shownSince = Time::Now();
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
    // The player has opened this part from the page of a car. He goes back to the car.
    Initialize(_openedFrom, CardInfoTab::Build);
    ShowCard();
}

void StateCardInfo::EndState() {
    inspCustomizationPanel->SetDefaultCustomizations();  // takes off what was tried on and not bought
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->LookClosely(false);
    StateFullView::EndState();
}

bool StateCardInfo::IsSelected() const {
    const auto part = std::dynamic_pointer_cast<InventoryPartData>(_card);
    return part ? IsFitted(*part) : PlayerData::Self->PlayerBuilds.ActiveBuild()->Car == _card;
}

bool StateCardInfo::IsFound() const { return PlayerData::Self->Inventory.HasCard(_card->Id); }

bool StateCardInfo::WaitsForLeague() const {
    const RacingLeague& league = *_card->BaseData()->League;
    const bool opensByTrophies = league.LeagueAvailability == LeagueAvailability::CareerTrophyLocked;
    return IsLocked() && opensByTrophies && !Leagues::IsOpen(league);
}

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
    ShowChallenge();
    ShowRarityAndRank();
    for (const auto& item : {inspSpeedStatItem, inspAccelerationStatItem, inspHandlingStatItem, inspBoostStatItem})
        item->Clear();  // the bars go to the card's values at once, without an animation
    SetTab(_tab);
}

void StateCardInfo::ShowDescription() {
    const CardAssetData& asset = *_card->BaseData();
    inspItemDescLabel->Value = asset.Description();
    const auto* car = dynamic_cast<const CarValues*>(&asset);
    const bool fillsBoostByDrifting = car && BoostFill::Of(car->Class).Type == NosType::DriftNoS;
    if (fillsBoostByDrifting)
        inspItemDescLabel->Value += "\n<color=#FFE27D>" + Localization::Translate("Tutorial/Boost/Slides");
}

// While a car's challenge runs, it lends the car some power. One line says how much, and for how long.
void StateCardInfo::ShowChallenge() {
    const std::string timeLeft = Car() ? LentFor(*Car()) : "";  // empty when no challenge runs for this car
    Challenge->Owner().Parent()->SetActive(!timeLeft.empty());
    if (timeLeft.empty()) return;
    const std::string bonus = LentShare(*Car()) + " " + Localization::Translate("Garage/Lent For", timeLeft);
    Challenge->Value = Localization::Translate("Garage/Lent", bonus);
}

// One line holds the stars of the rarity, its name, and at its end a car's rank.
void StateCardInfo::ShowRarityAndRank() {
    const CardAssetData& asset = *_card->BaseData();
    inspRarityIcon->Sprite = asset.Rarity->Stars;
    inspRarityLabel->Value = asset.Rarity->Name();
    if (!Car()) inspRarityLabel->Value += "  ·  " + asset.TypeName();
    inspRarityLabel->Tint = asset.Rarity->ColorLighter;
    const bool hasRank = Car() && IsFound();
    Rank->Owner().SetActive(hasRank);
    if (Car()) Rank->Show(*Car());

    // The stars are as wide as their picture. The name gets the room from there to the rank, or to the end of the line.
    Rect& stars = *inspRarityIcon->Owner().Get<Rect>();
    const Vector2 picture = inspRarityIcon->PreferredSize();
    stars.Size.X = stars.Size.Y * picture.X / std::max(1.0f, picture.Y);
    const float lineEnd = inspItemNameLabel->Owner().Get<Rect>()->Size.X;  // the card's name above has a whole line
    const float end = hasRank ? Rank->Owner().Get<Rect>()->Position.X : lineEnd;
    Rect& name = *inspRarityLabel->Owner().Get<Rect>();
    // The name's Position is relative to the right end of the stars.
    name.Size.X = end - stars.Position.X - stars.Size.X - name.Position.X;
}

void StateCardInfo::SetTab(CardInfoTab paramTab) {
    const bool leavesPaint = _tab == CardInfoTab::Customization && paramTab != _tab;
    if (leavesPaint) inspCustomizationPanel->SetDefaultCustomizations();
    _tab = paramTab;
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->LookClosely(true);
    for (CardInfoTabButton* tab : Owner().GetAllInChildren<CardInfoTabButton>(InactiveToo)) {
        const bool isOffered = Car() && IsFound() && (tab->Tab != CardInfoTab::Build || IsSelected());
        tab->Owner().SetActive(isOffered);
        tab->Panel->SetActive(tab->Tab == _tab);
        tab->Mark->SetEnabled(tab->Tab == _tab);
    }
    UpdateCardInformation();
    BuildPanel->ShowBetterParts();  // on every tab, because the badge of the build tab counts them
    // The description shows only on the first tab: on the others the car needs the room.
    inspItemDescLabel->Owner().Parent()->SetActive(_tab == CardInfoTab::Upgrade);
    if (_tab == CardInfoTab::Customization) inspCustomizationPanel->Initialize(Car());
    if (_tab == CardInfoTab::Build) BuildPanel->InitializeBuild();
}

void StateCardInfo::UpdateCardInformation() {
    const CardUpgrade step = CardUpgrade::Of(*_card);
    inspLevelLabel->Value = std::to_string(_card->StatLevel);
    Tween::KillAll(inspSpecLabel);  // CelebrateLevel may still be counting up the power in this label
    ShowPower(PowerAt(_card->StatLevel));
    ShowAttributes();
    ShowProgress(step);
    ShowButtons(step);
}

int StateCardInfo::PowerAt(int level) const {
    const PlayerBuilds& builds = PlayerData::Self->PlayerBuilds;
    const auto part = std::dynamic_pointer_cast<InventoryPartData>(_card);
    return part ? builds.PowerOf(AtLevel(*part, level)) : builds.PowerOf(AtLevel(*Car(), level));
}

AttributeData StateCardInfo::AttributesAt(int level) const {
    if (!Car()) return CardDataCalculator().CalculateAttributes(*_card->BaseData(), level);
    return PlayerData::Self->PlayerBuilds.With(AtLevel(*Car(), level)).GetBuildAttributes();
}

int StateCardInfo::LevelInReach() const { return _card->StatLevel + (CardUpgrade::Of(*_card).CanAfford ? 1 : 0); }

void StateCardInfo::ShowPower(std::int64_t power) {
    const int change = PowerAt(LevelInReach()) - PowerAt(_card->StatLevel);
    const char* sign = Car() ? " " : " +";  // a part adds its power to that of its car
    inspSpecLabel->Value =
        Localization::Translate("General/Terms/Power") + sign + std::to_string(power) + PowerChange(change);
}

void StateCardInfo::ShowAttributes() {
    const AttributeData now = AttributesAt(_card->StatLevel);
    const AttributeData next = AttributesAt(LevelInReach());
    const auto show = [this](StatItem& item, int value, int valueNext) {
        if (Car())
            item.UpdateCarItem(value, valueNext - value);
        else
            item.UpdatePartItem(value, valueNext - value);
    };
    show(*inspSpeedStatItem, now.Speed, next.Speed);
    show(*inspAccelerationStatItem, now.Acceleration, next.Acceleration);
    show(*inspHandlingStatItem, now.Handling, next.Handling);
    show(*inspBoostStatItem, now.Boost, next.Boost);
}

// The bar shows what the player has for the next step, and what he needs: trophies to open the league, cards to drive
// the car, or cards for the next level.
void StateCardInfo::ShowProgress(const CardUpgrade& step) {
    CardsLabel->Value = step.IsMaxed ? "" : TitleOfProgress();
    inspPlayerExpGainAmountLabel->Value = "";
    if (!step.IsMaxed && !IsLocked()) {
        const int experience = PlayerProgressionManager::Instance().CalculatePlayerExperienceGained(
            _card->BaseData()->RarityId(), _card->StatLevel + 1);
        inspPlayerExpGainAmountLabel->Value =
            "+" + std::to_string(experience) + " " + Localization::Translate("General/Terms/Experience");
    }

    const auto showBar = [this](int have, int needed) {
        const float share = Clamp01(static_cast<float>(have) / static_cast<float>(needed));
        inspCardAmountProgress->SetProgressionInstant(share, have, needed);
    };
    if (step.IsMaxed)
        inspCardAmountProgress->SetMaxedProgression(Localization::Translate("General/Terms/Max"));
    else if (WaitsForLeague())
        showBar(PlayerData::Self->Progression.CareerTrophies, _card->BaseData()->League->UnlockTrophyRequirement);
    else if (IsLocked())
        showBar(_card->Amount, InventoryCarData::CardsToUnlock);
    else
        showBar(_card->Amount, step.RequiredAmount);
    // A full bar gets another colour. It shines only when there are coins for the level, too.
    inspCardAmountProgress->CheckAndSetMaxedBarEffects();
    inspCardAmountProgress->ToggleMaxBarEffect(step.CanAfford);
}

std::string StateCardInfo::TitleOfProgress() const {
    const CardAssetData& asset = *_card->BaseData();
    if (WaitsForLeague()) return Localization::Translate("Garage/League Opens", asset.League->Name());
    const ChestAssetData* chest = IsUsable() ? nullptr : DropGenerator::SimplestChestWith(asset);
    // Despite its key, this text fits a part, too: it only says where to find the cards.
    if (chest) return Localization::Translate("Garage/Cards To Drive", chest->Name());
    return Localization::Translate("Garage/Cards");
}

void StateCardInfo::ShowButtons(const CardUpgrade& step) {
    inspStatUpgradeButton->Owner().SetActive(IsUsable());
    inspStatUpgradeButton->Interactable = !step.IsMaxed;
    if (step.IsMaxed) {
        inspStatUpgradeButton->ChangeColor(ButtonColorScheme::Disabled);
        inspStatUpgradeButton->SetLocalizedText(Localization::Translate("Garage/Buttons/Maxed"));
    } else {
        // Without enough cards or coins the button stays bright, too: it then leads to where they can be had.
        inspStatUpgradeButton->ChangeColor(ButtonColorScheme::Confirm);
        inspStatUpgradeButton->SetLocalizedText(Localization::Translate("Garage/Buttons/Upgrade") + "  " +
                                                ToMoneyFormat(step.Price) + " " + TextIcons::Coin);
    }
    FindButton->Owner().SetActive(!IsUsable());
    FindButton->SetLocalizedText(Localization::Translate(WaitsForLeague() ? "Menu/Race" : "Garage/Buttons/Find"));
    Chosen->Owner().Parent()->SetActive(IsSelected());
    Chosen->Value = Localization::Translate(Car() ? "Garage/Buttons/Selected" : "Garage/Buttons/Fitted");
    selectButton->Owner().SetActive(IsUsable() && !IsSelected());
    selectButton->ChangeColor(ButtonColorScheme::Warning);
    selectButton->SetLocalizedText(Localization::Translate(Car() ? "Garage/Buttons/Select" : "Garage/Buttons/Fit"));
}

void StateCardInfo::OnBuyButtonPressed() {
    constexpr double DoubleTap = 0.4;  // seconds in which a second tap is no wish for another level
    if (Time::Now() < _shownSince + DoubleTap) return;
    const int powerBefore = PowerAt(_card->StatLevel);
    if (!CardUpgrade::LevelUp(*_card)) return OfferMissing();
    _shownSince = Time::Now();
    UpdateCardInformation();
    CelebrateLevel(powerBefore);
}

void StateCardInfo::OfferMissing() {
    const CardUpgrade step = CardUpgrade::Of(*_card);
    const bool lacksCoins = step.HasCards;  // with enough cards, only coins can be missing
    const int needed = lacksCoins ? step.Price : step.RequiredAmount;
    const int have =
        lacksCoins ? PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_SOFT).Amount : _card->Amount;
    const Ref<StateCardInfo> self = this;
    const auto buyAgain = [self] {
        if (self) self->OnBuyButtonPressed();
    };
    const MissingResourceType type = lacksCoins ? MissingResourceType::Coin : MissingResourceType::Card;
    if (Ask<Shop>().OfferMissing(type, needed - have, needed, buyAgain)) return;
    Deny(inspStatUpgradeButton->Owner(),
         ToCountFormat(needed - have, lacksCoins ? "Garage/Missing Coins" : "Garage/Missing Cards"));
}

void StateCardInfo::CelebrateLevel(int powerBefore) {
    SoundManager::PlayUISound("UI_main_levelup");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    PunchScale(inspLevelLabel->Owner(), {0.5f, 0.5f, 0}, 0.6f, 5, 0.4f).SetTarget(inspLevelLabel);
    const int power = PowerAt(_card->StatLevel);
    Tween::Count(powerBefore, power, 1, [this](std::int64_t now) { ShowPower(now); }).SetTarget(inspSpecLabel);

    // For a moment, the new level and the power that it has brought stand on the page in large letters.
    const std::string level = Localization::Translate("General/Terms/Level") + " " + std::to_string(_card->StatLevel);
    const std::string gained =
        Localization::Translate("General/Terms/Power") + " +" + std::to_string(power - powerBefore);
    Gain->Value = "<size=60%><color=#FFF1DC>" + level + "</color></size>\n" + gained;
    Object& gain = Gain->Owner();
    Tween::KillAll(&gain, Tween::ToTheEnd);  // an earlier gain disappears at once
    gain.SetActive(true);
    Gain->Tint.A = 1;
    Scale(gain, 1, 0.35f).From(0.4f).SetEase(Ease::OutBack).SetTarget(&gain);
    Fade(*Gain.Get(), 0, 0.3f).SetDelay(1.4f).SetTarget(&gain).OnComplete([&gain] { gain.SetActive(false); });
}

void StateCardInfo::OnFind() {
    if (!WaitsForLeague()) return Ask<Shop>().ShowOffers();
    returnStraightToHomeScreen = true;  // to the races, which bring trophies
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
    const bool isChosen = ChooseCar(car);
    if (!isChosen)  // the league is open, so the car must be locked
        return Deny(selectButton->Owner(),
                    ToCountFormat(InventoryCarData::CardsToUnlock - car->Amount, "Garage/Missing Cards"));
    SoundManager::PlayUISound("UI_main_car_unlock");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    returnStraightToHomeScreen = true;
    EndState();
}

void StateCardInfo::SelectPart(const std::shared_ptr<InventoryPartData>& part) {
    const bool isFitted = FitPart(part);
    if (!isFitted)  // the player has no car yet in the part's league
        return Deny(selectButton->Owner(),
                    Localization::Translate("Garage/Other League") + " " + part->BaseData()->League->Name());
    SoundManager::PlayUISound("UI_main_car_unlock");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    UpdateCardInformation();
}

}  // namespace vexa
