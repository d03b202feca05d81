#pragma once

#include "core/popups/PopUpManager.h"
#include "store/UIStoreProductItem.h"

namespace vexa {

struct PopupStoreOfferContent : PopupBaseContent {
    std::string Product;              // id of the bundle
    std::int64_t ExpirationTime = 0;  // server's clock; 0 for an offer that stays
};

// One bundle with everything that is in it, its price, and how long it is to be had. VIP is one too.
class PopupStoreOffer : public PopupBase {
public:
    Ref<Image> Picture;
    Ref<Text> Description;
    Ref<Text> Value;
    Ref<Text> TimeLeft;
    Ref<Object> Contents;
    Ref<Text> BuyPrice;
    std::string ContentTemplate = "widgets/shop/bundle-content";

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void OnOpenPopup(PopUpManager& manager) override;
    void Deactivate() override;
    void OnBuyButtonClicked();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Picture", &PopupStoreOffer::Picture);
        type.Field("Description", &PopupStoreOffer::Description);
        type.Field("Value", &PopupStoreOffer::Value);
        type.Field("TimeLeft", &PopupStoreOffer::TimeLeft);
        type.Field("Contents", &PopupStoreOffer::Contents);
        type.Field("BuyPrice", &PopupStoreOffer::BuyPrice);
        type.Field("ContentTemplate", &PopupStoreOffer::ContentTemplate);
    }

private:
    void AddContent(const Sprite& picture, const std::string& text);
    Routine UpdateTimer();

    PopupStoreOfferContent _content;
};

bool ShowStoreOffer(const std::string& product, std::int64_t expirationTime = 0);

}  // namespace vexa
