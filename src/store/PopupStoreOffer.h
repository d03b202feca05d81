#pragma once

#include "core/popups/PopUpManager.h"
#include "store/UIStoreProductItem.h"

namespace vexa {

struct CardAssetData;
class TurningCar;

struct PopupStoreOfferContent : PopupBaseContent {
    std::string Product;                 // id of the bundle
    std::int64_t ExpirationTime = 0;     // server's clock; 0 for an offer that stays
    bool IsInterstitial = false;         // it has a button that leads to the whole shop
    int AvailableCount = 0;              // how often it can still be bought
    int MaxAvailableCount = 0;           // how often it can be bought in all; 0 when there is no limit
    std::function<void()> CancelAction;  // leads back to where it was opened
    std::function<void()> HomeAction;    // leads from the shop to the race page
};

// One bundle with its car, everything else that is in it, its price, and how long it is to be had. The VIP week is sold
// as a bundle, too.
class PopupStoreOffer : public PopupBase {
public:
    Ref<Image> Panel;
    Ref<Image> Picture;  // shown instead of Car when the bundle holds no car
    Ref<TurningCar> Car;
    Ref<MakerEmblem> Maker;
    Ref<Image> Stars;   // the car's rarity
    Ref<Image> League;  // the car's league
    Ref<Text> Tagline;
    Ref<Text> Description;
    Ref<Text> Value;  // how many percent more the contents would cost if the player bought them one by one
    Ref<Text> TimeLeft;
    Ref<Object> Contents;
    Ref<Text> BuyPrice;
    Ref<Text> Available;
    Ref<Object> MoreBundles;  // the button for IsInterstitial
    Ref<Object> Home;         // the button for HomeAction
    std::string ContentTemplate = "widgets/shop/bundle-content";

    void Initialize(PopupBaseContent& content) override;
    void RefreshContentDisplay() override;
    void OnOpenPopup(PopUpManager& manager) override;
    void Deactivate() override;
    void OnBackPressed() override;
    void OnBuyButtonClicked();
    void OnMoreBundlesButtonClicked();
    void OnHomeButtonClicked();

    static void Describe(auto& type) {
        PopupBase::Describe(type);
        type.Field("Panel", &PopupStoreOffer::Panel);
        type.Field("Picture", &PopupStoreOffer::Picture);
        type.Field("Car", &PopupStoreOffer::Car);
        type.Field("Maker", &PopupStoreOffer::Maker);
        type.Field("Stars", &PopupStoreOffer::Stars);
        type.Field("League", &PopupStoreOffer::League);
        type.Field("Tagline", &PopupStoreOffer::Tagline);
        type.Field("Description", &PopupStoreOffer::Description);
        type.Field("Value", &PopupStoreOffer::Value);
        type.Field("TimeLeft", &PopupStoreOffer::TimeLeft);
        type.Field("Contents", &PopupStoreOffer::Contents);
        type.Field("BuyPrice", &PopupStoreOffer::BuyPrice);
        type.Field("Available", &PopupStoreOffer::Available);
        type.Field("MoreBundles", &PopupStoreOffer::MoreBundles);
        type.Field("Home", &PopupStoreOffer::Home);
        type.Field("ContentTemplate", &PopupStoreOffer::ContentTemplate);
    }

private:
    void ShowCar(const CardAssetData* car);
    void ShowValue(int percentage);
    void ShowContents(const IAPBundleItem& bundle);
    void AddContent(const Sprite& picture, const std::string& text, const std::string& note = "");
    Routine CountDown();

    PopupStoreOfferContent _content;
};

// Both functions return false when the offer can't be shown.
bool ShowStoreOffer(PopupStoreOfferContent content);
// For an offer that stays in the shop.
bool ShowStoreOffer(const std::string& product, std::function<void()> homeAction = {});

}  // namespace vexa
