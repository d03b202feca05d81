#pragma once

#include "menu/main/StateMainScreenViewBase.h"

namespace engine {
class ScrollView;
}

namespace vexa {

class UIStoreProductItem;
class UIStoreProductSet;
struct StoreProductSetData;

// The page with everything that is for sale. Each row of the page is a UIStoreProductSet.
class StateShopView : public StateMainScreenViewBase {
public:
    Ref<ScrollView> List;
    Ref<Object> Rows;                              // the parent of all rows
    std::string SetTemplate = "widgets/shop/set";  // from which each row is made

    void Refresh() override;
    void OnStateActivated() override;
    void EndState() override;
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;

    // Leaves the present page of the menu for this one, and shows the offers at its top.
    static void ShowOffers();
    // Leaves the present page of the menu for this one, and scrolls down to the gems.
    static void ShowGems();
    static constexpr float Top = 1, Bottom = 0;  // the positions for ScrollTo
    void ScrollTo(float position);
    // Replaces today's deals by others. The player pays for that.
    void RefreshDailyProductsClicked();

    static void Describe(auto& type) {
        StateMainScreenViewBase::Describe(type);
        type.Field("List", &StateShopView::List);
        type.Field("Rows", &StateShopView::Rows);
        type.Field("SetTemplate", &StateShopView::SetTemplate);
    }

private:
    Routine MakeRows();
    static std::size_t RowCount();
    void FillRow(std::size_t row);
    void FillProducts(std::size_t row);
    // There are two rows of bundles. With `areEarly`, this fills the row for cars of a league that isn't open yet, and
    // otherwise the row with all other bundles.
    void FillBundles(std::size_t row, bool areEarly);
    void FillGems(std::size_t row);
    // Returns a row of the page. A row that the page doesn't have yet is made, as an object with this name.
    UIStoreProductSet& RowAt(std::size_t row, const std::string& name);

    // While the page is open, the clock shows how long the deals last, and replaces those whose time is up.
    void StartClock();
    Routine RunClock();
    Routine ScrollDown();  // waits until the rows have their places

    void OnBundleTapped(const std::string& id, UIStoreProductItem& item);
    void OnProductTapped(const std::string& setId, std::size_t index, UIStoreProductItem& item);
    // Shows an advertisement. Calls `buy` if the player watches the advertisement to its end.
    void PayWithAd(const std::function<void()>& buy);
    Routine BuyWhenPageIsOpen(std::function<void()> buy);
    void Buy(const std::string& setId, std::size_t index);

    std::vector<Ref<UIStoreProductSet>> _rows;
    RoutineHandle _clock;
    bool _wasVIP = false;  // whether the player was a VIP at the clock's last tick
};

}  // namespace vexa
