/*
 * Builds a list of items and gives its length to a scroller, which draws a row by calling ShowItem
 * with an index. Opening the page, choosing a filter or gaining a listed card rebuilds the list
 * through Refresh. A touch on an owned card or a missing car opens the card page, while a missing
 * part only brings a hint. The page can also choose a car on behalf of another: ChooseCarFor notes
 * that page and the active car, and LeadBack compares the car on the way out.
 */
#include "menu/ViewCollection.h"

#include <algorithm>
#include <map>

#include "career/Leagues.h"
#include "core/popups/InGameNotificationPanel.h"
#include "engine/ui/RecyclingList.h"
#include "engine/ui/Toggle.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "garage/Fitting.h"
#include "garage/GarageNews.h"
#include "garage/StateCardInfo.h"
#include "garage/UICard.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<ViewCollection> registered("ViewCollection");

static void TellWhereToFind(UICard& card) {
    constexpr int Swings = 6;
    PunchRotation(card.Owner(), {0, 0, 3}, 0.4f, Swings);
    if (auto* notices = InGameNotificationPanel::Instance()) notices->ShowTranslatedNotification("Menu/Garage/Where");
}

void ViewCollection::InitializeState(StateMainScreen& mainScreen) {
    StateMainScreenViewBase::InitializeState(mainScreen);
    InventoryScroller->Bind = [this](Object& row, int index) { ShowItem(row, index); };
    if (auto* filters = Owner().GetInChildren<ToggleGroup>(InactiveToo))
        filters->Changed.Add([this, filters](Toggle* chosen) {
            // The place of the chosen toggle in its group becomes the filter, so the toggles must
            // stand in the order of CollectionFilter: the one at index 2 means Parts.
            const auto at = std::ranges::find(filters->Toggles(), chosen, &Ref<Toggle>::Get);
            FilterCollection(static_cast<CollectionFilter>(at - filters->Toggles().begin()));
        });
}

void ViewCollection::OnStateActivated() {
    GarageNews::MarkAsSeen();  // before the next call, which counts the news for the menu's badges
    StateMainScreenViewBase::OnStateActivated();
    Refresh();
}

// Cards keep their places until the page is opened anew, or a crate bought on a card's page has brought a new card.
void ViewCollection::OnChildStateEnded(StateBase& childState) {
    GarageNews::MarkAsSeen();
    StateMainScreenViewBase::OnChildStateEnded(childState);
    if (&childState == CardPage && CardPage->returnStraightToHomeScreen) return LeadBack();
    const PlayerInventory& owned = PlayerData::Self->Inventory;
    // Owned still holds what ListItems found. An item without it whose card is in the inventory
    // now was gained in the meantime.
    const auto isNew = [&](const Item& item) { return !item.Owned && owned.HasCard(item.Card->Id); };
    if (std::ranges::any_of(_items, isNew)) return Refresh();
    _betterParts = BetterParts();
    InventoryScroller->RefreshVisible();
}

void ViewCollection::EndState() {
    StateMainScreenViewBase::EndState();
    // A later visit must not lead back to a page that asked during this one.
    _choosesFor = nullptr;
}

void ViewCollection::ChooseCarFor(StateBase& page) {
    _mainScreen->OnPageChanged(PageIndex);
    // Stored after the change of page: if that change ends this page, EndState clears _choosesFor.
    _choosesFor = &page;
    _carBefore = PlayerData::Self->PlayerBuilds.ActiveCar().Id;
}

// Closes this page and opens the races. But if another page has sent the player here to choose a car, and he has chosen
// one, that page opens again.
void ViewCollection::LeadBack() {
    // Ids are compared, so a player who picks another car and then the first one again has not
    // chosen.
    const bool hasChosen = PlayerData::Self->PlayerBuilds.ActiveCar().Id != _carBefore;
    // _choosesFor is null when no page has sent the player here.
    const Ref<StateBase> pageToReopen = hasChosen ? _choosesFor : Ref<StateBase>();
    _mainScreen->OnPageChanged(StateMainScreen::RacePage);  // ends this page, which then forgets _choosesFor
    if (pageToReopen) _mainScreen->GetMenuController()->SetActiveState(pageToReopen);
}

void ViewCollection::OpenCardInfoState(const std::shared_ptr<InventoryCardData>& card) {
    MenuController& menu = *_mainScreen->GetMenuController();
    if (menu.GetActiveState() != this) return;  // another finger has already opened a page
    CardPage->Initialize(card);
    menu.SetActiveState(CardPage);
}

void ViewCollection::FilterCollection(CollectionFilter filter) {
    _lastFilter = filter;
    Refresh();
}

// The list comes by value, so the sort leaves the inventory's own order alone. Powers of 300, 500
// and 300 become 500, 300, 300, and the two equal cards keep their order.
template <class Stack>
static std::vector<std::shared_ptr<Stack>> StrongestFirst(std::vector<std::shared_ptr<Stack>> cards) {
    // ShowItem reads an item's Card without a check for null, so cards without base data must go
    // here.
    std::erase_if(cards, [](const auto& card) { return !card->BaseData(); });
    std::map<const Stack*, int> power;  // worked out once for each
    for (const auto& card : cards) power[card.get()] = UICard::PowerOf(card);
    std::ranges::stable_sort(cards, std::greater(), [&power](const auto& card) { return power[card.get()]; });
    return cards;
}

void ViewCollection::ListItems() {
    _items.clear();
    const PlayerInventory& owned = PlayerData::Self->Inventory;
    const bool showsCars = _lastFilter != CollectionFilter::Parts, showsParts = _lastFilter != CollectionFilter::Cars;
    if (showsCars) {
        auto cars = StrongestFirst(owned.CarDatas);
        // Unlocked cars move to the front, and both groups stay sorted by power: a locked 900
        // before unlocked 700 and 500 becomes 700, 500, 900.
        std::ranges::stable_partition(cars, &InventoryCarData::IsUnlocked);
        for (const auto& car : cars) _items.push_back({car->BaseData(), car});
    }
    if (showsParts)
        for (const auto& part : StrongestFirst(owned.CarPartDatas)) _items.push_back({part->BaseData(), part});

    const auto addMissing = [&](const auto& catalog, bool canBeFound) {
        std::vector<Item> missing;
        for (const CardAssetData* card : catalog)
            if (!owned.HasCard(card->Id) && Leagues::IsOpen(*card->League) == canBeFound)
                missing.push_back({card, nullptr});
        // Trophies decide and rarity breaks ties: (100, 2), (0, 3), (100, 1) becomes (0, 3), (100,
        // 1), (100, 2).
        std::ranges::stable_sort(
            missing, {}, [](const Item& item) { return std::pair(item.Card->UnlockTrophies, item.Card->RarityId()); });
        _items.insert(_items.end(), missing.begin(), missing.end());
    };
    // With All chosen, missing cars and parts of open leagues come first, then cars and parts of
    // closed ones.
    for (const bool canBeFound : {true, false}) {
        if (showsCars) addMissing(MasterCatalog::AllCars(), canBeFound);
        if (showsParts) addMissing(MasterCatalog::AllParts(), canBeFound);
    }
}

void ViewCollection::Refresh() {
    ListItems();
    _betterParts = BetterParts();
    // Comes after both lists are made, because ShowItem reads them for the rows.
    InventoryScroller->Reset(static_cast<int>(_items.size()));
    // Under a filter, both numbers count that kind alone.
    const auto found = std::ranges::count_if(_items, [](const Item& item) { return item.Owned != nullptr; });
    CountLabel->Value = std::to_string(found) + " / " + std::to_string(_items.size());
}

void ViewCollection::ShowItem(Object& row, int index) {
    const Item& item = _items[static_cast<std::size_t>(index)];
    auto& card = *row.Get<UICard>();
    row.Name = item.Card->Name();
    if (item.Owned) {
        // The callback holds its own pointer to the card, since a Refresh destroys `item`.
        card.OnCreation(item.Owned, CardStatus::Owned, [this, owned = item.Owned] { OpenCardInfoState(owned); });
        card.BetterMark->SetActive(std::ranges::count(_betterParts, item.Owned) > 0);
    } else {
        const bool canBeFound = Leagues::IsOpen(*item.Card->League);
        const auto onPressed = [this, &card, wanted = item.Card] {
            if (wanted->Type != CarPartType::Car) return TellWhereToFind(card);
            constexpr int noCards = 0;  // the player has none of this car yet
            OpenCardInfoState(std::make_shared<InventoryCarData>(wanted->Id, noCards));
        };
        card.OnCreation(*item.Card, canBeFound ? CardStatus::Unlocked : CardStatus::Locked, onPressed);
    }
}

}  // namespace vexa
