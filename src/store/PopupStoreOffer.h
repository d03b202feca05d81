#pragma once

#include "core/popups/PopUpManager.h"
#include "store/UIStoreProductItem.h"

namespace vexa {

struct CardAssetData;
class TurningCar;

struct PopupStoreOfferContent : PopupBaseContent {
    std::string Product;              // id of the bundle
    std::int64_t ExpirationTime = 0;  // server's clock; 0 for an offer that stays
    bool IsInterstitial = false;      // true when the popup shall have a button that leads to the whole shop
    int AvailableCount = 0;           // how often the bundle can still be bought
    int MaxAvailableCount = 0;        // how often the bundle can be bought in all; 0 when there is no limit
    // Called when the player closes the popup without buying; may be empty.
    std::function<void()> CancelAction;
    // Opens the race page, for the popup's home button. When this is empty, the popup has no home button.
    std::function<void()> HomeAction;
};

// Shows one bundle: its car, its other contents, its price, and the time that is left to buy it. The VIP week is sold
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
    Ref<Object> Contents;  // the list of what is in the bundle, with a row for each thing
    Ref<Text> BuyPrice;
    Ref<Text> Available;      // how often the bundle can still be bought, as in "2/3 left"
    Ref<Object> MoreBundles;  // the button that leads to the whole shop
    Ref<Object> Home;         // the button that leads to the race page
    std::string ContentTemplate = "widgets/shop/bundle-content";  // a row of Contents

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
    // Adds a row to Contents. `note` stands in small letters at the row's right end.
    void AddContent(const Sprite& picture, const std::string& text, const std::string& note = "");
    Routine CountDown();

    PopupStoreOfferContent _content;
};

// Opens the popup. Returns false when the offer can't be shown.
bool ShowStoreOffer(PopupStoreOfferContent content);
// Opens the popup for the bundle with the id `product`. The popup then shows neither a countdown nor how often the
// bundle can still be bought.
bool ShowStoreOffer(const std::string& product, std::function<void()> homeAction = {});

}  // namespace vexa
