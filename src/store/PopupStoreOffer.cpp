#include "store/PopupStoreOffer.h"

#include <fmt/format.h>

#include <algorithm>

#include "backend/GameConfig.h"
#include "career/Leagues.h"
#include "core/ports/Shop.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "gamedata/Rarity.h"
#include "garage/MakerEmblem.h"
#include "garage/TurningCar.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "store/Purchaser.h"
#include "store/StoreManager.h"

namespace vexa {

static const RegisterPopup<PopupStoreOffer> registered("PopupStoreOffer", "popups/store-offer");
static const RegisterCall<&PopupStoreOffer::OnBuyButtonClicked> buysOffer("PopupStoreOffer.Buy");
static const RegisterCall<&PopupStoreOffer::OnMoreBundlesButtonClicked> goesOn("PopupStoreOffer.More");
static const RegisterCall<&PopupStoreOffer::OnHomeButtonClicked> leaves("PopupStoreOffer.Home");
static const RegisterCall<&PopupStoreOffer::OnBackPressed> closes("PopupStoreOffer.Close");

void PopupStoreOffer::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupStoreOfferContent>(content);
    WireMask([this] { OnBackPressed(); });
}

// Early access: cars of a league that isn't open yet, for gems.
static bool IsEarlyAccess(const IAPBundleItem& bundle) { return !bundle.EarlyLeague.empty(); }

static std::string DescriptionOf(const IAPBundleItem& bundle, const ShopWare& ware, const CardAssetData* car) {
    if (bundle.IsVIP()) return Localization::Translate("Menu/Shop/VIP/Description");
    // The player shall know before he pays that he can't race with the car yet.
    const bool isLeagueClosed = car && !Leagues::IsOpen(*car->League);
    if (isLeagueClosed) {
        const char* term = IsEarlyAccess(bundle) ? "Menu/Shop/Early/Closed" : "Menu/Shop/Early/Closed Car";
        return "<b><color=accent-dark>" + Localization::Translate(term) + " " +
               ToTrophiesFormat(car->League->UnlockTrophyRequirement) + "</color></b>";
    }
    if (car && bundle.Description.empty()) return car->Description();
    return ware.Note;
}

void PopupStoreOffer::RefreshContentDisplay() {
    const IAPBundleItem& bundle = *Purchaser::Instance().FindBundle(_content.Product);  // checked by ShowStoreOffer
    const CardAssetData* car = bundle.GetBundleCarCard();                               // null when no car is in it
    const ShopWare ware = ShopWare::Of(bundle);
    inspPopUpTitle->Value = ware.Name;
    Description->Value = DescriptionOf(bundle, ware, car);
    BuyPrice->Value = ware.Price;
    ShowValue(bundle.ValuePercentage);
    TimeLeft->Owner().Parent()->SetActive(_content.ExpirationTime > 0);
    MoreBundles->SetActive(_content.IsInterstitial);  // the button that leads to the whole shop
    // The home button leads to the race page. By design, an offer of early access has no such button.
    Home->SetActive(_content.HomeAction && !IsEarlyAccess(bundle));
    Available->Value = "";
    if (_content.MaxAvailableCount > 0)
        Available->Value = fmt::format("{}/{} {}", _content.AvailableCount, _content.MaxAvailableCount,
                                       Localization::Translate("Popup/Bundle/General/Left"));
    ShowCar(car);
    Picture->Sprite = car ? car->CardIcon : ware.Picture;
    ShowContents(bundle);
}

void PopupStoreOffer::ShowValue(int percentage) {
    // Two kinds of offers end at a certain time: hot offers, and the offers of events. Until then, a hot offer can be
    // bought any number of times, but the offer of an event only a few times.
    const bool endsSometime = _content.ExpirationTime > 0, hasNoLimit = _content.MaxAvailableCount == 0;
    const bool isHot = endsSometime && hasNoLimit;
    const std::string percent = ToPercentFormat(percentage);
    // The text for a hot offer has three lines, so its tag is higher.
    if (isHot)
        Value->Value = Localization::Translate("Popup/Bundle/General/Hot Value", "<size=150%>" + percent + "</size>");
    else
        Value->Value = "+" + percent + " " + Localization::Translate("Popup/Bundle/General/Value");
    Object& tag = *Value->Owner().Parent();
    tag.Get<Rect>()->Size = isHot ? Vector2{132, 116} : Vector2{192, 46};
    tag.SetActive(percentage > 0);
}

void PopupStoreOffer::ShowCar(const CardAssetData* car) {
    Stars->Owner().SetActive(car != nullptr);
    League->Owner().SetActive(car != nullptr);
    Panel->Sprite = car ? car->Rarity->BundleItemBG : "panel-orange";
    Tagline->Value = "";
    Maker->Show(car);
    Car->Show(dynamic_cast<const CarValues*>(car));
    const bool showsTurningCar = Car->Source != nullptr;
    Picture->Owner().SetActive(!showsTurningCar);
    if (!car) return;
    Stars->Sprite = car->Rarity->Stars;
    League->Sprite = car->League->IconInCard;

    const auto owned =
        std::dynamic_pointer_cast<InventoryCarData>(PlayerData::Self->Inventory.GetCardIfItExists(car->Id));
    const bool unlocksCar = !owned || !owned->IsUnlocked();
    if (unlocksCar) Tagline->Value = Localization::Translate("Popup/Bundle/General/Unlock", car->Name());
    // Without the tagline the car moves into the tagline's place.
    Car->GetRect().Position.Y = unlocksCar ? 6 : -10;
}

// The price of a gem pack in the shop, and how many gems are in it. The player can compare this with the bundle's
// price.
static std::string PriceOfGemPack(const std::string& gemPack) {
    const auto& packs = Purchaser::Instance().ActiveIAPCatalog();
    const auto pack = std::ranges::find(packs, gemPack, &IAPProductItem::ConsumableID);
    if (pack == packs.end()) return "";
    return pack->LocalizedPrice + " " +
           Localization::Translate("Popup/Bundle/General/Bonus Content Description",
                                   ToMoneyFormat(pack->RewardCurrencyAmount, pack->RewardCurrencyId));
}

void PopupStoreOffer::ShowContents(const IAPBundleItem& bundle) {
    for (Object* row : std::vector<Object*>(Contents->Children())) row->DestroyNow();
    if (bundle.IsVIP()) {
        static constexpr const char* pictures[] = {"film", "crate-gold", "gems-large"};
        for (std::size_t i = 0; i < std::size(pictures); ++i)
            AddContent(pictures[i], Localization::Translate("Menu/Shop/VIP/Advantage " + std::to_string(i + 1)));
        return;
    }
    const ChestAssetData& chest = MasterCatalog::GetChest(bundle.BundleContent);
    for (const DropCardStack& stack : chest.PredeterminedCardStacks)
        if (const CardAssetData* card = MasterCatalog::FindCard(stack.CardId))
            AddContent(card->CardIcon, card->Name() + "  " + ToUnitAmountFormat(stack.CardAmount));
    if (chest.GemsAmount > 0)
        AddContent("gems-large", ToMoneyFormat(chest.GemsAmount, Gval::CURRENCY_HARD),
                   PriceOfGemPack(bundle.ValueIAPReferenceId));
    if (chest.CoinsMax > 0) AddContent("coins-large", ToMoneyFormat(chest.CoinsMax, Gval::CURRENCY_SOFT));
}

void PopupStoreOffer::AddContent(const Sprite& picture, const std::string& text, const std::string& note) {
    Object& row = Make(ContentTemplate, Contents);
    row.Find("Picture")->Get<Image>()->Sprite = picture;
    row.Find("Text")->Get<Text>()->Value = text;
    row.Find("Note")->Get<Text>()->Value = note;
    // The rows pop up one after the other.
    const auto place = static_cast<float>(Contents->Children().size());
    Scale(row, 1, 0.25f).From(Vector3{}).SetDelay(0.06f * place).SetEase(Ease::OutBack);
}

void PopupStoreOffer::OnOpenPopup(PopUpManager& manager) {
    PopupBase::OnOpenPopup(manager);
    if (_content.ExpirationTime > 0) Start(CountDown());
}

Routine PopupStoreOffer::CountDown() {
    for (;;) {
        const double left = TimeUtils::RemainingTime(_content.ExpirationTime);
        TimeLeft->Value = TextIcons::Clock + TimeUtils::GetDuration(left);
        if (left <= 0) break;
        co_await RealSeconds(1);
    }
    Deactivate();  // CancelAction isn't called: it is for a player who closes the popup himself
}

static void PayWithGems(const IAPBundleItem& bundle) {
    const bool isBought = StoreManager::Instance().BuyEarlyAccess(bundle.ConsumableID, bundle.BundleContent);
    if (isBought) return;
    // The player has too few gems, so the game offers him the missing ones.
    const int price = GameConfig::Economy.EarlyAccessBundleGemPrice;
    const int owned = PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_HARD).Amount;
    const std::function<void()> nothing;  // once he has the gems, the player comes back for the car
    Ask<Shop>().OfferMissing(MissingResourceType::Gem, price - owned, price, nothing);
}

// Deactivate empties _content. So each of the functions below first copies what it still needs.

void PopupStoreOffer::OnBuyButtonClicked() {
    const std::string product = _content.Product;
    Deactivate();
    const IAPBundleItem* bundle = Purchaser::Instance().FindBundle(product);
    if (bundle && IsEarlyAccess(*bundle)) return PayWithGems(*bundle);
    Purchaser::Instance().BuyProductID(product);
}

void PopupStoreOffer::OnBackPressed() {
    const auto cancel = _content.CancelAction;
    Deactivate();
    if (cancel) cancel();
}

void PopupStoreOffer::OnMoreBundlesButtonClicked() {
    Deactivate();
    Ask<Shop>().ShowOffers();
}

void PopupStoreOffer::OnHomeButtonClicked() {
    const auto goHome = _content.HomeAction;
    Deactivate();
    if (goHome) goHome();
}

void PopupStoreOffer::Deactivate() {
    StopAllRoutines();
    _content = {};
    PopupBase::Deactivate();
}

bool ShowStoreOffer(PopupStoreOfferContent content) {
    PopUpManager* manager = PopUpManager::Instance();
    if (!manager || !Purchaser::Instance().FindBundle(content.Product)) return false;
    return manager->Show<PopupStoreOffer>(std::make_shared<PopupStoreOfferContent>(std::move(content)),
                                          PopupPriority::Top);
}

bool ShowStoreOffer(const std::string& product, std::function<void()> homeAction) {
    PopupStoreOfferContent content;
    content.Product = product;
    content.HomeAction = std::move(homeAction);
    return ShowStoreOffer(std::move(content));
}

}  // namespace vexa
