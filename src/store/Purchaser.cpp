#include "store/Purchaser.h"

#include <algorithm>
#include <optional>

#include "backend/GameConfig.h"
#include "backend/ServerAPI.h"
#include "career/CupManager.h"
#include "core/flow/MainController.h"
#include "core/popups/InGameNotificationPanel.h"
#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TheOne.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Files.h"
#include "engine/base/Localization.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerEditedEvent.h"
#include "player/record/PlayerWalletManager.h"
#include "player/saving/ServicesController.h"
#include "protocol/IsoDate.h"
#include "services/Analytics.h"
#include "services/accounts/OrvelFacebook.h"
#include "services/ostrel/Api.h"
#include "store/LootGrants.h"
#include "store/LootScreen.h"
#include "store/ShopProcessingMask.h"
#include "store/UIStoreProductItem.h"

// A payment goes through these steps:
// 1. The player pays on the page of the store (AppStore), which then lists the payment with its receipt.
// 2. The server says whether the receipt is good.
// 3. The player gets the goods. His record gets them together with a mark, so that they can't come twice.
// 4. When the record is saved, the store is told that the payment is settled, and the mark is taken off.
// If the game ends on the way, the store lists the payment again at the next start.
namespace vexa {

static constexpr std::string_view Mark = "Paid";  // the mark is this word with the payment's number behind it

static std::string MarkOf(const AppStorePurchase& purchase) { return std::string(Mark) + purchase.Transaction; }

std::string IAPBundleItem::Name() const {
    return Localization::Translate(std::string(Constants::BUNDLE_NAME_PATH) + ConsumableID);
}

// An early access bundle sells cars of a league that the player can't race in yet. It ends when the league opens.
bool IAPBundleItem::IsOver() const {
    const bool isEarlyAccess = !EarlyLeague.empty();
    if (!isEarlyAccess) return false;
    const int neededTrophies = MasterCatalog::GetLeague(EarlyLeague).UnlockTrophyRequirement;
    return PlayerData::Self->Progression.CareerTrophies >= neededTrophies;
}

const CardAssetData* IAPBundleItem::GetBundleCarCard() const {
    if (IsVIP()) return nullptr;
    for (const DropCardStack& stack : MasterCatalog::GetChest(BundleContent).PredeterminedCardStacks) {
        const CardAssetData* card = MasterCatalog::FindCard(stack.CardId);
        if (card && card->Type == CarPartType::Car) return card;
    }
    return nullptr;
}

Purchaser& Purchaser::Instance() { return TheOne<Purchaser>("Purchaser"); }

// Called each time that a player has signed in.
void Purchaser::Initialize() {
    if (!IsInitialized()) Initialize(std::make_unique<LocalAppStore>());
    _payments.clear();
    _mustTellOfGoodsOnOtherServer = _store->HasUnfinishedElsewhere();
    ForgetSettledMarks();
    ShareSubscriptions();
    UpdateVIPStatus();
}

// Calls back only when the server answers.
static void AskServerForCheck(const std::string& receipt, std::function<void(const CheckedReceiptDTO&)> onAnswer) {
    ServerAPI::StoreAPI::CheckReceipt(
        [onAnswer = std::move(onAnswer)](const Result<CheckedReceiptDTO>& result) {
            if (!result.Error) onAnswer(result.Data);
        },
        receipt);
}

void Purchaser::Initialize(std::unique_ptr<AppStore> store) {
    _store = std::move(store);
    if (!CheckReceipt) CheckReceipt = AskServerForCheck;  // tests have set their own before
    MakeCatalog();
}

// The game may have ended when the store had just settled a payment, and the mark was still there.
void Purchaser::ForgetSettledMarks() {
    std::erase_if(PlayerData::Self->Progression.Modifiers, [&](const PlayerModifier& modifier) {
        return modifier.Id.starts_with(Mark) && _store->IsConfirmed(modifier.Id.substr(Mark.size()));
    });
}

// A subscription, which is a VIP week, holds on all of the player's devices. The server keeps each receipt that it is
// asked about. So this device shows the server its own receipts, and takes over the receipts of the other devices.
void Purchaser::ShareSubscriptions() {
    _hasReceipts = false;
    for (const std::string& receipt : _store->Subscriptions()) CheckReceipt(receipt, [](const CheckedReceiptDTO&) {});
    ServerAPI::StoreAPI::GetReceipts([self = Ref<Purchaser>(this)](const Result<std::vector<ReceiptDTO>>& result) {
        if (!self || result.Error) return;
        std::vector<std::string> receipts;
        for (const ReceiptDTO& receipt : result.Data) receipts.push_back(receipt.Receipt);
        self->_store->Restore(receipts);
        self->_hasReceipts = true;
        self->UpdateVIPStatus();
    });
}

void Purchaser::UpdateVIPStatus() {
    if (!PlayerData::Self || !_store) return;
    PlayerProfile& profile = PlayerData::Self->Profile;
    // Until the server has sent its receipts, a VIP stays one: he may have paid on another device.
    const bool mayHavePaidElsewhere = profile.IsVIP && !_hasReceipts;
    const bool isVIP = _store->IsSubscribed(VIPProduct) || mayHavePaidElsewhere;
    if (profile.IsVIP == isVIP) return;
    profile.IsVIP = isVIP;
    CupManager::Instance().UpdateVIPFlag();
    if (MainController* root = MainController::Instance())  // the menu writes a sign behind a VIP's name
        root->GlobalEventManager().QueueEvent(
            PlayerEditedEvent(MasterCatalog::SpriteCatalog().CurrentAvatar(), profile.Name, profile.CountryCode));
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

// What is sold: packs hold gems, bundles a crate or the VIP week.

void Purchaser::MakeCatalog() {
    _language = Localization::Version();
    MakePacks();
    MakeBundles();
}

void Purchaser::MakePacks() {
    _packs.clear();
    const auto& catalog = GameConfig::IAPProductsCatalog.Products;
    constexpr std::size_t ourStore = 1;  // the local one
    for (const std::string& id : GameConfig::IAPStoreConfigurations.Stores.at(ourStore).ProductIds) {
        const auto listed = std::ranges::find(catalog, id, &IAPProductDTO::ConsumableID);
        if (listed == catalog.end()) continue;
        const IapAssetData& visual = MasterCatalog::SpriteCatalog().GetIapVisualData(listed->IAPAssetId);
        _packs.push_back({id, listed->RewardCurrency.Id, listed->RewardCurrency.Amount, visual.Icon,
                          Localization::Translate(visual.LocalisationKey),
                          listed->Tag.empty() ? "" : Localization::Translate(listed->Tag), PriceOf(id)});
    }
}

void Purchaser::MakeBundles() {
    const auto bundles =
        FromJson<std::vector<IAPBundleItem>>(Files::ReadJson(Files::Content() / "catalog" / "bundles.json"));
    _bundles.assign(bundles.begin(), bundles.end());  // keeps its memory: offers on the screen point into it
    for (IAPBundleItem& bundle : _bundles) {
        const bool isEarlyAccess = !bundle.EarlyLeague.empty();  // such a bundle costs gems
        bundle.LocalizedPrice = isEarlyAccess
                                    ? ToMoneyFormat(GameConfig::Economy.EarlyAccessBundleGemPrice, Gval::CURRENCY_HARD)
                                    : PriceOf(bundle.ConsumableID);
    }
}

std::string Purchaser::PriceOf(const std::string& productId) const {
    const AppStoreProduct* product = _store->Find(productId);
    return product ? product->LocalizedPrice() : "";
}

// Texts and prices are written anew when the player has chosen another language.
void Purchaser::RenewForLanguage() {
    if (_store && _language != Localization::Version()) MakeCatalog();
}

const std::vector<IAPProductItem>& Purchaser::ActiveIAPCatalog() {
    RenewForLanguage();
    return _packs;
}

const std::vector<IAPBundleItem>& Purchaser::IAPBundleCatalog() {
    RenewForLanguage();
    return _bundles;
}

const IAPProductItem* Purchaser::FindPack(const std::string& productId) {
    RenewForLanguage();
    const auto found = std::ranges::find(_packs, productId, &IAPProductItem::ConsumableID);
    return found == _packs.end() ? nullptr : &*found;
}

const IAPBundleItem* Purchaser::FindBundle(const std::string& productId) {
    RenewForLanguage();
    const auto found = std::ranges::find(_bundles, productId, &IAPBundleItem::ConsumableID);
    return found == _bundles.end() ? nullptr : &*found;
}

// The way of a payment.

void Purchaser::BuyProductID(const std::string& productId) {
    ShopProcessingMask::StartProcessing();
    if (!IsInitialized()) return TellFailure(productId, PurchaseFailureReason::PurchasingUnavailable);
    Sprite picture;
    if (const IAPProductItem* pack = FindPack(productId)) picture = pack->Icon;
    if (const IAPBundleItem* bundle = FindBundle(productId)) picture = ShopWare::Of(*bundle).Picture;
    _store->Buy(productId, picture, [self = Ref<Purchaser>(this), productId](PurchaseFailureReason reason) {
        if (self) self->TellFailure(productId, reason);
    });
}

void Purchaser::TellFailure(const std::string& productId, PurchaseFailureReason reason) {
    const bool needsMessage =
        reason != PurchaseFailureReason::UserCancelled && reason != PurchaseFailureReason::Unknown;
    if (needsMessage)
        ShopProcessingMask::ShowFailure(reason);
    else
        ShopProcessingMask::Hide();
    Analytics::LogEvent("SHOP_PURCHASE_FAILED", {{"pack_id", productId}, {"reason", std::string(NameOf(reason))}});
    const AppStoreProduct* product = _store ? _store->Find(productId) : nullptr;
    Ostrel::Api::IapPurchaseFailed(productId, product ? product->Price : 0, std::string(NameOf(reason)));
}

void Purchaser::OnFrame() {
    if (!IsInitialized() || !PlayerData::Self || Time::UnscaledNow() < _nextLook) return;
    _nextLook = Time::UnscaledNow() + 0.25;
    FollowPayments();
    UpdateVIPStatus();  // the VIP week may end while the game runs
    auto* notices = InGameNotificationPanel::Instance();
    if (_mustTellOfGoodsOnOtherServer && notices) {
        notices->ShowNews(Localization::Translate("Menu/Shop/Processing/Elsewhere"));
        _mustTellOfGoodsOnOtherServer = false;
    }
}

void Purchaser::FollowPayments() {
    for (const AppStorePurchase& purchase : _store->Unfinished())
        if (!_payments.contains(purchase.Transaction)) _payments[purchase.Transaction] = {purchase};
    std::vector<std::string> open;  // listed first, because a settled payment leaves _payments
    for (const auto& [transaction, payment] : _payments) open.push_back(transaction);
    for (const std::string& transaction : open) TakeNextStep(_payments.at(transaction));
}

void Purchaser::TakeNextStep(Payment& payment) {
    switch (payment.Reached) {
        case Stage::Unchecked:
            return AskServer(payment);
        case Stage::Paid: {
            // True when the game ended after the goods were handed over, but before the payment was settled.
            const bool hasGoods = PlayerData::Self->Progression.HasModifier(MarkOf(payment.Purchase));
            if (hasGoods)
                payment.Reached = Stage::Granted;
            else
                Grant(payment);
            return;
        }
        case Stage::WithoutGoods:  // it waits for the next start
            return;
        case Stage::Granted:
            if (ServicesController::PlayerDataService().IsSaved()) Settle(payment);
            return;
    }
}

static constexpr double AskAgainAfter = 20;  // seconds without an answer

void Purchaser::AskServer(Payment& payment) {
    if (Time::UnscaledNow() < payment.AskedAt + AskAgainAfter) return;
    payment.AskedAt = Time::UnscaledNow();
    const Ref<Purchaser> self = this;
    CheckReceipt(payment.Purchase.Receipt, [self, purchase = payment.Purchase](const CheckedReceiptDTO& checked) {
        if (!self) return;
        // When an answer takes long, the server is asked again. Only its first answer counts: by the second one, the
        // payment has gone on, or is settled and no longer listed.
        const auto asked = self->_payments.find(purchase.Transaction);
        if (asked == self->_payments.end() || asked->second.Reached != Stage::Unchecked) return;
        if (checked.IsPaid && checked.Product == purchase.Product) {
            asked->second.Reached = Stage::Paid;
            return;
        }
        // The receipt is false. The payment counts as settled, or the store would bring it again at each start.
        if (self->_store->Confirm(purchase.Transaction)) self->_payments.erase(asked);
        self->TellFailure(purchase.Product, PurchaseFailureReason::SignatureInvalid);
    });
}

struct Purchaser::Goods {
    const IAPProductItem* Pack = nullptr;
    std::optional<ChestContent> Crate;  // null for a pack, and for the VIP week, of which the store keeps account
};

// Finds what the player gets for his payment, and chooses the content of a crate by chance. Throws when the product
// isn't sold any more, or when its crate can't be opened.
Purchaser::Goods Purchaser::FindGoods(const std::string& productId) {
    const IAPProductItem* pack = FindPack(productId);
    const IAPBundleItem* bundle = FindBundle(productId);
    if (!pack && !bundle) throw std::runtime_error("nobody sells it any more");
    Goods goods{pack, {}};
    if (bundle && !bundle->IsVIP()) goods.Crate = ChooseContent(MasterCatalog::GetChest(bundle->BundleContent));
    return goods;
}

void Purchaser::Grant(Payment& payment) {
    const AppStorePurchase purchase = payment.Purchase;
    const bool isPlayerWaiting = ShopProcessingMask::IsShown();  // false when the payment goes through only later
    Goods goods;
    try {
        goods = FindGoods(purchase.Product);
    } catch (const std::exception& error) {
        LogError("The payment for " + purchase.Product + " waits: " + error.what());
        payment.Reached = Stage::WithoutGoods;
        if (isPlayerWaiting) ShopProcessingMask::ShowFailure(PurchaseFailureReason::ExistingPurchasePending);
        return;
    }
    if (goods.Crate && !Ask<LootScreen>().MayOpen()) return;  // tried again soon

    PlayerProgression& progression = PlayerData::Self->Progression;
    const auto markOnce = [&](std::string_view id) {
        if (!progression.HasModifier(id)) progression.AddModifier(id, 0);  // its value isn't used
    };
    markOnce(MarkOf(purchase));
    markOnce(Constants::MODIFIER_COMMERCIAL_BREAKS_DISABLED);
    if (goods.Pack) {
        const std::string& currency = goods.Pack->RewardCurrencyId;
        const int amount = goods.Pack->RewardCurrencyAmount;
        PlayerWalletManager::Instance().IncrementBy(currency, amount, SaveLater, Constants::RESOURCE_ITEM_TYPE_GEMPACK,
                                                    "shop_" + currency + "_" + std::to_string(amount), WithExplosion);
    }
    if (goods.Crate) {
        markOnce(Constants::MODIFIER_BUNDLE_PURCHASED);
        Ask<LootScreen>().Show(OpenChest(*goods.Crate));
    }
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);

    const bool isVIP = purchase.Product == VIPProduct;
    auto* notices = InGameNotificationPanel::Instance();
    if (notices && (isVIP || !isPlayerWaiting))
        notices->ShowTranslatedNotification(isVIP ? "Menu/Shop/VIP/Welcome" : "Menu/Shop/Processing/Arrived");
    ShopProcessingMask::Hide();
    OnPurchaseCompleted(purchase.Product);
    payment.Reached = Stage::Granted;
}

static constexpr double SettleAgainAfter = 5;  // seconds, while the store can't write because the disk is full

void Purchaser::Settle(Payment& payment) {
    if (Time::UnscaledNow() < payment.TriedToSettleAt + SettleAgainAfter) return;
    payment.TriedToSettleAt = Time::UnscaledNow();
    const AppStorePurchase purchase = payment.Purchase;
    if (!_store->Confirm(purchase.Transaction)) return;
    // The mark is taken off only after the store has noted that the payment is settled. If the game ended when there
    // was neither a mark nor that note, the player would get the goods again.
    PlayerData::Self->Progression.RemoveModifier(MarkOf(purchase));
    ServicesController::PlayerDataService().UpdateProgression();
    ReportSale(purchase);
    _payments.erase(purchase.Transaction);
    UpdateVIPStatus();
}

void Purchaser::ReportSale(const AppStorePurchase& purchase) {
    const AppStoreProduct* product = _store->Find(purchase.Product);
    const float price = product ? product->Price : 0;
    const std::string currency = product ? product->Currency : "";
    const bool isSubscription = purchase.Product == VIPProduct;
    AnalyticsProperties told{{"price_local", static_cast<double>(price)},
                             {"price_local_code", currency},
                             {"pack_id", purchase.Product},
                             {"transaction_id", purchase.Transaction},
                             {"purchase_date", IsoDate::Of(static_cast<std::int64_t>(Time::UnixNow()))},
                             {"type", isSubscription ? "Subscription" : "Consumable"}};
    if (!purchase.Receipt.empty()) told["receipt"] = purchase.Receipt;
    Analytics::LogEvent("SHOP_PURCHASE_ADDED", told);
    Ostrel::Api::IapPurchased(purchase.Product, price);

    std::string kind = FindBundle(purchase.Product) ? "Bundle" : "GemPack";
    if (isSubscription) kind = "Subscription";
    OrvelFacebook::Instance().LogPurchase({price, currency, purchase.Product, kind});
}

}  // namespace vexa
