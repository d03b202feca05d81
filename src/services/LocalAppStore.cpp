#include <algorithm>

#include "backend/Logins.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/TimeUtils.h"
#include "engine/base/CopiedFile.h"
#include "engine/base/Files.h"
#include "engine/base/text/Codec.h"
#include "protocol/Receipt.h"
#include "services/AppStore.h"
#include "services/AppStoreSheet.h"

namespace vexa {

static constexpr int SubscriptionLasts = 7 * TimeUtils::DAY_AS_SECONDS;
static constexpr int AtOnce = 0;  // seconds until a payment goes through

std::string_view NameOf(PurchaseFailureReason reason) {
    static constexpr std::string_view names[] = {
        "PurchasingUnavailable", "ExistingPurchasePending", "ProductUnavailable",   "SignatureInvalid",
        "UserCancelled",         "PaymentDeclined",         "DuplicateTransaction", "Unknown"};
    return names[static_cast<std::size_t>(reason)];
}

std::string AppStoreProduct::LocalizedPrice() const { return ToPriceFormat(static_cast<double>(Price), Currency); }

static CopiedFile Books() { return CopiedFile(Files::Data() / "app-store.json"); }

LocalAppStore::LocalAppStore()
    : _products(
          FromJson<std::vector<AppStoreProduct>>(Files::ReadJson(Files::Content() / "catalog" / "app-store.json"))) {
    const CopiedFile::Content books = Books().Read(&Json::IsArray);
    if (!books.Value.IsArray()) return;
    _entries = FromJson<std::vector<Entry>>(books.Value);
    if (!books.IsWhole) Write();
}

bool LocalAppStore::Write() const {
    constexpr bool Indented = true;
    return Books().Write(ToJson(_entries).Text(Indented));
}

const AppStoreProduct* LocalAppStore::Find(const std::string& product) const {
    const auto found = std::ranges::find(_products, product, &AppStoreProduct::Id);
    return found == _products.end() ? nullptr : &*found;
}

bool LocalAppStore::IsSubscription(const std::string& product) const {
    const AppStoreProduct* known = Find(product);
    return known && known->IsSubscription;
}

// An entry that names no server is a subscription, which holds everywhere, or was paid in an earlier version.
static bool IsForThisGarage(const LocalAppStore::Entry& entry) {
    const Logins::Login paidAt{.Server = entry.Server, .Address = entry.Address};
    return !paidAt.IsOfKnownServer() || Logins::MayBeHere(paidAt);
}

void LocalAppStore::Buy(const std::string& product, const std::string& picture,
                        std::function<void(PurchaseFailureReason)> onFailure) {
    const AppStoreProduct* wanted = Find(product);
    if (!wanted) return onFailure(PurchaseFailureReason::ProductUnavailable);
    const auto isWaiting = [&](const Entry& entry) {
        return entry.Product == product && !entry.IsConfirmed && IsForThisGarage(entry);
    };
    if (std::ranges::any_of(_entries, isWaiting)) return onFailure(PurchaseFailureReason::ExistingPurchasePending);
    Object* object = Instantiate("widgets/shop/app-store");
    auto* sheet = object ? object->Get<AppStoreSheet>() : nullptr;
    if (!sheet) return onFailure(PurchaseFailureReason::PurchasingUnavailable);
    sheet->Ask(*wanted, picture, [this, product, onFailure](AppStoreSheet::Answer answer) {
        switch (answer) {
            case AppStoreSheet::Answer::Paid:
                if (!TakePayment(product, AtOnce)) onFailure(PurchaseFailureReason::PaymentDeclined);
                return;
            case AppStoreSheet::Answer::PaidLater:  // the player hears that his payment is still on its way
                return onFailure(TakePayment(product, AppStoreSheet::SlowPayment)
                                     ? PurchaseFailureReason::ExistingPurchasePending
                                     : PurchaseFailureReason::PaymentDeclined);
            case AppStoreSheet::Answer::Declined:
                return onFailure(PurchaseFailureReason::PaymentDeclined);
            case AppStoreSheet::Answer::Cancelled:
                return onFailure(PurchaseFailureReason::UserCancelled);
        }
    });
}

bool LocalAppStore::TakePayment(const std::string& product, int delay) {
    Entry& entry = _entries.emplace_back(Entry{HexText(SecretBytes(12)), product, TimeUtils::CurrentTime() + delay});
    const bool isClockSetBack = TimeUtils::LatestShown() > entry.Date + TimeUtils::HOUR_AS_SECONDS;
    if (isClockSetBack) entry.SetBackFrom = TimeUtils::LatestShown();
    if (!IsSubscription(product)) {
        entry.Server = Logins::Server;
        entry.Address = Logins::Address;
    }
    if (Write()) return true;
    _entries.pop_back();
    return false;
}

// The player's clock may be set back or forward. Nobody knows which of the two times is right, so a subscription runs
// its week by either.
static void MendDate(LocalAppStore::Entry& entry, std::int64_t now) {
    // Paid by a clock that was set back. When it goes right again, the week begins anew, unless it has already passed
    // by the wrong time.
    const bool hasClockCaughtUp = entry.SetBackFrom != 0 && now >= entry.SetBackFrom;
    if (hasClockCaughtUp) {
        entry.Date = now;
        entry.SetBackFrom = 0;
    }
    const bool hasRunOut = now >= entry.Date + SubscriptionLasts;
    if (hasRunOut) entry.SetBackFrom = 0;  // so it won't begin anew

    // The clock was set back after the payment: the week counts from the moment when that is noticed.
    const bool isAhead = entry.Date > now + AppStoreSheet::SlowPayment;
    if (!isAhead)
        entry.AheadSince = 0;
    else if (entry.AheadSince == 0 || entry.AheadSince > now)
        entry.AheadSince = now;
}

void LocalAppStore::MendDates() {
    bool hasChanged = false;
    for (Entry& entry : _entries) {
        const Entry before = entry;
        MendDate(entry, TimeUtils::CurrentTime());
        hasChanged |= entry != before;
    }
    if (hasChanged) Write();
}

static std::string ReceiptOf(const LocalAppStore::Entry& entry) {
    return Receipt{entry.Transaction, entry.Product, entry.Date}.Text();
}

std::vector<AppStorePurchase> LocalAppStore::Unfinished() {
    MendDates();
    std::vector<AppStorePurchase> purchases;
    for (const Entry& entry : _entries) {
        // A payment that lies ahead only because the clock was set back has gone through, too.
        const bool isPaid = entry.Date <= TimeUtils::CurrentTime() || entry.AheadSince != 0;
        if (isPaid && !entry.IsConfirmed && IsForThisGarage(entry))
            purchases.push_back({entry.Transaction, entry.Product, ReceiptOf(entry)});
    }
    return purchases;
}

bool LocalAppStore::HasUnfinishedElsewhere() {
    return std::ranges::any_of(_entries,
                               [](const Entry& entry) { return !entry.IsConfirmed && !IsForThisGarage(entry); });
}

bool LocalAppStore::Confirm(const std::string& transaction) {
    const auto found = std::ranges::find(_entries, transaction, &Entry::Transaction);
    if (found == _entries.end() || found->IsConfirmed) return true;  // nothing is left to confirm
    found->IsConfirmed = true;
    if (!Write()) found->IsConfirmed = false;
    return found->IsConfirmed;
}

bool LocalAppStore::IsConfirmed(const std::string& transaction) {
    const auto found = std::ranges::find(_entries, transaction, &Entry::Transaction);
    return found != _entries.end() && found->IsConfirmed;
}

// Subscriptions only: whether other goods were given is known only to the device that they were paid on.
void LocalAppStore::Restore(const std::vector<std::string>& receipts) {
    const std::size_t known = _entries.size();
    for (const std::string& text : receipts) {
        const auto receipt = Receipt::Read(text);
        if (receipt && IsSubscription(receipt->Product) &&
            std::ranges::find(_entries, receipt->Transaction, &Entry::Transaction) == _entries.end())
            _entries.push_back({.Transaction = receipt->Transaction,
                                .Product = receipt->Product,
                                .Date = receipt->Date,
                                .IsConfirmed = true});
    }
    if (_entries.size() > known) Write();
}

static bool IsRunning(const LocalAppStore::Entry& entry) {
    const std::int64_t begun = entry.AheadSince != 0 ? entry.AheadSince : entry.Date;
    return entry.IsConfirmed && TimeUtils::CurrentTime() < begun + SubscriptionLasts;
}

bool LocalAppStore::IsSubscribed(const std::string& product) {
    MendDates();
    return std::ranges::any_of(_entries,
                               [&](const Entry& entry) { return entry.Product == product && IsRunning(entry); });
}

std::vector<std::string> LocalAppStore::Subscriptions() {
    MendDates();
    std::vector<std::string> receipts;
    for (const Entry& entry : _entries)
        if (IsSubscription(entry.Product) && IsRunning(entry)) receipts.push_back(ReceiptOf(entry));
    return receipts;
}

}  // namespace vexa
