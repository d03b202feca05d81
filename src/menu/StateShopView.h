#pragma once

#include "menu/StateMainScreenViewBase.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

struct StoreProductDTO;

// One thing for sale.
class UIStoreProductItem : public Component {
public:
    Ref<Image> Picture;
    Ref<Text> Amount;
    Ref<Text> Price;
    Ref<Text> Tag;

    void Show(const StoreProductDTO& product);

    static void Describe(auto& type) {
        type.Field("Picture", &UIStoreProductItem::Picture);
        type.Field("Amount", &UIStoreProductItem::Amount);
        type.Field("Price", &UIStoreProductItem::Price);
        type.Field("Tag", &UIStoreProductItem::Tag);
    }
};

// The page on which gems become crates and coins.
class StateShopView : public StateMainScreenViewBase {
public:
    Ref<Object> Chests;
    Ref<Object> GemConversion;
    std::string ProductTemplate = "widgets/product";

    void Refresh() override;
    void OnStateActivated() override;

    static void Describe(auto& type) {
        StateMainScreenViewBase::Describe(type);
        type.Field("Chests", &StateShopView::Chests);
        type.Field("GemConversion", &StateShopView::GemConversion);
        type.Field("ProductTemplate", &StateShopView::ProductTemplate);
    }

private:
    void CreateProductSet(int type, Object& row);
    void Offer(const StoreProductDTO& product, Component& item);
    void Buy(const StoreProductDTO& product);
};

}  // namespace vexa
