#pragma once

#include "core/popups/PopUpManager.h"
#include "store/UIStoreProductItem.h"

namespace vexa {

class ProgressBar;

struct PopupPurchaseContent : PopupBaseContent {
    StoreProductData ProductData;
    ShopWare Ware;  // how the shop shows the product
    std::function<void()> PurchaseAction;
};

// Shows the player in detail what he is about to buy. He buys it only when he presses the popup's buy button.
class PopupPurchaseConfirmation : public PopupBase {
public:
    Ref<UIStoreProductItem> Item;  // the thing for sale: its picture, or its card
    Ref<Image> Goods;              // the panel behind the picture; hidden for a card, which has its own panel
    Ref<Text> Kind;                // of a card: its rarity, its league and which part it is
    Ref<Text> CardDescription;
    Ref<Text> TimeLeft;  // of a card: how long the shop still sells it, and how many are left
    Ref<ProgressBar> OwnedCards;
    Ref<Object> BuyButton;
    Ref<Text> BuyPrice;

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void OnOpenPopup(PopUpManager& manager) override;
    void Deactivate() override;
    // The buy button. When the player can't afford the thing, he is offered what he lacks.
    void OnOkClicked();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Item", &PopupPurchaseConfirmation::Item);
        type.Field("Goods", &PopupPurchaseConfirmation::Goods);
        type.Field("Kind", &PopupPurchaseConfirmation::Kind);
        type.Field("CardDescription", &PopupPurchaseConfirmation::CardDescription);
        type.Field("TimeLeft", &PopupPurchaseConfirmation::TimeLeft);
        type.Field("OwnedCards", &PopupPurchaseConfirmation::OwnedCards);
        type.Field("BuyButton", &PopupPurchaseConfirmation::BuyButton);
        type.Field("BuyPrice", &PopupPurchaseConfirmation::BuyPrice);
    }

private:
    void ShowOwnedCards();
    Routine CountDown();
    bool CanAfford() const;

    PopupPurchaseContent _content;
};

// `onPurchase` does the buying, when the player has agreed. False when the popup can't be shown.
bool ShowPurchaseConfirmation(const StoreProductData& product, const ShopWare& ware, std::function<void()> onPurchase);

}  // namespace vexa
