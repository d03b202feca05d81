#include "store/PopupPurchaseConfirmation.h"

#include "core/ports/Shop.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/LocalizedButton.h"
#include "core/widgets/ProgressBar.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "gamedata/CardDataCalculator.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "gamedata/Rarity.h"
#include "garage/UICard.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"

namespace vexa {

static const RegisterPopup<PopupPurchaseConfirmation> registered("PopupPurchaseConfirmation", "popups/purchase");
static const RegisterCall<&PopupPurchaseConfirmation::OnOkClicked> confirms("PopupPurchaseConfirmation.Buy");

void PopupPurchaseConfirmation::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupPurchaseContent>(content);
    WireMask([this] { Deactivate(); });  // for a tap beside the popup
}

bool PopupPurchaseConfirmation::CanAfford() const {
    return PlayerWalletManager::Instance().CanAfford(_content.ProductData.BuyCurrencyId, _content.ProductData.Price);
}

// Null when the product is no card.
static const CardAssetData* CardOf(const StoreProductData& product) {
    return product.IsCard() ? MasterCatalog::FindCard(product.ProductId) : nullptr;
}

// Cards, tickets and coins are confirmed here; a crate has a popup of its own.
static std::string TitleOf(const StoreProductData& product) {
    // The title names the rarity of the card itself. The product's type may name another one: when the player has all
    // common cards, the shop sells a rarer card in their place.
    if (const CardAssetData* card = CardOf(product))
        return Localization::Translate("Menu/Shop/Popup/Daily Deal " +
                                       std::string(RarityIdNames[static_cast<std::size_t>(card->Rarity->Id)]));
    return Localization::Translate(product.Type() == ProductType::Tickets ? "Menu/Shop/Popup/Ticket Pack Title"
                                                                          : "Menu/Shop/Popup/Coin Pack Title");
}

// What a card is: its rarity, its league and which part.
static std::string KindOf(const StoreProductData& product) {
    const CardAssetData* card = CardOf(product);
    if (!card) return product.LocalizedDescription();
    return card->Rarity->Name() + "  ·  " + card->League->Name() + "  ·  " + card->TypeName();
}

static std::string DescriptionOf(const StoreProductData& product) {
    if (const CardAssetData* card = CardOf(product)) return card->Description();
    return Localization::Translate(product.Type() == ProductType::Tickets ? "Menu/Shop/Popup/Ticket Pack Description"
                                                                          : "Menu/Shop/Popup/Coin Pack Description");
}

void PopupPurchaseConfirmation::RefreshContentDisplay() {
    const StoreProductData& product = _content.ProductData;
    inspPopUpTitle->Value = TitleOf(product);
    Kind->Value = KindOf(product);
    CardDescription->Value = DescriptionOf(product);
    Item->Show(_content.Ware);
    Item->Card->Owner().SetActive(product.IsCard());
    // A card has a panel of its own. Behind the picture of anything else, `Goods` shows a panel.
    Goods->Owner().SetActive(!product.IsCard());
    Goods->Sprite = _content.Ware.Panel;
    ShowOwnedCards();
    TimeLeft->Owner().SetActive(product.IsCard());
    BuyPrice->Value = ToMoneyFormat(product.Price, product.BuyCurrencyId);
    auto& button = *BuyButton->Get<LocalizedButton>();
    button.Interactable = !product.IsSoldOut();
    button.ChangeColor(CanAfford() ? ButtonColorScheme::Confirm : ButtonColorScheme::Decline);
}

// Shows how many of these cards the player will have after the purchase, and how many the next level needs.
void PopupPurchaseConfirmation::ShowOwnedCards() {
    const StoreProductData& product = _content.ProductData;
    OwnedCards->Owner().SetActive(product.IsCard());
    if (!product.IsCard()) return;
    const auto owned = PlayerData::Self->Inventory.GetCardIfItExists(product.ProductId);
    if (owned && owned->IsMaxed()) return OwnedCards->SetMaxedProgression(Localization::Translate("General/Terms/Max"));
    const int amountAfter = (owned ? owned->Amount : 0) + product.StackSize;
    const int level = owned ? owned->StatLevel : 1;
    // A car at level 1 is locked until the player has enough cards of it. Unlocking doesn't use these cards up: they
    // also count for the car's next level.
    const bool isCar = dynamic_cast<const CarValues*>(MasterCatalog::FindCard(product.ProductId)) != nullptr;
    const bool staysLocked = isCar && level == 1 && amountAfter < InventoryCarData::CardsToUnlock;
    const int needed =
        staysLocked ? InventoryCarData::CardsToUnlock : CardDataCalculator().GetRequiredAmountForNextLevel(level);
    const float progress = Clamp01(static_cast<float>(amountAfter) / static_cast<float>(needed));
    OwnedCards->SetProgressionInstant(progress, amountAfter, needed);
    OwnedCards->CheckAndSetMaxedBarEffects();
}

void PopupPurchaseConfirmation::OnOpenPopup(PopUpManager& manager) {
    PopupBase::OnOpenPopup(manager);
    if (_content.ProductData.IsCard()) Start(CountDown());
}

// Today's deals end at midnight, and the popup closes with them.
Routine PopupPurchaseConfirmation::CountDown() {
    const std::int64_t end = TimeUtils::GetNextResetServerTime();
    for (;;) {
        const double left = TimeUtils::RemainingTime(end);
        TimeLeft->Value = Localization::Translate("Popup/Daily Deal/Timer") + " " + TimeUtils::GetDuration(left) +
                          "  ·  " + std::to_string(_content.ProductData.CurrentStock) + " " +
                          Localization::Translate("Popup/Bundle/General/Left");
        if (left <= 0) break;
        co_await RealSeconds(1);
    }
    Deactivate();
}

static void OfferWhatIsMissing(const StoreProductData& product, const std::function<void()>& buy) {
    const int missing = product.Price - PlayerWalletManager::Instance().GetCurrencyById(product.BuyCurrencyId).Amount;
    Ask<Shop>().OfferMissing(
        product.BuyCurrencyId == Gval::CURRENCY_HARD ? MissingResourceType::Gem : MissingResourceType::Coin, missing,
        product.Price, buy);
}

void PopupPurchaseConfirmation::OnOkClicked() {
    if (_content.ProductData.IsSoldOut()) return;
    // Deactivate clears `_content`. So what is needed after that is copied first.
    const StoreProductData product = _content.ProductData;
    const auto buy = _content.PurchaseAction;
    const bool canAfford = CanAfford();
    Deactivate();
    if (!canAfford) return OfferWhatIsMissing(product, buy);
    if (buy) buy();
}

void PopupPurchaseConfirmation::Deactivate() {
    StopAllRoutines();
    _content = {};
    PopupBase::Deactivate();
}

bool ShowPurchaseConfirmation(const StoreProductData& product, const ShopWare& ware, std::function<void()> onPurchase) {
    PopUpManager* manager = PopUpManager::Instance();
    if (!manager) return false;
    auto content = std::make_shared<PopupPurchaseContent>();
    content->ProductData = product;
    content->Ware = ware;
    content->PurchaseAction = std::move(onPurchase);
    return manager->Show<PopupPurchaseConfirmation>(std::move(content));
}

}  // namespace vexa
