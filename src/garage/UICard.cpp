#include "garage/UICard.h"

#include <algorithm>

#include "career/Leagues.h"
#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/widgets/OrvelButton.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "garage/CarRank.h"
#include "garage/CardUpgrade.h"
#include "player/DropGenerator.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<UICard> registered("UICard");
static const RegisterCall<&UICard::OnUpgradeButtonClicked> upgrades("UICard.Upgrade");
static const RegisterCall<&UICard::OnEquipButtonClicked> equips("UICard.Equip");

// The player collects cards of cars, parts and paints. Equal cards are a stack, which has a level: `InventoryCardData`.
// What the catalog says of such a card, like its name and rarity, is a `CardAssetData`. A currency that was won is
// shown by a card, too.

// A template may leave out texts and pictures of a card: then these are simply not shown.
template <class T>
static void SetVisible(const Ref<T>& part, bool visible) {
    if (!part) return;
    if constexpr (std::is_same_v<T, Object>)
        part->SetActive(visible);
    else
        part->Owner().SetActive(visible);
}
static void Write(const Ref<Text>& text, std::string value) {
    if (text) text->Value = std::move(value);
}
static void Draw(const Ref<Image>& image, const Sprite& sprite) {
    if (image) image->Sprite = sprite;
}

// The action may fill this card anew, which replaces the card's action while it still runs. So a copy is called.
static void Do(const std::function<void()>& action) {
    if (const auto kept = action) kept();
}

void UICard::OnCreation() {
    UICollectionItem::OnCreation();
    _button = Owner().Get<OrvelButton>();
    if (inspItemIcon) _carHeight = inspItemIcon->Owner().Get<Rect>()->Size.Y;  // as the template has it
    if (_button) _button->Clicked.Add([this] { Do(_onSelect); });
}

void UICard::OnCreation(const CardAssetData& asset, CardStatus status, std::function<void()> onClick) {
    _stackData = nullptr;
    _onSelect = std::move(onClick);
    SelectCard(false);
    if (_button) _button->Interactable = _onSelect != nullptr;
    SetCardInformation(asset);
    SetCardStatus(status);
    // The bar is shown only with the status PreviewWithAmount, for a car of which the player has no card yet.
    if (inspProgression) inspProgression->SetProgressionInstant(0, 0, InventoryCarData::CardsToUnlock);
}

int UICard::PowerOf(const std::shared_ptr<InventoryCardData>& stack) {
    const PlayerData& player = *PlayerData::Self;
    // A stack that was just won holds only the new cards: the player's whole stack counts.
    const auto owned = player.Inventory.GetCardIfItExists(stack->Id);
    const auto& card = owned ? owned : stack;
    if (const auto car = std::dynamic_pointer_cast<InventoryCarData>(card)) return player.PlayerBuilds.PowerOf(car);
    const auto part = std::dynamic_pointer_cast<InventoryPartData>(card);
    return part ? player.PlayerBuilds.PowerOf(part) : 0;
}

void UICard::OnCreation(const std::shared_ptr<InventoryCardData>& data, CardStatus status,
                        std::function<void()> onClick) {
    _stackData = data;
    _onSelect = std::move(onClick);
    SelectCard(false);
    if (_button) _button->Interactable = _onSelect != nullptr;
    const CardAssetData* asset = data->BaseData();
    if (!asset) return;  // the catalog lacks this card, and the lists leave such cards out
    SetCardInformation(*asset);
    if (const auto* car = dynamic_cast<const InventoryCarData*>(data.get())) Draw(inspItemIcon, car->Picture());
    const int power = PowerOf(data);
    const char* sign = asset->Type == CarPartType::Car ? "" : "+";  // a part adds its power to the car's
    Write(inspCardSpecText, power > 0 ? sign + std::to_string(power) : "");
    SetCardStatus(asset->Type == CarPartType::Cosmetic ? CardStatus::Cosmetic : status);
    Write(inspAmountText, ToUnitAmountFormat(data->Amount));
    SetCardExperience(data->Id, data->Amount);
}

void UICard::OnCreation(const std::shared_ptr<InventoryCardData>& data, std::function<void()> onSelect,
                        std::function<void()> onUpgradeClick, std::function<void()> onEquipClick) {
    _onUpgrade = std::move(onUpgradeClick);
    _onEquip = std::move(onEquipClick);
    OnCreation(data, CardStatus::Owned, std::move(onSelect));
}

void UICard::SelectCard(bool selected) {
    _selected = selected;
    SetVisible(inspSubMenu, selected);
    SetVisible(inspUpgradeButton, selected && _onUpgrade);
    SetVisible(inspEquipButton, selected && _onEquip);
}

void UICard::OnUpgradeButtonClicked() { Do(_onUpgrade); }
void UICard::OnEquipButtonClicked() { Do(_onEquip); }

void UICard::ShowOnlyPicture(const Sprite& picture) {
    _stackData = nullptr;
    _assetData = nullptr;
    _onSelect = nullptr;
    if (_button) _button->Interactable = false;
    for (const Ref<Text>& text : {inspNameText, inspCardSpecText, inspLevelText, inspUnlockReq})
        SetVisible(text, false);
    for (const Ref<Image>& image : {inspRarityStars, inspLeagueIcon, inspItemBackground}) SetVisible(image, false);
    SetVisible(inspProgression, false);
    SetVisible(inspNewTag, false);
    SetVisible(BetterMark, false);
    SetVisible(inspDisabledMask, false);
    Draw(inspItemIcon, picture);
}

void UICard::OnCreation(const CurrencyDrop& currency) {
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    ShowOnlyPicture(sprites.GetCurrencyIconSprite(currency.Id));
    _status = CardStatus::CurrencyGained;
    Draw(inspRarityFrame, currency.Id == Gval::CURRENCY_HARD ? sprites.HardCurrencyBG : sprites.SoftCurrencyBG);
    Write(inspAmountText, ToMoneyFormat(currency.Amount));
    SetVisible(inspAmountText, true);
}

void UICard::OnCreation(const Sprite& image) {
    ShowOnlyPicture(image);
    _status = CardStatus::Preview;
    SetVisible(inspAmountText, false);
}

void UICard::SetCardInformation(const CardAssetData& asset) {
    _assetData = &asset;
    const bool isCosmetic = asset.Type == CarPartType::Cosmetic;
    // Paints and skins have no name in the catalog, only in the translations.
    Write(inspNameText, isCosmetic ? CardText("", Constants::PART_NAME_PATH, asset.Id) : asset.Name());
    SetVisible(inspNameText, true);
    Draw(inspItemIcon, asset.CardIcon);
    SetPictureHeight(asset.Type);
    Draw(inspRarityFrame, isCosmetic ? MasterCatalog::SpriteCatalog().CosmeticsCardBG : asset.Rarity->CardIcon);
    constexpr Color Untinted{};
    if (inspRarityFrame) inspRarityFrame->Tint = isCosmetic ? asset.Rarity->Color : Untinted;
    Draw(inspRarityStars, asset.Rarity->Stars);
    SetVisible(inspRarityStars, true);
    if (inspLevelText) inspLevelText->Tint = asset.Rarity->ColorLighter;
    SetVisible(inspLeagueIcon, asset.League != nullptr);
    SetVisible(inspItemBackground, asset.League != nullptr);
    if (!asset.League) return;
    Draw(inspLeagueIcon, asset.League->IconInCardSmall);
    if (inspItemBackground) inspItemBackground->Tint = asset.League->LeagueColorDefault;
    if (inspCardSpecText) inspCardSpecText->Tint = asset.League->LeagueColorLight;
}

void UICard::SetPictureHeight(CarPartType type) {
    if (!inspItemIcon) return;
    const float ownHeight = type == CarPartType::Cosmetic ? SwatchHeight : PartHeight;
    const bool isAsHighAsCar = type == CarPartType::Car || ownHeight <= 0;
    inspItemIcon->Owner().Get<Rect>()->Size.Y = isAsHighAsCar ? _carHeight : ownHeight;
}

void UICard::SetCardStatus(CardStatus status) {
    _status = status;
    const bool isGain = status == CardStatus::New || status == CardStatus::Gained;
    const bool isHeld = status == CardStatus::Owned || isGain;
    // With `Locked`, the card's league isn't open yet. With `Unlocked` it is, but the player hasn't found the card.
    const bool isNotOwned = status == CardStatus::Unlocked || status == CardStatus::Locked;
    SetVisible(inspDisabledMask, isNotOwned);
    SetVisible(inspNewTag, status == CardStatus::New);
    SetVisible(BetterMark, false);
    SetVisible(inspProgression, isHeld || status == CardStatus::PreviewWithAmount);
    SetVisible(inspLevelText, isHeld);
    SetVisible(inspAmountText, isGain || status == CardStatus::Cosmetic);
    SetVisible(inspUnlockReq, isNotOwned);
    if (status == CardStatus::Locked) Write(inspUnlockReq, Leagues::GoalOf(*_assetData->League));
    if (status == CardStatus::Unlocked) Write(inspUnlockReq, Localization::Translate("General/Terms/Not Owned"));

    // A car can't be driven before the player has enough of its cards. Until then, the garage shows neither its power
    // nor its rank. The card of a gain always shows the power.
    const InventoryCarData* garageCar = nullptr;
    if (status == CardStatus::Owned) garageCar = dynamic_cast<const InventoryCarData*>(_stackData.get());
    const bool lacksCards = garageCar && !garageCar->IsUnlocked();
    SetVisible(inspCardSpecText, isHeld && !lacksCards);
    SetVisible(Rank, garageCar && !lacksCards);
    if (Rank && garageCar) Rank->Show(*garageCar);
}

// A new card shows only the number of its level.
static std::string LevelText(int level, CardStatus status) {
    const std::string number = "<size=150%>" + std::to_string(level) + "</size>";
    return status == CardStatus::New ? number : Localization::Translate("Garage/Card Level", number);
}

void UICard::SetCardExperience(const std::string& cardId, int stackAmount) {
    const auto owned = PlayerData::Self->Inventory.GetCardIfItExists(cardId);
    if (!owned || !inspProgression) return;
    const auto* car = dynamic_cast<const InventoryCarData*>(owned.get());
    const bool lacksCards = car && !car->IsUnlocked();
    const bool saysLocked = lacksCards && _status == CardStatus::Owned;
    Write(inspLevelText,
          saysLocked ? Localization::Translate("General/Terms/Locked") : LevelText(owned->StatLevel, _status));
    if (owned->IsMaxed()) {
        inspProgression->SetMaxedProgression(Localization::Translate("General/Terms/Max"));
        return;
    }

    // Cards that were just won are in the player's stack already. But their bar begins with the cards that he had
    // before. Then UpdateCardAmount adds the new ones.
    const bool isGain = _status == CardStatus::New || _status == CardStatus::Gained;
    const int amount = std::max(0, owned->Amount - (isGain ? stackAmount : 0));
    const int needed = lacksCards ? InventoryCarData::CardsToUnlock
                                  : CardDataCalculator().GetRequiredAmountForNextLevel(owned->StatLevel);
    inspProgression->SetProgressionInstant(InverseLerp(0, static_cast<float>(needed), static_cast<float>(amount)),
                                           amount, needed);
    if (_status != CardStatus::Owned) {
        inspProgression->CheckAndSetMaxedBarEffects();
        return;
    }
    const bool canUpgrade = CardUpgrade::Of(*owned).CanAfford;
    // SetMaxedProgression fills the bar and writes the text on it.
    if (canUpgrade && SaysUpgrade)
        inspProgression->SetMaxedProgression(Localization::Translate("Garage/Buttons/Upgrade"));
    inspProgression->CheckAndSetMaxedBarEffectsWithPrice(canUpgrade);
}

void UICard::UpdateCardAmount() {
    if (!_stackData || !_assetData || !inspProgression || _status == CardStatus::Cosmetic) return;
    const auto owned = PlayerData::Self->Inventory.GetCardIfItExists(_stackData->Id);
    constexpr float seconds = 0.5f;
    if (owned && !owned->IsMaxed()) inspProgression->UpdateProgression(_stackData->Amount, seconds);
}

}  // namespace vexa
