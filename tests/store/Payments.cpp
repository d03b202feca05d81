/*
 * Checks that a purchase for money hands over its goods once, whatever interrupts it. A purchase
 * enters the store's list of open ones, its receipt is checked, the goods are given, and only then
 * does the store confirm it, which takes it off the list. StartGame stands for a restart: it
 * builds a new Purchaser on the same list and the same player, and Pass lets frames run. Some
 * tests use LocalAppStore with its files on disk instead, or Receipt alone.
 */
#include <algorithm>

#include "engine/base/Files.h"
#include "gamedata/MasterCatalog.h"
#include "protocol/Receipt.h"
#include "store/Purchaser.h"
#include "store/ShopProcessingMask.h"
#include "tests/player/SignedIn.h"

namespace vexa {
namespace {

// A store that keeps its open purchases in a list of the test. So they are still there after a restart of the game.
class TestStore : public AppStore {
public:
    explicit TestStore(std::vector<AppStorePurchase>& open) : _open(open) {}
    const AppStoreProduct* Find(const std::string&) const override { return nullptr; }
    void Buy(const std::string& product, const std::string& picture,
             std::function<void(PurchaseFailureReason)>) override {
        Picture = picture;
        // The id comes from the number of open purchases, so the first one in an empty list is
        // "t0" again, even after an earlier "t0" was confirmed.
        _open.push_back({"t" + std::to_string(_open.size()), product, "receipt"});
    }
    std::vector<AppStorePurchase> Unfinished() override { return _open; }
    bool Confirm(const std::string& transaction) override {
        // The purchase stays on the list, so it has to be confirmed again later.
        if (IsDiskFull) return false;
        std::erase_if(_open, [&](const auto& purchase) { return purchase.Transaction == transaction; });
        return true;
    }
    // Whatever isn't on the list counts as confirmed, even an id that was never given out.
    bool IsConfirmed(const std::string& transaction) override {
        return std::ranges::find(_open, transaction, &AppStorePurchase::Transaction) == _open.end();
    }
    // Static, because each StartGame builds another TestStore. The value also outlives the test,
    // so a test that sets it has to set it back.
    static inline bool IsDiskFull = false;
    static inline std::string Picture;  // what was shown last
    bool IsSubscribed(const std::string&) override { return false; }

private:
    // Belongs to the test and must outlive the store.
    std::vector<AppStorePurchase>& _open;
};

class Payments : public SignedIn {
protected:
    static constexpr const char* GemPack = "gems_small";
    static constexpr int PackGems = 80;

    void StartGame() {
        // The old Purchaser has to be gone at once, or two of them would work on the same open
        // purchases.
        if (_purchaser) _purchaser->Owner().DestroyNow();
        _purchaser = &Object::Create("Purchaser").Add<Purchaser>();
        _purchaser->CheckReceipt = [this](const std::string&, std::function<void(const CheckedReceiptDTO&)> answer) {
            // Without the server, the answer never comes. Otherwise it names the product of the
            // first open purchase, so the list must not be empty, and a test that lets frames pass
            // should have one purchase open at a time.
            if (_isServerUp) answer({.Transaction = "", .Product = _open.front().Product, .IsPaid = _isPaid});
        };
        _purchaser->Initialize(std::make_unique<TestStore>(_open));
        _purchaser->Initialize();  // the player has signed in: his open purchases go on
    }
    void Pass(int steps) {
        // A frame lasts 0.3 seconds, so Pass(8) is 2.4 seconds.
        for (int i = 0; i < steps; ++i) World::Instance().Frame(0.3f);
    }
    int Gems() { return PlayerWalletManager::Instance().GetCurrencyById("HC").Amount; }

    std::vector<AppStorePurchase> _open;
    Ref<Purchaser> _purchaser;
    bool _isServerUp = true, _isPaid = true;
};

TEST_F(Payments, GoodsComeOnceWhereverTheGameIsKilled) {
    // The game ends after 0 to 4 frames, up to 1.2 seconds into the purchase, so it is cut off at
    // different moments. The next game must finish the purchase within 8 frames. Each turn adds
    // exactly 80 gems, neither 0 nor 160.
    for (int killedAfter = 0; killedAfter < 5; ++killedAfter) {
        SCOPED_TRACE(killedAfter);
        const int before = Gems();
        StartGame();
        _purchaser->BuyProductID(GemPack);
        Pass(killedAfter);
        StartGame();
        Pass(8);
        EXPECT_EQ(Gems(), before + PackGems);
        EXPECT_TRUE(_open.empty());
    }
}

TEST_F(Payments, GoodsThatWereNotSavedComeAgain) {
    StartGame();
    const PlayerProgression progression = Player->Progression;  // a payment is marked here when its goods are given
    // The currencies and the mark must go back together. If only the gems were taken away, the
    // mark would still say that they were given, and they wouldn't come again.
    const auto currencies = Player->Wallet.Currencies;
    _purchaser->BuyProductID(GemPack);
    // Two frames end after the gems are given and before the purchase is confirmed. The asserts
    // below make sure of this, since the rest of the test depends on it.
    Pass(2);
    ASSERT_EQ(Gems(), PackGems);
    ASSERT_EQ(_open.size(), 1u) << "the purchase stays open until the goods are saved";
    // The game ends, and the player's record comes back without the goods.
    Player->Progression = progression;
    Player->Wallet.Currencies = currencies;
    StartGame();
    Pass(8);
    EXPECT_EQ(Gems(), PackGems);
    EXPECT_TRUE(_open.empty());
}

TEST_F(Payments, GoodsComeOnceWhileTheStoreCannotWrite) {
    // Confirm fails from here on, so the purchase stays open through a restart although its gems
    // were given. The gems must not come a second time for it.
    TestStore::IsDiskFull = true;
    StartGame();
    _purchaser->BuyProductID(GemPack);
    Pass(8);
    EXPECT_EQ(Gems(), PackGems);
    EXPECT_EQ(_open.size(), 1u);
    StartGame();
    Pass(8);
    TestStore::IsDiskFull = false;
    // These 9 seconds give the Purchaser time to have the purchase confirmed after all.
    Pass(30);
    EXPECT_EQ(Gems(), PackGems);
    EXPECT_TRUE(_open.empty());
}

TEST_F(Payments, TheStoreShowsTheCarOfAPack) {
    constexpr const char* CarInBundle = "v_str#2";
    StartGame();
    _purchaser->BuyProductID("bundle_driver");
    EXPECT_EQ(TestStore::Picture, MasterCatalog::GetCarAssetData(CarInBundle).CardIcon);
    _purchaser->BuyProductID(GemPack);
    EXPECT_EQ(TestStore::Picture, "gems-small");
}

TEST_F(Payments, DamagedBooksForgetNothing) {
    const std::filesystem::path books = Files::Data() / "app-store.json";
    {
        LocalAppStore store;
        ASSERT_TRUE(store.TakePayment("vip_week", /*delay=*/0));
        ASSERT_TRUE(store.Confirm(store.Unfinished().front().Transaction));
        ASSERT_TRUE(store.TakePayment("gems_small", /*delay=*/0));
    }
    // The block above has ended, so its store is gone before the file is overwritten. The payment
    // for the gems was the last change, and the copy must hold it too, or the purchase would be
    // lost.
    Files::Write(books, "[{\"Transac");  // the store goes on with its copy of the file
    LocalAppStore store;
    EXPECT_TRUE(store.IsSubscribed("vip_week"));
    ASSERT_EQ(store.Unfinished().size(), 1u);
    EXPECT_EQ(store.Unfinished().front().Product, "gems_small");
    EXPECT_TRUE(std::filesystem::exists(books.string() + ".damaged"));
}

// When the store's books are lost, receipts bring back only the subscriptions. A purchase of gems stays unknown,
// neither open nor confirmed: the store can't tell whether the gems were handed over.
TEST_F(Payments, LostBooksLearnOfSubscriptionsFromReceipts) {
    const std::filesystem::path books = Files::Data() / "app-store.json";
    std::vector<std::string> receipts;  // of the VIP week, of nothing, and of the gems
    {
        LocalAppStore store;
        ASSERT_TRUE(store.TakePayment("vip_week", /*delay=*/0));
        ASSERT_TRUE(store.TakePayment("gems_small", /*delay=*/0));
        receipts = {store.Unfinished()[0].Receipt, "made up", store.Unfinished()[1].Receipt};
    }
    // Here the copy is damaged as well, so neither file can tell what was bought.
    for (const char* end : {"", ".copy"}) Files::Write(books.string() + end, "[{");
    LocalAppStore store;
    EXPECT_FALSE(store.IsSubscribed("vip_week"));
    store.Restore(receipts);
    // Another store reads the files again, so the subscription must have been written and not just
    // remembered by the first.
    EXPECT_TRUE(LocalAppStore().IsSubscribed("vip_week"));
    EXPECT_TRUE(store.Unfinished().empty());
    EXPECT_FALSE(store.IsConfirmed(Receipt::Read(receipts[2])->Transaction));
}

TEST_F(Payments, BundlesHoldAtLeastTheGemsTheyAreComparedWith) {
    StartGame();
    // Without this count, a catalogue in which no bundle names a pack would pass with nothing
    // compared.
    int compared = 0;
    for (const IAPBundleItem& bundle : _purchaser->IAPBundleCatalog()) {
        if (bundle.ValueIAPReferenceId.empty()) continue;
        const auto& packs = _purchaser->ActiveIAPCatalog();
        const auto pack = std::ranges::find(packs, bundle.ValueIAPReferenceId, &IAPProductItem::ConsumableID);
        ASSERT_NE(pack, packs.end()) << bundle.ConsumableID;
        EXPECT_GE(MasterCatalog::GetChest(bundle.BundleContent).GemsAmount, pack->RewardCurrencyAmount)
            << bundle.ConsumableID;
        ++compared;
    }
    EXPECT_GT(compared, 0);
}

TEST_F(Payments, NothingIsHandedOverUnchecked) {
    StartGame();
    _isServerUp = false;
    _purchaser->BuyProductID(GemPack);
    Pass(8);
    EXPECT_EQ(Gems(), 0);
    EXPECT_EQ(_open.size(), 1u) << "the purchase waits for the server";
    _isServerUp = true;
    _isPaid = false;
    // After the restart the server answers that nothing was paid. The purchase then leaves the
    // list without any goods.
    StartGame();
    Pass(8);
    EXPECT_EQ(Gems(), 0);
    EXPECT_TRUE(_open.empty());
}

TEST_F(Payments, WhatIsNoLongerSoldWaitsUntilItCanBeHandedOver) {
    StartGame();
    _purchaser->BuyProductID("gems_withdrawn");
    int errors = 0;
    // The listener refers to a local variable, so the former one must be back before the test
    // ends. One error in 20 frames means that it isn't logged anew with each frame.
    const LogListener before = SetLogListener([&](LogLevel level, auto) { errors += level == LogLevel::Error; });
    Pass(20);
    SetLogListener(before);
    EXPECT_EQ(_open.size(), 1u) << "a purchase that was paid isn't forgotten";
    EXPECT_EQ(errors, 1);
    EXPECT_TRUE(World::Instance().FindFirst<ShopProcessingMask>()->ContinueButton->IsActive()) << "the player goes on";
}

TEST_F(Payments, ASealBelongsToItsReceipt) {
    const std::string text = Receipt{"a1", "gems_small", 1700000000}.Text();
    ASSERT_TRUE(Receipt::Read(text));
    EXPECT_EQ(Receipt::Read(text)->Product, "gems_small");
    std::string changed = text;
    // "vault" is as long as "small", so the text keeps its layout and only the product differs.
    // The seal must no longer fit.
    changed.replace(changed.find("small"), 5, "vault");
    EXPECT_FALSE(Receipt::Read(changed));
    EXPECT_FALSE(Receipt::Read(""));
}

}  // namespace
}  // namespace vexa
