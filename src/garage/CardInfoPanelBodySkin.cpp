#include "garage/CardInfoPanelBodySkin.h"

#include <algorithm>

#include "core/popups/Deny.h"
#include "core/sound/SoundManager.h"
#include "core/values/Constants.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SplatMapManager.h"
#include "garage/CosmeticItem.h"
#include "garage/GarageVehicleInstantiator.h"
#include "garage/PopupCosmeticConfirmation.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<BodySkinSetupSlot> registeredSkinSlot("BodySkinSetupSlot");
static const RegisterComponent<CardInfoPanelBodySkin> registered("CardInfoPanelBodySkin");
static const RegisterCall<&CardInfoPanelBodySkin::OnBuyButtonPressed> buysSkin("CardInfoPanelBodySkin.Buy");

void CardInfoPanelBodySkin::Initialize(std::shared_ptr<InventoryCarData> car) {
    _repaint.emplace(std::move(car));
    Scroller->Bind = [this](Object& row, int index) { ShowItem(row, index); };
    for (BodySkinSetupSlot* slot : Owner().GetAllInChildren<BodySkinSetupSlot>(InactiveToo))
        slot->Owner().Get<Button>()->Clicked.Replace([this, slot] { OnSlotPressed(slot->Slot); });
    ShowSlot(CarCustomization::SkinSlot);
}

// Takes off what the player has tried on and not bought.
void CardInfoPanelBodySkin::SetDefaultCustomizations() {
    if (!_repaint || !_repaint->IsChanged()) return;
    _repaint->SetDefaultCustomizations();
    Refresh();
}

// A tap on the chosen slot takes off what is tried there. A tap on another slot chooses that slot.
void CardInfoPanelBodySkin::OnSlotPressed(int slot) {
    if (static_cast<std::size_t>(slot) != _slot) return ShowSlot(slot);
    _repaint->SetDefaultCosmetic(_slot);
    Refresh();
}

void CardInfoPanelBodySkin::ShowSlot(int slot) {
    _slot = static_cast<std::size_t>(slot);
    _items.clear();
    const bool isSkin = slot == CarCustomization::SkinSlot;
    const std::string& factoryItem = _repaint->FromFactory().Ids[_slot];
    // Leaves out the item with which this car came, because that is put in front of all others afterwards. Also leaves
    // out paints that only come with a car from the factory: there are no cards for them.
    const auto add = [&](const CarCustomizationAssetData& item) {
        if (!item.IsFactory && item.Id != factoryItem) _items.push_back(item.Id);
    };
    if (isSkin)
        for (const auto& [id, skin] : SplatMapManager::Instance().SplatMapAssetBundle) add(skin);
    else
        for (const ColorAssetData& color : MasterCatalog::CustomizationCatalog().AllColors) add(color);
    std::ranges::stable_partition(
        _items, [](const std::string& id) { return PlayerData::Self->Inventory.HasCustomization(id); });
    _items.insert(_items.begin(), factoryItem);
    Scroller->KindOf = [isSkin](int) { return isSkin ? 1 : 0; };  // skins have larger cards than paints
    Scroller->Columns = isSkin ? 3 : 4;
    Scroller->Reset(static_cast<int>(_items.size()));
    Refresh();
}

void CardInfoPanelBodySkin::ShowItem(Object& row, int index) {
    const std::string& id = _items[static_cast<std::size_t>(index)];
    const std::string noAuthoredName;  // the names of skins and paints stand only in the translations
    // Test scripts tap the row by its name.
    row.Name = index == 0 ? "Factory" : CardText(noAuthoredName, Constants::PART_NAME_PATH, id);
    auto& item = *row.Get<CosmeticItem>();
    const bool isSkin = _slot == CarCustomization::SkinSlot, isWorn = _repaint->Current().Ids[_slot] == id;
    const auto choose = [this, id] { SetNewCustomization(id); };
    if (index == 0)
        item.OnCreationFree(id, isWorn, choose);
    else
        item.OnCreation(id, _repaint->ItemCards(id), isWorn, choose);
    if (isSkin) item.inspIcon->Sprite = _repaint->PictureIn(id);
}

void CardInfoPanelBodySkin::SetNewCustomization(const std::string& id) {
    const bool isTriedOn = _repaint->SetNewCustomization(_slot, id);
    if (!isTriedOn) return Deny(Localization::Translate("Menu/Garage/Where"));  // the player has no card left for it
    Refresh();
}

void CardInfoPanelBodySkin::Refresh() {
    const CarCustomization& look = _repaint->Current();
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Wear(look.Look());
    for (BodySkinSetupSlot* slot : Owner().GetAllInChildren<BodySkinSetupSlot>(InactiveToo)) {
        const auto index = static_cast<std::size_t>(slot->Slot);
        if (index == CarCustomization::SkinSlot) {
            slot->Icon->Sprite = _repaint->PictureIn(look.Ids[index]);
        } else {
            // Never null, because a car wears only paints that are in the catalog.
            const ColorAssetData* paint = MasterCatalog::CustomizationCatalog().GetCustomization(look.Ids[index]);
            slot->Icon->Tint = PaintInSun(paint->Color);
        }
        slot->CancelIcon->SetActive(_repaint->IsChanged(index));
        slot->Frame->SetEnabled(index == _slot);
    }
    SlotName->Value = Localization::Translate("Garage/Paint/Slot " + std::to_string(_slot));
    Scroller->RefreshVisible();
    BuyButton->ChangeColor(_repaint->IsChanged() ? ButtonColorScheme::Confirm : ButtonColorScheme::Disabled);
}

void CardInfoPanelBodySkin::OnBuyButtonPressed() {
    if (!_repaint->IsChanged()) return;
    PopupCosmeticConfirmationContent question;
    question.MaskClosesPopup = true;
    const std::vector<std::string> spent = _repaint->CardsToSpend();
    // Every skin and paint costs a card, except those that the car came with. So a change without cards only brings
    // these back.
    const bool isBackToFactory = spent.empty();
    question.ItemIds = isBackToFactory ? _repaint->GetChangedItems() : spent;
    question.Message = Localization::Translate(isBackToFactory ? "Garage/Paint/Factory" : "Popup/General/Are You Sure");
    question.Car = _repaint->PictureIn(_repaint->Current().Ids[CarCustomization::SkinSlot]);
    question.ConfirmationAction = [this] { BuyCustomization(); };
    ShowPopupCosmeticConfirmation(std::move(question));
}

void CardInfoPanelBodySkin::BuyCustomization() {
    if (!_repaint->BuyCustomization()) return Deny(Localization::Translate("Menu/Shop/Not Enough"));
    SoundManager::PlayUISound("UI_main_car_unlock");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    ShowSlot(static_cast<int>(_slot));
}

}  // namespace vexa
