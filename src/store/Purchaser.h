#pragma once

#include <map>
#include <memory>

#include "engine/scene/Signal.h"
#include "gamedata/ChestAssetData.h"
#include "protocol/StoreRecords.h"
#include "services/AppStore.h"

namespace vexa {

struct CardAssetData;

// A pack of gems for money.
struct IAPProductItem {
    std::string ConsumableID;
    std::string RewardCurrencyId;
    int RewardCurrencyAmount = 0;
    Sprite Icon;
    std::string Description;
    std::string LocalizedTag;
    std::string LocalizedPrice;
};

// Something that is sold in one piece: a crate with cards, gems and coins, or the VIP week.
struct IAPBundleItem {
    std::string ConsumableID;
    std::string BundleContent;        // chest id; empty for VIP
    std::string Tag;                  // a term of the translations
    std::string Description;          // also a term of the translations
    std::string FloaterText;          // another term: what the button of a hot offer says
    int ValuePercentage = 0;          // how much more the contents would cost if bought one by one, in percent
    std::string ValueIAPReferenceId;  // the gem pack whose price the offer shows for comparison; may be empty
    bool IsListed = true;             // in the shop; other bundles are only offered for a while
    // Only set for an early access bundle, which sells cars of this league to players who haven't opened the league
    // yet. Unlike the other bundles, it costs gems instead of money.
    std::string EarlyLeague;
    std::string LocalizedPrice;

    std::string Name() const;
    bool IsVIP() const { return BundleContent.empty(); }
    // True for an early access bundle when the player has opened its league. The shop no longer offers the bundle then.
    bool IsOver() const;
    // The first car whose cards are in the bundle; null when there are none.
    const CardAssetData* GetBundleCarCard() const;

    static void Describe(auto& type) {
        type.Field("ConsumableID", &IAPBundleItem::ConsumableID);
        type.Field("BundleContent", &IAPBundleItem::BundleContent);
        type.Field("Tag", &IAPBundleItem::Tag);
        type.Field("Description", &IAPBundleItem::Description);
        type.Field("FloaterText", &IAPBundleItem::FloaterText);
        type.Field("ValuePercentage", &IAPBundleItem::ValuePercentage);
        type.Field("ValueIAPReferenceId", &IAPBundleItem::ValueIAPReferenceId);
        type.Field("IsListed", &IAPBundleItem::IsListed);
        type.Field("EarlyLeague", &IAPBundleItem::EarlyLeague);
    }
};

// Sells for money. First the server checks a payment. Then the player's record gets the goods, together with a mark
// which says that this payment's goods were handed over. When the record is saved, the store is told that the payment
// is settled. Until then the store brings the payment again at each start, and the mark keeps the player from getting
// the goods twice.
class Purchaser : public Component {
public:
    static Purchaser& Instance();

    // Called when a player has signed in: goes on with his unfinished payments, and finds out whether he is a VIP.
    void Initialize();
    // Uses another store than the game's own.
    void Initialize(std::unique_ptr<AppStore> store);
    bool IsInitialized() const { return _store != nullptr; }
    void BuyProductID(const std::string& productId);

    const std::vector<IAPProductItem>& ActiveIAPCatalog();
    const std::vector<IAPBundleItem>& IAPBundleCatalog();
    const IAPBundleItem* FindBundle(const std::string& productId);
    static constexpr const char* VIPProduct = "vip_week";

    // Sent with the product's id, after its goods were handed over.
    Signal<const std::string&> OnPurchaseCompleted;
    // Asks the server; replaced in tests.
    std::function<void(const std::string& receipt, std::function<void(const CheckedReceiptDTO&)>)> CheckReceipt;

    void OnFrame() override;

private:
    enum class Stage {
        Unchecked,  // the server hasn't said yet whether it is paid
        Paid,       // its goods can be handed over
        Granted,    // the player has its goods, and the store is to hear of it
        // The catalog doesn't have its goods, or can't open its crate. The payment waits for the next start of the
        // game: by then, an update may have mended the catalog.
        WithoutGoods,
    };
    struct Payment {
        AppStorePurchase Purchase;
        Stage Reached = Stage::Unchecked;
        double AskedAt = -1e9;          // when the server was last asked; at first long ago
        double TriedToSettleAt = -1e9;  // when the store was last asked to settle the payment
    };
    struct Goods;

    void ForgetSettledMarks();  // takes the marks of settled payments out of the player's record
    void ShareSubscriptions();  // with the player's other devices
    void UpdateVIPStatus();

    void MakeCatalog();
    void MakePacks();
    void MakeBundles();
    std::string PriceOf(const std::string& productId) const;
    void RenewForLanguage();
    const IAPProductItem* FindPack(const std::string& productId);

    void TellFailure(const std::string& productId, PurchaseFailureReason reason);
    void FollowPayments();
    void TakeNextStep(Payment& payment);
    void AskServer(Payment& payment);
    Goods FindGoods(const std::string& productId);
    // Hands over the goods, if that is possible now.
    void Grant(Payment& payment);
    void Settle(Payment& payment);
    void ReportSale(const AppStorePurchase& purchase);

    std::unique_ptr<AppStore> _store;
    std::vector<IAPProductItem> _packs;
    std::vector<IAPBundleItem> _bundles;
    int _language = 0;                         // of the texts in _packs and _bundles
    std::map<std::string, Payment> _payments;  // by transaction
    double _nextLook = 0;                      // when the payments are looked at again
    bool _hasReceipts = false;                 // the server has sent the player's receipts
    // The player has paid for something while he played on another server. The goods wait until he plays there again,
    // and he still has to be told.
    bool _mustTellOfGoodsOnOtherServer = false;
};

}  // namespace vexa
