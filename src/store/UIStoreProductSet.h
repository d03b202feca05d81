#pragma once

#include "store/UIStoreProductItem.h"

namespace vexa {

// A row of the shop: a title, what it sells, and how long it stays.
class UIStoreProductSet : public Component {
public:
    Ref<Text> Title;
    Ref<Text> TimeLeft;
    Ref<Object> Items;
    Ref<Object> Refresh;  // exchanges today's deals
    Ref<Text> RefreshPrice;

    // Called with the place, from 0, of the item that was touched, and the item itself.
    using BuyAction = std::function<void(std::size_t, UIStoreProductItem&)>;

    // Makes the items that are missing and fills all of them.
    void Initialize(const StoreProductSetData& set, BuyAction onBuy);
    // Fills a row with any wares, such as those that are sold for money. Each pair is the name of an item's template
    // and the ware that the item shows.
    void Initialize(std::string_view title, const std::vector<std::pair<std::string, ShopWare>>& wares,
                    BuyAction onBuy);
    // Called each second while the shop is open; true when the set's time is up.
    bool UpdateProductSetTimer();

    static void Describe(auto& type) {
        type.Field("Title", &UIStoreProductSet::Title);
        type.Field("TimeLeft", &UIStoreProductSet::TimeLeft);
        type.Field("Items", &UIStoreProductSet::Items);
        type.Field("Refresh", &UIStoreProductSet::Refresh);
        type.Field("RefreshPrice", &UIStoreProductSet::RefreshPrice);
    }

private:
    StoreProductSetData _set;
    BuyAction _onBuy;
    std::vector<Ref<UIStoreProductItem>> _items;
};

}  // namespace vexa
