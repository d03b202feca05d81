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
    Ref<Text> Amount;   // or the name of a crate
    Ref<Text> Content;  // what a crate holds
    Ref<Text> Price;
    Ref<Text> Tag;

    // `position` in its row, which leads from small to great.
    void Show(const StoreProductDTO& product, std::size_t position);

    static void Describe(auto& type) {
        type.Field("Picture", &UIStoreProductItem::Picture);
        type.Field("Amount", &UIStoreProductItem::Amount);
        type.Field("Content", &UIStoreProductItem::Content);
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
    std::string CrateTemplate = "widgets/product-crate";

    void Refresh() override;
    void OnStateActivated() override;

    static void Describe(auto& type) {
        StateMainScreenViewBase::Describe(type);
        type.Field("Chests", &StateShopView::Chests);
        type.Field("GemConversion", &StateShopView::GemConversion);
        type.Field("ProductTemplate", &StateShopView::ProductTemplate);
        type.Field("CrateTemplate", &StateShopView::CrateTemplate);
    }

private:
    void CreateProductSet(int type, Object& row);
    void Offer(const StoreProductDTO& product, Component& item);
    void Buy(const StoreProductDTO& product);
};

}  // namespace vexa
