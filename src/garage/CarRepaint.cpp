/*
 * Lets the player try skins and paints on a car and changes the car only when he buys the look.
 * The constructor stores what the car wears as _before and starts _current as a copy, which
 * SetNewCustomization then alters. The cost is worked out anew from _current, _before and _factory
 * whenever it is needed, so putting a slot back frees its card without any bookkeeping.
 */
#include "garage/CarRepaint.h"

#include "core/values/Gval.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/SplatMapManager.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"
#include "vehicle/body/CarPaint.h"

namespace vexa {

CarCustomization CarCustomization::FromFactory(const CarValues& car) {
    // GetSplatMap gives "TEX_" and the id of the skin.
    static constexpr std::size_t Prefix = std::string_view("TEX_").size();
    const CustomizationCatalog& catalog = MasterCatalog::CustomizationCatalog();
    // The skin "TEX_flames" becomes "flames". A name shorter than the prefix would make substr
    // throw.
    return {{CarPaint::GetSplatMap(car).substr(Prefix), catalog.FindColorIdWithColor(car.CarColorRed),
             catalog.FindColorIdWithColor(car.CarColorGreen), catalog.FindColorIdWithColor(car.CarColorBlue)}};
}

CarCustomization CarCustomization::Of(const InventoryCarData& car) {
    const CarValues* values = car.BaseCarValues();
    if (!values) return {};
    // Starts from the factory look and overrides only what the catalogs know, so an unknown id
    // falls back to the factory's.
    CarCustomization look = FromFactory(*values);
    if (SplatMapManager::Instance().IsSplatMap(car.SplatMapId)) look.Ids[SkinSlot] = car.SplatMapId;
    // ColorIds may hold fewer than three entries. Colour i goes to slot i + 1, as slot 0 is the
    // skin.
    for (std::size_t i = 0; i < 3 && i < car.ColorIds.size(); ++i)
        if (MasterCatalog::CustomizationCatalog().FindColor(car.ColorIds[i])) look.Ids[i + 1] = car.ColorIds[i];
    return look;
}

// _current can copy _before only because the class declares _before first.
CarRepaint::CarRepaint(std::shared_ptr<InventoryCarData> car)
    : _car(std::move(car)), _before(CarCustomization::Of(*_car)), _current(_before) {
    if (const CarValues* values = _car->BaseCarValues()) _factory = CarCustomization::FromFactory(*values);
}

// Works on a copy of the car that wears the paints now tried, so the real car stays untouched.
// "car-x" becomes "worn-x".
Sprite CarRepaint::PictureIn(const std::string& skin) const {
    InventoryCarData tried(*_car);
    tried.SplatMapId = skin;
    tried.ColorIds.assign(_current.Ids.begin() + 1, _current.Ids.end());
    // Each picture of a car, "car-...", also exists as a square, "worn-...".
    return "worn-" + tried.Picture().substr(std::string_view("car-").size());
}

std::vector<std::string> CarRepaint::GetChangedItems() const {
    std::vector<std::string> ids;
    for (std::size_t slot = 0; slot < _current.Ids.size(); ++slot)
        if (IsChanged(slot)) ids.push_back(_current.Ids[slot]);
    return ids;
}

// The same paint in two slots is listed twice, and so costs two cards.
std::vector<std::string> CarRepaint::CardsToSpend() const {
    std::vector<std::string> ids;
    for (std::size_t slot = 0; slot < _current.Ids.size(); ++slot)
        if (IsChanged(slot) && _current.Ids[slot] != _factory.Ids[slot]) ids.push_back(_current.Ids[slot]);
    return ids;
}

static InventoryCustomizationData* FindOwned(const std::string& id) {
    for (const auto& stack : PlayerData::Self->Inventory.CustomizationDatas)
        if (stack->Id == id) return stack.get();
    return nullptr;
}

// With two cards of a paint and that paint newly tried in two channels, none is left, and a third
// channel is refused.
int CarRepaint::ItemCards(const std::string& id) const {
    const InventoryCustomizationData* stack = FindOwned(id);
    int free = stack ? stack->Amount : 0;
    for (const std::string& used : CardsToSpend())
        if (used == id) --free;
    return free;
}

bool CarRepaint::SetNewCustomization(std::size_t slot, const std::string& id) {
    if (id == _current.Ids[slot]) return true;  // already tried on: this needs no further card
    const bool isFree = id == _before.Ids[slot] || id == _factory.Ids[slot];
    if (!isFree && ItemCards(id) <= 0) return false;
    _current.Ids[slot] = id;
    return true;
}

bool CarRepaint::BuyCustomization() {
    if (!IsChanged()) return false;
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    if (!wallet.CanAfford(Gval::CURRENCY_SOFT, Gval::customizationCost)) return false;
    if (Gval::customizationCost > 0)
        wallet.DecrementBy(Gval::CURRENCY_SOFT, Gval::customizationCost, SaveLater, "customization", _car->Id);
    // Has to run while _before still holds the old look, since CardsToSpend compares with it. The
    // same goes for IsChanged in the loop below.
    for (const std::string& id : CardsToSpend())
        if (InventoryCustomizationData* stack = FindOwned(id)) --stack->Amount;
    std::vector<std::string>& colors = _car->GetColorIds();  // always three, unlike ColorIds
    for (std::size_t slot = 0; slot < _current.Ids.size(); ++slot) {
        std::string& worn = slot == CarCustomization::SkinSlot ? _car->SplatMapId : colors[slot - 1];
        if (IsChanged(slot)) worn = _current.Ids[slot];
    }
    // Makes the bought look the new starting point, so buying again at once returns false and
    // costs nothing.
    _before = _current;
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    return true;
}

}  // namespace vexa
