#include "garage/CarRepaint.h"

#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"
#include "vehicle/body/CarPaint.h"

namespace vexa {

static std::array<Color, 3> OwnColors(const CarValues& car) {
    return {car.CarColorRed, car.CarColorGreen, car.CarColorBlue};
}

CarCustomization CarCustomization::Of(const InventoryCarData& car) {
    CarCustomization look;
    const CarValues* values = car.BaseCarValues();
    if (!values) return look;
    static constexpr std::size_t Prefix = 4;  // of a texture: "TEX_"
    look.Ids[SkinSlot] = car.SplatMapId.empty() ? CarPaint::GetSplatMap(*values).substr(Prefix) : car.SplatMapId;
    const std::array<Color, 3> own = OwnColors(*values);
    for (std::size_t i = 0; i < 3; ++i) {
        const bool isChosen = i < car.ColorIds.size() && !car.ColorIds[i].empty();
        look.Ids[i + 1] =
            isChosen ? car.ColorIds[i] : MasterCatalog::CustomizationCatalog().FindColorIdWithColor(own[i]);
    }
    return look;
}

CarRepaint::CarRepaint(std::shared_ptr<InventoryCarData> car)
    : _car(std::move(car)), _before(CarCustomization::Of(*_car)), _current(_before) {}

Color CarRepaint::ColorOf(std::size_t slot, const std::string& id) const {
    for (const ColorAssetData& color : MasterCatalog::CustomizationCatalog().AllColors)
        if (color.Id == id) return color.Color;
    return OwnColors(*_car->BaseCarValues())[slot - 1];
}

Sprite CarRepaint::PictureIn(const std::string& skin) const {
    InventoryCarData tried(*_car);
    tried.SplatMapId = skin;
    tried.ColorIds.assign(_current.Ids.begin() + 1, _current.Ids.end());
    return "worn-" + tried.Picture().substr(std::string_view("car-").size());
}

std::vector<std::string> CarRepaint::GetChangedItems() const {
    std::vector<std::string> ids;
    for (std::size_t slot = 0; slot < _current.Ids.size(); ++slot)
        if (IsChanged(slot)) ids.push_back(_current.Ids[slot]);
    return ids;
}

static InventoryCustomizationData* FindOwned(const std::string& id) {
    for (const auto& stack : PlayerData::Self->Inventory.CustomizationDatas)
        if (stack->Id == id) return stack.get();
    return nullptr;
}

int CarRepaint::ItemCards(const std::string& id) const {
    const InventoryCustomizationData* stack = FindOwned(id);
    int free = stack ? stack->Amount : 0;
    for (const std::string& used : GetChangedItems())
        if (used == id) --free;
    return free;
}

bool CarRepaint::SetNewCustomization(std::size_t slot, const std::string& id) {
    // What the car wears already takes no card.
    if (id != _before.Ids[slot] && ItemCards(id) <= 0) return false;
    _current.Ids[slot] = id;
    return true;
}

bool CarRepaint::BuyCustomization() {
    if (!IsChanged()) return false;
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    if (!wallet.CanAfford(Gval::CURRENCY_SOFT, Gval::customizationCost)) return false;
    if (Gval::customizationCost > 0)
        wallet.DecrementBy(Gval::CURRENCY_SOFT, Gval::customizationCost, false, "customization", _car->Id);
    for (const std::string& id : GetChangedItems())
        if (InventoryCustomizationData* stack = FindOwned(id)) --stack->Amount;
    std::vector<std::string>& colors = _car->GetColorIds();
    for (std::size_t slot = 0; slot < _current.Ids.size(); ++slot)
        if (IsChanged(slot))
            (slot == CarCustomization::SkinSlot ? _car->SplatMapId : colors[slot - 1]) = _current.Ids[slot];
    _before = _current;
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return true;
}

}  // namespace vexa
