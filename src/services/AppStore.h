#pragma once

#include <functional>
#include <optional>
#include <string>
#include <vector>

#include "core/UseEngine.h"

namespace vexa {

enum class PurchaseFailureReason {
    PurchasingUnavailable,
    ExistingPurchasePending,
    ProductUnavailable,
    SignatureInvalid,
    UserCancelled,
    PaymentDeclined,
    DuplicateTransaction,
    Unknown,
};
std::string_view NameOf(PurchaseFailureReason reason);

struct AppStoreProduct {
    std::string Id;
    float Price = 0;
    std::string Currency;  // ISO code
    bool IsSubscription = false;
    std::string LocalizedPrice() const;

    static void Describe(auto& type) {
        type.Field("Id", &AppStoreProduct::Id);
        type.Field("Price", &AppStoreProduct::Price);
        type.Field("Currency", &AppStoreProduct::Currency);
        type.Field("IsSubscription", &AppStoreProduct::IsSubscription);
    }
};

// A purchase that is paid, but not confirmed yet.
struct AppStorePurchase {
    std::string Transaction;
    std::string Product;
    std::string Receipt;
};

// What the game needs of a store that takes money.
class AppStore {
public:
    virtual ~AppStore() = default;
    // Null for a product that the store doesn't sell.
    virtual const AppStoreProduct* Find(const std::string& product) const = 0;
    // Lets the player pay, and shows him the picture of what he gets. Calls back when he didn't pay, or when his
    // payment is still on its way. Each payment appears in `Unfinished` once it has gone through.
    virtual void Buy(const std::string& product, const std::string& picture,
                     std::function<void(PurchaseFailureReason)> onFailure) = 0;
    // A garage is all that a player owns on one server. These are the open garage's purchases that are paid, but not
    // confirmed yet. Each stays here until Confirm is called for it, over restarts too.
    virtual std::vector<AppStorePurchase> Unfinished() = 0;
    // True when something was paid in a garage on another server. Its goods wait until that garage is open again.
    virtual bool HasUnfinishedElsewhere() { return false; }
    // False when the store couldn't save the confirmation. The purchase then stays in `Unfinished`.
    virtual bool Confirm(const std::string& transaction) = 0;
    virtual bool IsConfirmed(const std::string& transaction) = 0;
    virtual bool IsSubscribed(const std::string& product) = 0;
    // The receipts of the subscriptions that run: they hold on every server.
    virtual std::vector<std::string> Subscriptions() { return {}; }
    // Takes over subscriptions that may have been paid on another device. Their receipts come from the game server, to
    // which the other device has shown them.
    virtual void Restore(const std::vector<std::string>&) {}
};

// The store inside the game: it keeps its books in the player's folder, and no money flows.
class LocalAppStore : public AppStore {
public:
    LocalAppStore();

    const AppStoreProduct* Find(const std::string& product) const override;
    void Buy(const std::string& product, const std::string& picture,
             std::function<void(PurchaseFailureReason)> onFailure) override;
    std::vector<AppStorePurchase> Unfinished() override;
    bool HasUnfinishedElsewhere() override;
    bool Confirm(const std::string& transaction) override;
    bool IsConfirmed(const std::string& transaction) override;
    bool IsSubscribed(const std::string& product) override;
    std::vector<std::string> Subscriptions() override;
    void Restore(const std::vector<std::string>& receipts) override;

    // Writes down a payment that goes through after `delay` seconds. If it can't be written, nothing is paid, and the
    // answer is false.
    bool TakePayment(const std::string& product, int delay);

    struct Entry {
        std::string Transaction;
        std::string Product;
        std::int64_t Date = 0;  // when the payment goes through, in unix seconds
        bool IsConfirmed = false;
        // Usually 0. If the clock is set back after the payment, `Date` lies in the future. Then this is the moment at
        // which the game noticed it.
        std::int64_t AheadSince = 0;
        // Usually 0. If the clock was set back before the payment, `Date` is too early. Then this is the latest time
        // that the clock had shown until the payment.
        std::int64_t SetBackFrom = 0;
        // The key and the address of the server with the garage that gets the goods. Empty for a subscription, which
        // holds in all garages, and in an entry of an earlier version.
        std::string Server = {}, Address = {};

        bool operator==(const Entry&) const = default;
        static void Describe(auto& type) {
            type.Field("Transaction", &Entry::Transaction);
            type.Field("Product", &Entry::Product);
            type.Field("Date", &Entry::Date);
            type.Field("IsConfirmed", &Entry::IsConfirmed);
            type.Field("AheadSince", &Entry::AheadSince);
            type.Field("SetBackFrom", &Entry::SetBackFrom);
            type.Field("Server", &Entry::Server);
            type.Field("Address", &Entry::Address);
        }
    };

private:
    bool IsSubscription(const std::string& product) const;
    // Lets a subscription last its week although the player's clock was set back or forward.
    void MendDates();
    bool Write() const;

    std::vector<AppStoreProduct> _products;
    std::vector<Entry> _entries;
};

}  // namespace vexa
