/*
 * Fills the build panel from the player's active build and lets him swap its parts.
 * InitializeBuild has to run before a slot can be tapped, since it sets _currentBuild and the
 * handlers. A tap then leads through OnSlotCardClicked to OfferParts, which fills _items, and
 * ShowItem draws a row from its index in that list. Choose only previews a part, while
 * AddPartToBuild hands it to FitPart and, on success, closes the collection. ShowSlots and
 * UpdateBuildInformation redraw from the shared state, so that state must be changed before they
 * are called.
 */
#include "garage/BuildManager.h"

#include <algorithm>

#include "core/sound/SoundManager.h"
#include "core/widgets/NotificationIndicator.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Button.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "garage/Fitting.h"
#include "garage/GarageVehicleInstantiator.h"
#include "garage/RacePower.h"
#include "garage/StatItem.h"
#include "garage/UICard.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<BuildSlot> registeredSlot("BuildSlot");
static const RegisterComponent<BuildManager> registered("BuildManager");
static const RegisterCall<&BuildManager::CloseCollection> closesCollection("BuildManager.CloseCollection");

// Null means an empty slot. The car has a field of its own, so only the other kinds are searched
// for in Parts. A part without base data matches no kind.
static std::shared_ptr<InventoryCardData> FittedIn(const CarPartBuild& build, CarPartType type) {
    if (type == CarPartType::Car) return build.Car;
    const auto found = std::ranges::find_if(
        build.Parts, [type](const auto& part) { return part->BaseData() && part->BaseData()->Type == type; });
    return found == build.Parts.end() ? nullptr : *found;
}

// The badge counts parts, but a slot is marked once however many wait for it: two engines and one
// other part give a badge of 3 and two marked slots.
void BuildManager::ShowBetterParts() {
    const auto better = BetterParts();
    BetterPartsBadge->Initialize(static_cast<int>(better.size()));
    for (BuildSlot* slot : Owner().GetAllInChildren<BuildSlot>(InactiveToo))
        slot->Better->SetActive(
            std::ranges::any_of(better, [slot](const auto& each) { return each->BaseData()->Type == slot->Type; }));
}

void BuildManager::InitializeBuild() {
    _currentBuild = PlayerData::Self->PlayerBuilds.ActiveBuild();
    PartScroller->Bind = [this](Object& row, int index) { ShowItem(row, index); };
    // The handlers are replaced because this runs each time the panel opens. With two handlers on
    // a button, one tap would select the slot and at once deselect it.
    for (BuildSlot* slot : Owner().GetAllInChildren<BuildSlot>(InactiveToo))
        slot->Owner().Get<Button>()->Clicked.Replace([this, slot] { OnSlotCardClicked(slot->Type); });
    for (const auto& item : {inspBuildSpeed, inspBuildAcceleration, inspBuildHandling, inspBuildBoost}) item->Clear();
    // Puts the collection away at once, without the slide of HidePartsCollection. The flag has to
    // agree with that, or ShowPartsCollection would return early at the next tap.
    _partCollectionVisible = false;
    _selectedSlot.reset();
    PartsCollection->Owner().SetActive(false);
    ShowSlots();
    UpdateBuildInformation();
}

void BuildManager::ShowSlots() {
    ShowBetterParts();
    for (BuildSlot* slot : Owner().GetAllInChildren<BuildSlot>(InactiveToo)) {
        const auto card = FittedIn(*_currentBuild, slot->Type);
        // An empty _selectedSlot equals no type, so after a reset no slot is marked.
        const bool isSelected = slot->Type == _selectedSlot;
        slot->Card->Owner().SetActive(card != nullptr);
        slot->Empty->SetActive(!card);
        slot->Chosen->SetActive(isSelected);
        if (!card) continue;
        slot->Card->OnCreation(card, /*onSelect=*/{}, [this, card] { OnCardUpgradeClicked(card); },
                               /*onEquipClick=*/{});
        // SelectCard shows the "Upgrade" button. The car's slot can't be tapped, and always has this button.
        slot->Card->SelectCard(isSelected || slot->Type == CarPartType::Car);
    }
}

void BuildManager::OnSlotCardClicked(CarPartType type) {
    if (_selectedSlot == type)
        _selectedSlot.reset();  // but its parts stay on offer
    else
        _selectedSlot = type;
    // Does nothing while the collection is up, so a tap on another slot only exchanges the cards
    // in it.
    ShowPartsCollection();
    OfferParts(type);
}

// The player's parts that could be fitted instead of the present one. The strongest stands first.
std::vector<BuildManager::Item> BuildManager::OwnedItems(CarPartType type) const {
    std::vector<Item> owned;
    const auto fitted = FittedIn(*_currentBuild, type);
    // Leagues are compared by pointer, so a part belongs here only if it refers to the same league
    // object as the car. The build must have a car with base data, as neither is checked.
    const RacingLeague* league = _currentBuild->Car->BaseData()->League;
    for (const auto& part : PlayerData::Self->Inventory.CarPartDatas)
        if (const CardAssetData* card = part->BaseData(); card && card->Type == type && card->League == league)
            owned.push_back({card, part});
    // Compares ids rather than pointers, so the fitted card is left out even if the inventory
    // holds it as another object.
    if (fitted) std::erase_if(owned, [&](const Item& item) { return item.Card->Id == fitted->Id; });
    std::ranges::stable_sort(owned, std::greater(), [](const Item& item) { return UICard::PowerOf(item.Owned); });
    return owned;
}

// The parts that the player lacks, in the order in which he can find them. Parts with equal UnlockTrophies stand in the
// reverse order of the catalog.
std::vector<BuildManager::Item> BuildManager::MissingItems(CarPartType type) const {
    std::vector<Item> missing;
    const RacingLeague* league = _currentBuild->Car->BaseData()->League;
    for (const CarPartAssetData* card : MasterCatalog::AllParts())
        if (card->Type == type && card->League == league && !PlayerData::Self->Inventory.HasCard(card->Id))
            missing.push_back({card, nullptr});
    // Has to come before the sort, which is stable and so keeps this reversed order among equals.
    // A catalog of A (100 trophies), B (50), C (100) becomes C, B, A and then B, C, A.
    std::ranges::reverse(missing);
    std::ranges::stable_sort(missing, {}, [](const Item& item) { return item.Card->UnlockTrophies; });
    return missing;
}

void BuildManager::OfferParts(CarPartType type) {
    // _chosen is an index into _items, so it means nothing once the list is replaced.
    _chosen = -1;
    _items = OwnedItems(type);
    const std::vector<Item> missing = MissingItems(type);
    // Owned cards come first: with two owned and five missing, rows 0 and 1 can be chosen and rows
    // 2 to 6 only looked at.
    _items.insert(_items.end(), missing.begin(), missing.end());
    // Must follow the filling of _items, because ShowItem reads the list without a check of the
    // index.
    PartScroller->Reset(static_cast<int>(_items.size()));
    inspRPTipText->Value =
        Localization::Translate("Card/Type/Description/" + std::string(CarPartTypeNames[static_cast<int>(type)]));
    ShowSlots();
    UpdateBuildInformation();
}

void BuildManager::ShowItem(Object& row, int index) {
    const Item& item = _items[static_cast<std::size_t>(index)];
    auto& card = *row.Get<UICard>();
    row.Name = item.Card->Name();
    if (!item.Owned) {
        constexpr CardStatus stillToFind = CardStatus::Unlocked;  // the player has none yet, but can find one
        card.OnCreation(*item.Card, stillToFind);
        return;
    }
    // This handler keeps only the index and is right only as long as _items stays the same. The
    // two below hold the part itself, which also keeps it alive.
    const auto choose = [this, index] { Choose(index); };
    const auto upgrade = [this, part = item.Owned] { OnCardUpgradeClicked(part); };
    const auto fit = [this, part = item.Owned] { AddPartToBuild(part); };
    card.OnCreation(item.Owned, choose, upgrade, fit);
    card.SelectCard(index == _chosen);
}

void BuildManager::Choose(int index) {
    _chosen = _chosen == index ? -1 : index;  // a second tap lets go of the part
    PartScroller->RefreshVisible();
    // Only owned cards get Choose as a handler, so a chosen item has a part. Null, after a second
    // tap, brings back the plain figures. The test for -1 must come before the list is indexed.
    UpdateBuildInformation(_chosen < 0 ? nullptr : _items[static_cast<std::size_t>(_chosen)].Owned);
}

void BuildManager::AddPartToBuild(const std::shared_ptr<InventoryPartData>& part) {
    // While the player hasn't raced in this league yet, the panel shows him the league's default build, and no part can
    // be fitted.
    if (!FitPart(part)) return;
    SoundManager::PlayUISound("UI_main_car_unlock");
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->Celebrate();
    // Redraws the slots and the stats as well, so it has to wait until FitPart has succeeded.
    HidePartsCollection();
    for (const BuildSlot* slot : Owner().GetAllInChildren<BuildSlot>())
        if (slot->Type == part->BaseData()->Type)
            PunchScale(slot->Owner(), {0.2f, 0.2f, 0}, 0.5f, /*vibrato=*/4, /*elasticity=*/0.4f)
                .SetTarget(&slot->Owner());
}

void BuildManager::UpdateBuildInformation(const std::shared_ptr<InventoryPartData>& candidate) {
    const AttributeData values = _currentBuild->GetBuildAttributes();
    // The candidate is fitted into a copy, so a preview leaves the player's build as it is. If the
    // speed is 200 now and 215 with the candidate, UpdateItem gets 200 and 15. Without a candidate
    // the copy equals the build and the differences are 0.
    CarPartBuild tried = *_currentBuild;
    if (candidate) tried.Fit(candidate);
    const AttributeData triedValues = tried.GetBuildAttributes();
    const int power = _currentBuild->GetBuildSpecValue();
    // While no part is tried, the text also tells how much stronger a running challenge makes the car.
    inspBuildSpec->Value = candidate ? PowerText(power) + PowerChange(tried.GetBuildSpecValue() - power)
                                     : PowerText(*_currentBuild->Car, power);
    inspBuildSpeed->UpdateItem(values.Speed, triedValues.Speed - values.Speed);
    inspBuildAcceleration->UpdateItem(values.Acceleration, triedValues.Acceleration - values.Acceleration);
    inspBuildHandling->UpdateItem(values.Handling, triedValues.Handling - values.Handling);
    inspBuildBoost->UpdateItem(values.Boost, triedValues.Boost - values.Boost);
}

void BuildManager::ShowPartsCollection() {
    if (_partCollectionVisible) return;
    _partCollectionVisible = true;
    Rect& collection = *PartsCollection;
    // Stops a slide out that is still running. Its OnComplete would otherwise switch off the
    // collection that is just being shown.
    Tween::KillAll(&collection);
    collection.Owner().SetActive(true);
    // Read only once, because later the slides move Position.Y and a second reading could catch it
    // halfway.
    if (!_collectionBottom) _collectionBottom = collection.Position.Y;  // still as the template has placed it
    // Starts one full height below zero: a collection 600 high whose place is 40 slides from -600
    // to 40.
    collection.Position.Y = -collection.Height();
    MoveY(collection, *_collectionBottom, 0.3f).SetEase(Ease::OutCubic).SetTarget(&collection);
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->MakeRoomBelow(true);
}

bool BuildManager::HidePartsCollection() {
    if (!_partCollectionVisible) return false;
    _partCollectionVisible = false;
    _selectedSlot.reset();
    Rect& collection = *PartsCollection;
    Tween::KillAll(&collection);
    // The object stays active until the slide has ended, or the player would see it vanish instead
    // of leaving.
    MoveY(collection, -collection.Height(), 0.25f)
        .SetEase(Ease::InCubic)
        .SetTarget(&collection)
        .OnComplete([&collection] { collection.Owner().SetActive(false); });
    if (auto* stage = GarageVehicleInstantiator::Instance()) stage->MakeRoomBelow(false);
    // Needs _selectedSlot to be reset already, so that no slot stays marked. The update after it
    // drops the preview of a chosen part. _chosen itself keeps its value until OfferParts clears
    // it.
    ShowSlots();
    UpdateBuildInformation();
    return true;
}

}  // namespace vexa
