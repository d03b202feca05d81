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

namespace vexa {

static constexpr std::string_view Mark = "Paid";  // a payment's mark in the player's record begins with it

static std::string MarkOf(const AppStorePurchase& purchase) { return std::string(Mark) + purchase.Transaction; }

std::string IAPBundleItem::Name() const {
    return Localization::Translate(std::string(Constants::BUNDLE_NAME_PATH) + ConsumableID);
}

bool IAPBundleItem::IsOver() const {
    return !EarlyLeague.empty() && PlayerData::Self->Progression.CareerTrophies >=
                                       MasterCatalog::GetLeague(EarlyLeague).UnlockTrophyRequirement;
}

const CardAssetData* IAPBundleItem::GetBundleCarCard() const {
    if (IsVIP()) return nullptr;
    for (const DropCardStack& stack : MasterCatalog::GetChest(BundleContent).PredeterminedCardStacks)
        if (const CardAssetData* card = MasterCatalog::FindCard(stack.CardId); card && card->Type == CarPartType::Car)
            return card;
    return nullptr;
}

Purchaser& Purchaser::Instance() { return TheOne<Purchaser>("Purchaser"); }

void Purchaser::Initialize() {
    if (!IsInitialized()) Initialize(std::make_unique<LocalAppStore>());
    _payments.clear();
    _waitsElsewhere = _store->HasUnfinishedElsewhere();  // in a garage on another server
    ForgetSettledMarks();
    RestoreReceipts();
    UpdateVIPStatus();
}

void Purchaser::RestoreReceipts() {
    _hasReceipts = false;
    // The server keeps what it is shown, and sends it to the player's other devices.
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

void Purchaser::Initialize(std::unique_ptr<AppStore> store) {
    _store = std::move(store);
    if (!CheckReceipt)  // tests bring their own
        CheckReceipt = [](const std::string& receipt, std::function<void(const CheckedReceiptDTO&)> answer) {
            ServerAPI::StoreAPI::CheckReceipt(
                [answer = std::move(answer)](const Result<CheckedReceiptDTO>& result) {
                    if (!result.Error) answer(result.Data);
                },
                receipt);
        };
    MakeCatalog();
}

// Removes marks of payments that the store settled just before the game ended.
void Purchaser::ForgetSettledMarks() {
    std::erase_if(PlayerData::Self->Progression.Modifiers, [&](const PlayerModifier& modifier) {
        return modifier.Id.starts_with(Mark) && _store->IsConfirmed(modifier.Id.substr(Mark.size()));
    });
}

// Texts and prices are written anew when the player has chosen another language.
void Purchaser::RenewForLanguage() {
    if (_store && _language != Localization::Version()) MakeCatalog();
}

const std::vector<IAPProductItem>& Purchaser::ActiveIAPCatalog() {
    RenewForLanguage();
    return _products;
}

const std::vector<IAPBundleItem>& Purchaser::IAPBundleCatalog() {
    RenewForLanguage();
    return _bundles;
}

void Purchaser::MakeCatalog() {
    _language = Localization::Version();
    _products.clear();
    const auto priceOf = [this](const std::string& id) {
        const AppStoreProduct* product = _store->Find(id);
        return product ? product->LocalizedPrice() : "";
    };
    const auto& catalog = GameConfig::IAPProductsCatalog.Products;
    constexpr std::size_t ourStore = 1;  // the local one
    for (const std::string& id : GameConfig::IAPStoreConfigurations.Stores.at(ourStore).ProductIds) {
        const auto listed = std::ranges::find(catalog, id, &IAPProductDTO::ConsumableID);
        if (listed == catalog.end()) continue;
        const IapAssetData& visual = MasterCatalog::SpriteCatalog().GetIapVisualData(listed->IAPAssetId);
        _products.push_back({id, listed->RewardCurrency.Id, listed->RewardCurrency.Amount, visual.Icon,
                             Localization::Translate(visual.LocalisationKey),
                             listed->Tag.empty() ? "" : Localization::Translate(listed->Tag), priceOf(id)});
    }
    const auto bundles =
        FromJson<std::vector<IAPBundleItem>>(Files::ReadJson(Files::Content() / "catalog" / "bundles.json"));
    _bundles.assign(bundles.begin(), bundles.end());  // keeps its memory: offers on the screen point into it
    for (IAPBundleItem& bundle : _bundles)
        bundle.LocalizedPrice = bundle.EarlyLeague.empty()
                                    ? priceOf(bundle.ConsumableID)
                                    : ToMoneyFormat(GameConfig::Economy.EarlyAccessBundleGemPrice, Gval::CURRENCY_HARD);
}

const IAPBundleItem* Purchaser::FindBundle(const std::string& productId) {
    RenewForLanguage();
    const auto found = std::ranges::find(_bundles, productId, &IAPBundleItem::ConsumableID);
    return found == _bundles.end() ? nullptr : &*found;
}

void Purchaser::BuyProductID(const std::string& productId) {
    ShopProcessingMask::StartProcessing();
    if (!IsInitialized()) return TellFailure(productId, PurchaseFailureReason::PurchasingUnavailable);
    const Ref<Purchaser> self = this;
    const IAPBundleItem* bundle = FindBundle(productId);  // first: in a new language it makes _products anew, too
    const auto pack = std::ranges::find(_products, productId, &IAPProductItem::ConsumableID);
    Sprite picture;
    if (pack != _products.end()) picture = pack->Icon;
    if (bundle) picture = ShopWare::Of(*bundle).Picture;
    _store->Buy(productId, picture, [self, productId](PurchaseFailureReason reason) {
        if (self) self->TellFailure(productId, reason);
    });
}

void Purchaser::TellFailure(const std::string& productId, PurchaseFailureReason reason) {
    const bool hasReason = reason != PurchaseFailureReason::UserCancelled && reason != PurchaseFailureReason::Unknown;
    if (!hasReason)
        ShopProcessingMask::Hide();  // the player needs no message about it
    else
        ShopProcessingMask::ShowFailure(reason);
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
    if (_waitsElsewhere && notices) {
        notices->ShowNews(Localization::Translate("Menu/Shop/Processing/Elsewhere"));
        _waitsElsewhere = false;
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
        case Stage::Paid:
            // The mark is there when an earlier run of the game has given the goods.
            if (PlayerData::Self->Progression.HasModifier(MarkOf(payment.Purchase)) || Grant(payment))
                payment.Reached = Stage::Granted;
            return;
        case Stage::Waits:  // until the next start, which may bring a catalog with its goods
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
        const auto followed = self->_payments.find(purchase.Transaction);
        if (followed == self->_payments.end() || followed->second.Reached != Stage::Unchecked) return;
        if (checked.IsPaid && checked.Product == purchase.Product) {
            followed->second.Reached = Stage::Paid;
            return;
        }
        // Refused by the server: the store is told that it is settled, or it would bring the payment at each start.
        if (self->_store->Confirm(purchase.Transaction)) self->_payments.erase(followed);
        self->TellFailure(purchase.Product, PurchaseFailureReason::SignatureInvalid);
    });
}

// The goods and the mark that they were given are saved together.
bool Purchaser::Grant(Payment& payment) {
    const AppStorePurchase purchase = payment.Purchase;
    const bool isAwaited = ShopProcessingMask::IsShown();  // by the player, who has just paid
    PlayerProgression& progression = PlayerData::Self->Progression;
    const IAPBundleItem* bundle = FindBundle(purchase.Product);
    const auto pack = std::ranges::find(_products, purchase.Product, &IAPProductItem::ConsumableID);
    std::optional<ChestContent> content;
    try {
        if (!bundle && pack == _products.end()) throw std::runtime_error("nobody sells it any more");
        if (bundle && !bundle->IsVIP()) content = DrawContent(MasterCatalog::GetChest(bundle->BundleContent));
    } catch (const std::exception& error) {
        LogError("The payment for " + purchase.Product + " waits: " + error.what());
        payment.Reached = Stage::Waits;
        if (isAwaited) ShopProcessingMask::ShowFailure(PurchaseFailureReason::ExistingPurchasePending);
        return false;
    }
    if (content && !Ask<LootScreen>().MayOpen()) return false;  // tried again soon
    const auto markOnce = [&](std::string_view id) {
        if (!progression.HasModifier(id)) progression.AddModifier(id, 0);
    };
    markOnce(MarkOf(purchase));
    markOnce(Constants::MODIFIER_COMMERCIAL_BREAKS_DISABLED);
    if (pack != _products.end())
        PlayerWalletManager::Instance().IncrementBy(
            pack->RewardCurrencyId, pack->RewardCurrencyAmount, SaveLater, Constants::RESOURCE_ITEM_TYPE_GEMPACK,
            "shop_" + pack->RewardCurrencyId + "_" + std::to_string(pack->RewardCurrencyAmount), WithExplosion);
    if (content) {
        markOnce(Constants::MODIFIER_BUNDLE_PURCHASED);
        Ask<LootScreen>().Show(OpenChest(*content));
    }
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    const bool isVIP = purchase.Product == VIPProduct;
    if (isVIP || !isAwaited)
        if (auto* notices = InGameNotificationPanel::Instance())
            notices->ShowTranslatedNotification(isVIP ? "Menu/Shop/VIP/Welcome" : "Menu/Shop/Processing/Arrived");
    ShopProcessingMask::Hide();
    OnPurchaseCompleted(purchase.Product);
    return true;
}

static constexpr double ConfirmAgainAfter = 5;  // seconds, while the disk is full

// The payment's mark stays until the store has noted the payment as settled. If neither knew of it, its goods would
// come again.
void Purchaser::Settle(Payment& payment) {
    if (Time::UnscaledNow() < payment.TriedToSettleAt + ConfirmAgainAfter) return;
    payment.TriedToSettleAt = Time::UnscaledNow();
    const AppStorePurchase purchase = payment.Purchase;
    if (!_store->Confirm(purchase.Transaction)) return;
    PlayerData::Self->Progression.RemoveModifier(MarkOf(purchase));
    ServicesController::PlayerDataService().UpdateProgression();
    const AppStoreProduct* product = _store->Find(purchase.Product);
    AnalyticsProperties told{{"price_local", product ? static_cast<double>(product->Price) : 0.0},
                             {"price_local_code", product ? product->Currency : ""},
                             {"pack_id", purchase.Product},
                             {"transaction_id", purchase.Transaction},
                             {"purchase_date", IsoDate::Of(static_cast<std::int64_t>(Time::UnixNow()))},
                             {"type", purchase.Product == VIPProduct ? "Subscription" : "Consumable"}};
    if (!purchase.Receipt.empty()) told["receipt"] = purchase.Receipt;
    Analytics::LogEvent("SHOP_PURCHASE_ADDED", told);
    Ostrel::Api::IapPurchased(purchase.Product, product ? product->Price : 0);
    OrvelFacebook::Instance().LogPurchase({product ? product->Price : 0, product ? product->Currency : "",
                                           purchase.Product,
                                           purchase.Product == VIPProduct ? "Subscription"
                                           : FindBundle(purchase.Product) ? "Bundle"
                                                                          : "GemPack"});
    _payments.erase(purchase.Transaction);
    UpdateVIPStatus();
}

void Purchaser::UpdateVIPStatus() {
    if (!PlayerData::Self || !_store) return;
    PlayerProfile& profile = PlayerData::Self->Profile;
    // The player may have paid on another device: only the server's receipts end his VIP time.
    const bool isVIP = _store->IsSubscribed(VIPProduct) || (profile.IsVIP && !_hasReceipts);
    if (profile.IsVIP == isVIP) return;
    profile.IsVIP = isVIP;
    CupManager::Instance().UpdateVIPFlag();
    if (MainController* root = MainController::Instance())
        root->GlobalEventManager().QueueEvent(
            PlayerEditedEvent(MasterCatalog::SpriteCatalog().CurrentAvatar(), profile.Name, profile.CountryCode));
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
}

}  // namespace vexa
