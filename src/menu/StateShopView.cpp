#include "menu/StateShopView.h"

#include "backend/GameConfig.h"
#include "career/events/EventTickets.h"
#include "core/popups/Deny.h"
#include "core/popups/InGameNotificationPanel.h"
#include "core/ports/Ads.h"
#include "core/sound/SoundManager.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/ScrollView.h"
#include "gamedata/MasterCatalog.h"
#include "menu/main/MenuController.h"
#include "menu/main/StateMainScreen.h"
#include "player/record/PlayerData.h"
#include "player/record/PlayerWalletManager.h"
#include "player/record/StatsManager.h"
#include "store/PopupPurchaseConfirmation.h"
#include "store/PopupStoreOffer.h"
#include "store/Purchaser.h"
#include "store/StoreManager.h"
#include "store/UIStoreProductSet.h"
#include "store/crates/PopupOpenLootBoxes.h"

namespace vexa {

static const RegisterComponent<StateShopView> registered("StateShopView");
static const RegisterCall<&StateShopView::RefreshDailyProductsClicked> refreshes("StateShopView.RefreshDeals");

// The rows of the page, from top to bottom:
// - Offers: bundles for money, and the VIP week.
// - A row for each product set. Its products cost gems, coins or an advertisement. The first set is today's deals.
// - Early access: bundles with cars of a league that isn't open yet. They cost gems.
// - Gems, which cost money. They come last, so that a player who lacks gems can be led to the bottom.

void StateShopView::Refresh() {
    if (_rows.empty()) {
        Start(MakeRows());
        return;
    }
    for (std::size_t row = 0; row < _rows.size(); ++row) FillRow(row);  // MakeRows may still be adding others
}

// Makes one row in each frame: all at once would stop the picture. The first frame only opens the page.
Routine StateShopView::MakeRows() {
    co_await NextFrame();
    for (std::size_t row = 0; row < RowCount(); ++row) {
        FillRow(row);
        co_await NextFrame();
    }
}

std::size_t StateShopView::RowCount() {
    constexpr std::size_t others = 3;  // offers, early access and gems
    return GameConfig::Shop.ProductSets.size() + others;
}

void StateShopView::FillRow(std::size_t row) {
    const std::size_t offers = 0, earlyAccess = RowCount() - 2, gems = RowCount() - 1;
    if (row == offers || row == earlyAccess)
        FillBundles(row, row == earlyAccess);
    else if (row == gems)
        FillGems(row);
    else
        FillProducts(row);
}

UIStoreProductSet& StateShopView::RowAt(std::size_t row, const std::string& name) {
    if (row == _rows.size()) {
        Object* made = Instantiate(SetTemplate, Rows);
        made->Name = name;
        _rows.push_back(made->Get<UIStoreProductSet>());
    }
    return *_rows[row];
}

void StateShopView::FillProducts(std::size_t row) {
    constexpr std::size_t rowsAbove = 1;  // the offers
    const StoreProductSetData set = StoreManager::Instance().GetLocalStore().ProductSets[row - rowsAbove];
    RowAt(row, set.Id).Initialize(set, [this, id = set.Id](std::size_t index, UIStoreProductItem& item) {
        OnProductTapped(id, index, item);
    });
}

void StateShopView::FillBundles(std::size_t row, bool areEarly) {
    const char* look = areEarly ? "widgets/shop/banner" : "widgets/shop/offer";
    std::vector<std::pair<std::string, ShopWare>> wares;
    std::vector<std::string> ids;
    for (const IAPBundleItem& bundle : Purchaser::Instance().IAPBundleCatalog()) {
        const bool isEarly = !bundle.EarlyLeague.empty();
        if (!bundle.IsListed || bundle.IsOver() || isEarly != areEarly) continue;
        wares.emplace_back(look, ShopWare::Of(bundle, wares.size()));
        ids.push_back(bundle.ConsumableID);
    }
    UIStoreProductSet& shown = RowAt(row, areEarly ? "Early" : "Offers");
    shown.Owner().SetActive(!wares.empty());
    shown.Initialize(areEarly ? "General/Terms/Early Access" : "Menu/Shop/Title/Starter Bundles", wares,
                     [this, ids](std::size_t i, UIStoreProductItem& item) { OnBundleTapped(ids[i], item); });
}

void StateShopView::OnBundleTapped(const std::string& id, UIStoreProductItem& item) {
    if (id == Purchaser::VIPProduct && PlayerData::Self->Profile.IsVIP)
        return Deny(item.Owner(), Localization::Translate("Menu/Shop/VIP/Active"));
    const auto onHomeButton = [this] { _mainScreen->OnPageChanged(StateMainScreen::RacePage); };
    ShowStoreOffer(id, onHomeButton);
}

void StateShopView::FillGems(std::size_t row) {
    std::vector<std::pair<std::string, ShopWare>> wares;
    std::vector<std::string> ids;
    for (const IAPProductItem& pack : Purchaser::Instance().ActiveIAPCatalog()) {
        wares.emplace_back("widgets/shop/gems", ShopWare::Of(pack));
        ids.push_back(pack.ConsumableID);
    }
    UIStoreProductSet& shown = RowAt(row, "Gems");
    shown.Owner().SetActive(!wares.empty());
    shown.Initialize("Menu/Shop/Title/Gems", wares,
                     [ids](std::size_t i, UIStoreProductItem&) { Purchaser::Instance().BuyProductID(ids[i]); });
}

void StateShopView::OnStateActivated() {
    StateMainScreenViewBase::OnStateActivated();
    Refresh();
    ScrollTo(Top);
    StartClock();
}

void StateShopView::EndState() {
    StateMainScreenViewBase::EndState();
    Stop(_clock);
}

void StateShopView::OnStateParented(StateBase& childState) {
    StateMainScreenViewBase::OnStateParented(childState);
    Stop(_clock);
}

void StateShopView::OnChildStateEnded(StateBase& childState) {
    StateMainScreenViewBase::OnChildStateEnded(childState);
    Refresh();
    StartClock();
}

void StateShopView::StartClock() {
    Stop(_clock);
    _clock = Start(RunClock());
}

Routine StateShopView::RunClock() {
    for (;;) {
        co_await RealSeconds(1);
        const bool isVIP = PlayerData::Self->Profile.IsVIP;
        bool isOutdated = isVIP != _wasVIP;  // what costs an advertisement is free for a VIP player
        _wasVIP = isVIP;
        for (const auto& row : _rows) {
            const bool isTimeUp = row->UpdateProductSetTimer();
            isOutdated |= isTimeUp;
        }
        if (isOutdated) Refresh();
    }
}

static StateShopView* Open() {
    const MenuController* menu = MenuController::Instance();
    return menu ? dynamic_cast<StateShopView*>(menu->MainScreen->OnPageChanged(StateMainScreen::ShopPage)) : nullptr;
}

void StateShopView::ShowOffers() {
    if (StateShopView* shop = Open()) shop->ScrollTo(Top);
}

void StateShopView::ShowGems() {
    if (StateShopView* shop = Open()) shop->ScrollTo(Bottom);
}

// `position` is Top or Bottom.
void StateShopView::ScrollTo(float position) {
    if (position == Top)
        List->ScrollToTop();
    else
        Start(ScrollDown());
}

// The rows have their places only some moments after the page has opened.
Routine StateShopView::ScrollDown() {
    co_await Seconds(0.3f);
    List->ScrollToBottom(0.4f);
}

// The text of a refusal. Some refusals tell the time until midnight, when more is sold.
static std::string Explain(std::string_view refusal) {
    return Localization::Translate(
        refusal, TimeUtils::GetDuration(TimeUtils::RemainingTime(TimeUtils::GetNextResetServerTime())));
}

void StateShopView::OnProductTapped(const std::string& setId, std::size_t index, UIStoreProductItem& item) {
    const StoreProductData* product = StoreManager::Instance().FindProduct(setId, index);
    if (!product || product->IsSoldOut() || product->IsUseless())
        return Deny(item.Owner(), Explain(StoreManager::Instance().WhyNotSold(setId, index)));
    // Midnight may have put another product into the place of the chosen one.
    const auto buy = [self = Ref<StateShopView>(this), setId, index, chosen = product->ProductId] {
        const StoreProductData* now = StoreManager::Instance().FindProduct(setId, index);
        if (self && now && now->ProductId == chosen) return self->Buy(setId, index);
        if (auto* notices = InGameNotificationPanel::Instance())
            notices->ShowTranslatedNotification("Menu/Shop/Not Sold/Gone");
    };
    if (product->NeedsAd(PlayerData::Self->Profile.IsVIP)) return PayWithAd(buy);
    // What usually costs an advertisement is free now: it is the day's first gift, or the player is a VIP.
    const bool isFree = product->BuyCurrencyId == Gval::CURRENCY_AD;
    if (isFree) return buy();
    // Everything else is shown before the player pays for it.
    if (product->Type() == ProductType::Chest) {
        PopupOpenLootBoxesContent crate;
        crate.MaskClosesPopup = true;
        crate.ChestId = product->ProductId;
        crate.Price = product->Price;
        crate.PayWithCurrencyAction = buy;
        ShowPopupOpenLootBox(std::move(crate));
    } else {
        ShowPurchaseConfirmation(*product, ShopWare::Of(*product, index), buy);
    }
}

void StateShopView::PayWithAd(const std::function<void()>& buy) {
    const Ref<StateShopView> self = this;
    Ask<Ads>().ShowAd(AdPlacement::DailyDeal, [self, buy](ShowResult result) {
        if (result == ShowResult::Failed)
            if (auto* notices = InGameNotificationPanel::Instance())
                notices->ShowTranslatedNotification("Menu/Shop/No Ad");
        if (!self || result != ShowResult::Finished) return;
        StatsManager::Instance().Count(StatIds::DAILY_DEAL_AD_PURCHASE);
        self->Start(self->BuyWhenPageIsOpen(buy));
    });
}

// What a late payment has bought may have opened the loot screen behind the advertisement. The goods for the
// advertisement may need that screen, too, so they come when it has closed.
Routine StateShopView::BuyWhenPageIsOpen(std::function<void()> buy) {
    while (!_mainScreen->IsPageOpen()) co_await NextFrame();
    buy();
}

void StateShopView::Buy(const std::string& setId, std::size_t index) {
    // Another screen may have opened over the pages since the tap. Then nothing is bought, and no gems or coins are
    // taken.
    if (!_mainScreen->IsPageOpen()) return;
    const std::string_view whyNot = StoreManager::Instance().WhyNotSold(setId, index);
    const int ticketsBefore = EventTickets::Count();
    const bool isBought = StoreManager::Instance().Buy(setId, index);
    SoundManager::PlayUISound(isBought ? "UI_garage_jngl_purchase" : "UI_main_btn_denied");
    if (auto* notices = InGameNotificationPanel::Instance()) {
        if (!isBought)
            notices->ShowNonTranslatedNotification(Explain(whyNot.empty() ? "Menu/Shop/Not Sold/Trouble" : whyNot));
        // The menu has no counter for tickets, so this tells how many the player has now.
        if (isBought && EventTickets::Count() != ticketsBefore)
            notices->ShowNonTranslatedNotification(Localization::Translate("Menu/Shop/Tickets Now") + " " +
                                                   std::to_string(EventTickets::Count()));
    }
    const bool areGoodsShown = !_mainScreen->IsPageOpen();  // on a screen of their own
    if (areGoodsShown) return;
    Refresh();
    _mainScreen->ShowBadges();
}

// Exchanges today's deals for others. That costs gems, and can be done only so often in a day.
void StateShopView::RefreshDailyProductsClicked() {
    StoreManager& store = StoreManager::Instance();
    const auto& sets = store.ActiveStore().ProductSets;  // what GetLocalStore listed last
    if (sets.empty()) return;
    const std::string todaysDeals = sets.front().Id;               // a copy, as BuyRefresh may list all sets anew
    const bool isExchangeLeft = StoreManager::RefreshPrice() > 0;  // when none is left today, the price is 0
    if (!store.BuyRefresh(todaysDeals))
        return Deny(Explain(isExchangeLeft ? "Menu/Shop/Not Enough" : "Menu/Shop/No More Deals"));
    SoundManager::PlayUISound("UI_main_card_flip");
    Refresh();
}

}  // namespace vexa
