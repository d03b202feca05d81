#pragma once

#include "menu/main/StateMainScreenViewBase.h"

namespace engine {
class ScrollView;
}

namespace vexa {

class UIStoreProductItem;
class UIStoreProductSet;
struct StoreProductSetData;

// The page with everything that is for sale, row below row.
class StateShopView : public StateMainScreenViewBase {
public:
    Ref<ScrollView> List;
    Ref<Object> Rows;
    std::string SetTemplate = "widgets/shop/set";

    void Refresh() override;
    void OnStateActivated() override;
    void EndState() override;
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;

    // Opens this page at its offers, whatever the menu shows.
    static void ShowOffers();
    // Opens this page at its gems.
    static void ShowGems();
    static constexpr float Top = 1, Bottom = 0;  // the positions for ScrollTo
    void ScrollTo(float position);
    // Pays to have today's deals replaced by others.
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
    // Bundles with cars of a league that isn't open yet have a row of their own. `areEarly` is true for that row, and
    // false for the row with all other bundles.
    void FillBundles(std::size_t row, bool areEarly);
    void FillGems(std::size_t row);
    // Makes the row when the page doesn't have it yet.
    UIStoreProductSet& RowAt(std::size_t row, const std::string& name);

    // While the page is open, the clock shows how long the deals last, and replaces those whose time is up.
    void StartClock();
    Routine RunClock();
    Routine ScrollDown();

    void OnBundleTapped(const std::string& id, UIStoreProductItem& item);
    void OnProductTapped(const std::string& setId, std::size_t index, UIStoreProductItem& item);
    // Shows an advertisement, and buys when it was watched to its end.
    void PayWithAd(const std::function<void()>& buy);
    void Buy(const std::string& setId, std::size_t index);

    std::vector<Ref<UIStoreProductSet>> _rows;
    RoutineHandle _clock;
    bool _wasVIP = false;  // at the clock's last tick
};

}  // namespace vexa
