#pragma once

#include "menu/main/StateMainScreenViewBase.h"

namespace engine {
class RecyclingList;
class Text;
}  // namespace engine

namespace vexa {

class StateCardInfo;
struct CardAssetData;
struct InventoryCardData;
struct InventoryPartData;

// Which cards the collection shows, in the order of the page's buttons.
enum class CollectionFilter { All, Cars, Parts };

// The page with all cars and parts of the game: first the player's own, cars before parts and the strongest of each at
// the front, then those that he has still to find.
class ViewCollection : public StateMainScreenViewBase {
public:
    Ref<RecyclingList> InventoryScroller;
    Ref<StateCardInfo> CardPage;
    Ref<Text> CountLabel;

    void InitializeState(StateMainScreen& mainScreen) override;
    void Refresh() override;
    void OnStateActivated() override;
    void OnChildStateEnded(StateBase& childState) override;
    void EndState() override;
    void FilterCollection(CollectionFilter filter);
    // Opens the collection for a player who wants another car for `page`. When he has chosen one, `page`
    // opens again.
    void ChooseCarFor(StateBase& page);

    static void Describe(auto& type) {
        StateMainScreenViewBase::Describe(type);
        type.Field("InventoryScroller", &ViewCollection::InventoryScroller);
        type.Field("CardPage", &ViewCollection::CardPage);
        type.Field("CountLabel", &ViewCollection::CountLabel);
    }

private:
    struct Item {
        const CardAssetData* Card;
        std::shared_ptr<InventoryCardData> Owned;  // null for one still to be found
    };

    // Called when the player goes on to the races from a card's page. Closes the collection and opens the page of the
    // races. But if ChooseCarFor has opened the collection, and the player has chosen another car since then, the page
    // that was given to ChooseCarFor opens again.
    void LeadBack();
    void ListItems();
    void ShowItem(Object& row, int index);
    void OpenCardInfoState(const std::shared_ptr<InventoryCardData>& card);

    std::vector<Item> _items;
    std::vector<std::shared_ptr<InventoryPartData>> _betterParts;  // better than those fitted now: they get a mark
    CollectionFilter _lastFilter = CollectionFilter::All;
    Ref<StateBase> _choosesFor;  // the page to which ChooseCarFor leads back
    std::string _carBefore;      // the active car's id when ChooseCarFor was called
};

}  // namespace vexa
