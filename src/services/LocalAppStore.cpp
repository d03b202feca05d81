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

// The store's books are a file in the player's folder, with an entry for each payment. An entry stays open until the
// game has handed over the goods, and confirms it.
//
// A garage is all that the player has on one server. Goods belong to the garage in which they were paid. Only a
// subscription, the VIP week, holds in all garages.
namespace vexa {

static constexpr int SubscriptionLasts = 7 * TimeUtils::DAY_AS_SECONDS;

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
    if (!books.IsWhole) Write();  // the file or its copy was damaged or lost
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

static bool IsForThisGarage(const LocalAppStore::Entry& entry) {
    const Logins::Login paidAt{.Server = entry.Server, .Address = entry.Address};
    const bool isForAll = !paidAt.IsOfKnownServer();  // a subscription, or an entry of an earlier version
    return isForAll || Logins::MayBeHere(paidAt);
}

void LocalAppStore::Buy(const std::string& product, const std::string& picture,
                        std::function<void(PurchaseFailureReason)> onFailure) {
    const AppStoreProduct* wanted = Find(product);
    if (!wanted) return onFailure(PurchaseFailureReason::ProductUnavailable);
    const bool isPaidAlready = std::ranges::any_of(_entries, [&](const Entry& entry) {
        return entry.Product == product && !entry.IsConfirmed && IsForThisGarage(entry);
    });
    if (isPaidAlready) return onFailure(PurchaseFailureReason::ExistingPurchasePending);
    Object* object = Instantiate("widgets/shop/app-store");
    auto* sheet = object ? object->Get<AppStoreSheet>() : nullptr;
    if (!sheet) return onFailure(PurchaseFailureReason::PurchasingUnavailable);
    sheet->Ask(*wanted, picture, [this, product, onFailure](AppStoreSheet::Answer answer) {
        if (answer == AppStoreSheet::Answer::Cancelled) return onFailure(PurchaseFailureReason::UserCancelled);
        if (answer == AppStoreSheet::Answer::Declined) return onFailure(PurchaseFailureReason::PaymentDeclined);
        const bool isSlow = answer == AppStoreSheet::Answer::PaidLater;
        const int delay = isSlow ? AppStoreSheet::SlowPayment : 0;
        if (!TakePayment(product, delay)) return onFailure(PurchaseFailureReason::PaymentDeclined);
        // The game finds a payment in `Unfinished` once it has gone through. Until then, the player hears that it is
        // still on its way.
        if (isSlow) onFailure(PurchaseFailureReason::ExistingPurchasePending);
    });
}

bool LocalAppStore::TakePayment(const std::string& product, int delay) {
    Entry& entry = _entries.emplace_back(Entry{HexText(SecretBytes(12)), product, TimeUtils::CurrentTime() + delay});
    // When the clock has shown a much later time before, it was set back: see MendDateBehind.
    const bool isClockSetBack = TimeUtils::LatestServerTime() > entry.Date + TimeUtils::HOUR_AS_SECONDS;
    if (isClockSetBack) entry.SetBackFrom = TimeUtils::LatestServerTime();
    if (!IsSubscription(product)) {
        entry.Server = Logins::Server;
        entry.Address = Logins::Address;
    }
    if (Write()) return true;
    _entries.pop_back();
    return false;
}

// A subscription runs for a week. If the clock is set back or forward near the payment, the payment's date may lie far
// from the time that the clock shows now. The next two functions see to it that the player still gets his week.

// Mends the date of a payment that was made while the clock was set back. When the clock is put forward again, the date
// suddenly lies far in the past, and the week would be over at once. So the week begins anew at that moment.
static void MendDateBehind(LocalAppStore::Entry& entry, std::int64_t now) {
    if (entry.SetBackFrom == 0) return;
    const bool isPutForward = now >= entry.SetBackFrom;
    if (isPutForward) {
        entry.Date = now;
        entry.SetBackFrom = 0;
        return;
    }
    // The clock is still set back. If the week has passed meanwhile, the player has had all of it, and it doesn't begin
    // anew when the clock is put forward later.
    const bool isWeekOver = now >= entry.Date + SubscriptionLasts;
    if (isWeekOver) entry.SetBackFrom = 0;
}

// Handles a payment after which the clock was set back, so that its date lies in the future. The week then begins at
// the moment when the game notices this, which is kept in `AheadSince`. It begins anew if the clock is set back once
// more.
static void MendDateAhead(LocalAppStore::Entry& entry, std::int64_t now) {
    const bool isAhead = entry.Date > now + AppStoreSheet::SlowPayment;
    if (!isAhead) {
        entry.AheadSince = 0;
        return;
    }
    const bool isFirstNotice = entry.AheadSince == 0;
    const bool isSetBackAgain = entry.AheadSince > now;
    if (isFirstNotice || isSetBackAgain) entry.AheadSince = now;
}

void LocalAppStore::MendDates() {
    const std::int64_t now = TimeUtils::CurrentTime();
    bool hasChanged = false;
    for (Entry& entry : _entries) {
        const Entry before = entry;
        MendDateBehind(entry, now);
        MendDateAhead(entry, now);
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
        // The date of a slow payment is still to come. But after the clock was set back, the date of any payment may
        // seem to be still to come: such a payment counts as paid.
        const bool isDateWrong = entry.AheadSince != 0;
        const bool isPaid = entry.Date <= TimeUtils::CurrentTime() || isDateWrong;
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
    const bool isOpen = found != _entries.end() && !found->IsConfirmed;
    if (!isOpen) return true;  // there is nothing left to confirm
    found->IsConfirmed = true;
    if (!Write()) found->IsConfirmed = false;
    return found->IsConfirmed;
}

bool LocalAppStore::IsConfirmed(const std::string& transaction) {
    const auto found = std::ranges::find(_entries, transaction, &Entry::Transaction);
    return found != _entries.end() && found->IsConfirmed;
}

// Only subscriptions can be restored: whether other goods were handed over is known only to the device on which they
// were paid.
void LocalAppStore::Restore(const std::vector<std::string>& receipts) {
    const std::size_t before = _entries.size();
    for (const std::string& text : receipts) {
        const auto receipt = Receipt::Read(text);
        if (!receipt || !IsSubscription(receipt->Product)) continue;
        const auto known = std::ranges::find(_entries, receipt->Transaction, &Entry::Transaction);
        if (known != _entries.end()) continue;
        _entries.push_back({.Transaction = receipt->Transaction,
                            .Product = receipt->Product,
                            .Date = receipt->Date,
                            .IsConfirmed = true});
    }
    if (_entries.size() > before) Write();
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
