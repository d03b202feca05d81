#pragma once

#include "store/StoreProductData.h"

namespace engine {
class Image;
class Text;
}  // namespace engine

namespace vexa {

class MakerEmblem;
class UICard;
struct CardAssetData;
struct IAPBundleItem;
struct IAPProductItem;

// What the shop shows of one thing for sale, whether gems, coins, advertisements or money pay for it.
struct ShopWare {
    Sprite Panel;
    Sprite Picture;
    std::string Name;          // for a pack of coins, gems or tickets: the number of them
    std::string Note;          // a short text on the content, such as how many cards a crate holds
    std::string Stock;         // "2/3" when the player can still buy two of three; empty when there is only one
    std::string Price;         // what the button says
    std::string Tag;           // "Popular" or the like
    std::vector<Sprite> Cars;  // for a bundle: a picture of each car in it
    // The card for sale, or a bundle's first car. If the card is a car, the emblem of its maker is shown.
    const CardAssetData* EmblemCard = nullptr;
    std::string Card;        // when a card is for sale, its id: the card is then shown instead of Picture
    int CardAmount = 0;      // how many copies of that card the player gets
    std::string OutOfStock;  // "Sold out" or the like when none is left
    bool IsForSale = true;   // false: Price says why

    // `position` is the product's place in its row of the shop, from 0. The panel and the picture depend on it: a row
    // begins with the smallest pack.
    static ShopWare Of(const StoreProductData& product, std::size_t position);
    static ShopWare Of(const IAPProductItem& product);
    static ShopWare Of(const IAPBundleItem& bundle, std::size_t position = 0);
};

// One thing for sale.
class UIStoreProductItem : public Component {
public:
    Ref<Image> Picture;
    Ref<Text> Amount;   // ShopWare::Name
    Ref<Text> Content;  // ShopWare::Note
    Ref<Text> Stock;
    Ref<Text> Price;
    Ref<Text> Tag;
    Ref<UICard> Card;
    Ref<Text> OutOfStock;
    Ref<Object> Cars;        // optional: pictures side by side
    Ref<MakerEmblem> Maker;  // optional

    void Show(const ShopWare& ware);
    // True while the player has hardly seen the present price: a tap may still be meant for the one before.
    bool HasNewPrice() const;

    static void Describe(auto& type) {
        type.Field("Picture", &UIStoreProductItem::Picture);
        type.Field("Amount", &UIStoreProductItem::Amount);
        type.Field("Content", &UIStoreProductItem::Content);
        type.Field("Stock", &UIStoreProductItem::Stock);
        type.Field("Price", &UIStoreProductItem::Price);
        type.Field("Tag", &UIStoreProductItem::Tag);
        type.Field("Card", &UIStoreProductItem::Card);
        type.Field("OutOfStock", &UIStoreProductItem::OutOfStock);
        type.Field("Cars", &UIStoreProductItem::Cars);
        type.Field("Maker", &UIStoreProductItem::Maker);
    }

private:
    std::string _price;
    double _pricedAt = 0;  // when the present price was first shown
};

}  // namespace vexa
