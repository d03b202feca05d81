#pragma once

#include "core/popups/PopUpManager.h"
#include "core/ports/Shop.h"

namespace engine {
class Image;
}

namespace vexa {

struct PopupBuyMissingResourceContent : PopupBaseContent {
    std::function<void()> ToShopAction;
    // Repeats the player's purchase when he has got the missing coins or tickets here; never called for gems or cards.
    std::function<void()> BuyAction;
    vexa::MissingResourceType MissingResourceType = vexa::MissingResourceType::Gem;
    int MissingResourceAmount = 0;  // the part of the price that the player lacks
    int NeededResourceAmount = 0;   // the whole price
};

// Says what the player lacks, and offers it here if he can pay for it. Another button leads to the shop.
class PopupBuyMissingResource : public PopupBase {
public:
    Ref<Text> Description;
    Ref<Image> Picture;
    Ref<Text> Gained;
    Ref<Object> Offer;
    Ref<Object> BuyButton;
    Ref<Text> BuyPrice;

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void Deactivate() override;
    void OnBuyButtonClick();
    void OnToShopButtonClick();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Description", &PopupBuyMissingResource::Description);
        type.Field("Picture", &PopupBuyMissingResource::Picture);
        type.Field("Gained", &PopupBuyMissingResource::Gained);
        type.Field("Offer", &PopupBuyMissingResource::Offer);
        type.Field("BuyButton", &PopupBuyMissingResource::BuyButton);
        type.Field("BuyPrice", &PopupBuyMissingResource::BuyPrice);
    }

private:
    PopupBuyMissingResourceContent _content;
};

// False when it can't be shown.
bool ShowBuyMissingResource(PopupBuyMissingResourceContent content);

}  // namespace vexa
