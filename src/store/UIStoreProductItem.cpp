/*
 * Fills the shop's tiles in two steps. The ShopWare::Of functions turn a product, a pack for real
 * money or a bundle into a ShopWare of plain texts and pictures, and Show writes that to the
 * widgets without knowing where it came from. A text left empty in the ShopWare hides its widget,
 * so Of simply leaves out what doesn't apply. Show also notes when the price text last changed,
 * from which HasNewPrice tells whether a tap may come too early.
 */
#include "store/UIStoreProductItem.h"

#include <algorithm>

#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "garage/MakerEmblem.h"
#include "garage/UICard.h"
#include "player/record/PlayerData.h"
#include "store/CrateContent.h"
#include "store/Purchaser.h"

namespace vexa {

static const RegisterComponent<UIStoreProductItem> registered("UIStoreProductItem");

static constexpr const char* CratePanels[] = {"panel-orange", "panel-purple", "panel-red"};
static constexpr const char* OfferPanels[] = {"panel-orange", "panel-red", "panel-blue"};
static constexpr const char* CoinPictures[] = {"coins-small", "coins-medium", "coins-large", "coins-huge"};

// Places past the end get the last entry: in a list of three, position 5 gives index 2. A long row
// thus repeats its last look instead of reading outside the list.
template <std::size_t N>
static const char* At(const char* const (&list)[N], std::size_t position) {
    return list[std::min(position, N - 1)];
}

// What the button of a product says: its price, or why it can't be bought now.
static std::string ButtonTextOf(const StoreProductData& product) {
    // Checked before IsUseless: a sold-out product shows the time until the next reset, even if it
    // is a card that the player no longer needs. A negative stock isn't sold out and passes.
    if (product.IsSoldOut()) {
        const auto timeUntilNewStock = TimeUtils::RemainingTime(TimeUtils::GetNextResetServerTime());
        return TextIcons::Clock + TimeUtils::GetDuration(timeUntilNewStock);
    }
    if (product.IsUseless()) return Localization::Translate("General/Terms/Max");
    const bool isVIP = PlayerData::Self && PlayerData::Self->Profile.IsVIP;
    // For example, a later gift of the day is free for a VIP player but takes an advertisement
    // from others, so isFreeForAll is false and he reads "VIP Free". The first gift needs no
    // advertisement from anybody, so everybody reads "Free".
    const bool isFree = product.BuyCurrencyId == Gval::CURRENCY_AD && !product.NeedsAd(isVIP);
    if (!isFree) return ToMoneyFormat(product.Price, product.BuyCurrencyId);
    // If players without VIP have to watch an advertisement for the product, the button says that it is free because of
    // VIP.
    const bool isFreeForAll = !product.NeedsAd(/*isVIP=*/false);
    return Localization::Translate(isFreeForAll ? "General/Buttons/Free" : "General/Buttons/VIP Free");
}

ShopWare ShopWare::Of(const StoreProductData& product, std::size_t position) {
    ShopWare ware;
    if (product.IsSoldOut())
        ware.OutOfStock = Localization::Translate(product.BuyCurrencyId == Gval::CURRENCY_AD ? "Menu/Shop/Claimed"
                                                                                             : "Menu/Shop/Sold Out");
    // These are the two cases in which ButtonTextOf gives a reason instead of a price. Keep both
    // places in step, or the button's colour will contradict its text.
    ware.IsForSale = !product.IsSoldOut() && !product.IsUseless();
    ware.Price = ButtonTextOf(product);
    if (!product.Tag.empty()) ware.Tag = Localization::Translate(product.Tag);
    // Leaves out endless stock, which is negative, and single items: 1 of 3 left gives "1/3", 1 of
    // 1 gives nothing.
    if (product.CurrentStock > 0 && product.MaxStock > 1)
        ware.Stock = std::to_string(product.CurrentStock) + "/" + std::to_string(product.MaxStock);
    if (product.IsCard()) {
        ware.Card = product.ProductId;
        ware.EmblemCard = MasterCatalog::FindCard(product.ProductId);
        ware.CardAmount = product.StackSize;
        // Name, Note and Panel stay empty for a card: Show then hides the two texts and leaves the
        // panel as it is.
        return ware;
    }
    const SpriteCatalog& sprites = MasterCatalog::SpriteCatalog();
    if (product.Type() == ProductType::Chest) {
        const ChestAssetData& chest = MasterCatalog::GetChest(product.ProductId);
        ware.Panel = At(CratePanels, position);
        ware.Picture = MasterCatalog::GetRewardIcon(product.ProductId, RewardType::Chest);
        ware.Name = chest.Name();
        ware.Note = CardsIn(chest, "Menu/Shop/Cards");
        return ware;
    }
    ware.Name = ToMoneyFormat(product.StackSize);
    ware.Note = product.LocalizedDescription();
    if (product.ProductId == Gval::CURRENCY_TICKET) {
        ware.Panel = "panel-blue";
        ware.Picture = product.StackSize == 1   ? sprites.TicketCurrencyIcon
                       : product.StackSize < 10 ? "tickets-few"
                                                : "tickets-many";
    } else if (product.ProductId == Gval::CURRENCY_HARD) {
        ware.Panel = "panel-purple";
        ware.Picture = "gems-small";
    } else {  // coins: a pack that is sold for gems, or a gift of the day
        const bool isPack = product.Type() == ProductType::Coins;
        ware.Panel = isPack ? "panel-blue" : "panel-orange";
        ware.Picture = At(CoinPictures, position);
    }
    return ware;
}

ShopWare ShopWare::Of(const IAPProductItem& product) {
    ShopWare ware;
    ware.Panel = "panel-purple";
    ware.Picture = product.Icon;
    ware.Name = ToMoneyFormat(product.RewardCurrencyAmount);
    ware.Note = product.Description;
    ware.Price = product.LocalizedPrice;
    ware.Tag = product.LocalizedTag;
    return ware;
}

ShopWare ShopWare::Of(const IAPBundleItem& bundle, std::size_t position) {
    ShopWare ware;
    ware.Panel = bundle.IsVIP() ? "panel-orange" : At(OfferPanels, position);
    ware.Name = bundle.Name();
    if (!bundle.Description.empty()) ware.Note = Localization::Translate(bundle.Description);
    if (bundle.IsVIP()) {
        ware.Picture = "vip";
    } else {
        const ChestAssetData& chest = MasterCatalog::GetChest(bundle.BundleContent);
        const CardAssetData* firstCar = bundle.GetBundleCarCard();
        ware.EmblemCard = firstCar;
        // A bundle with an EarlyLeague sells cars of a league that the player hasn't reached yet. It holds several
        // cars, so it shows the picture of the crate instead of a single car.
        ware.Picture = firstCar && bundle.EarlyLeague.empty() ? firstCar->CardIcon : chest.Icon;
        // Cards that the catalog doesn't find are skipped, so Cars can be shorter than the list of
        // stacks.
        for (const DropCardStack& stack : chest.PredeterminedCardStacks)
            if (const CardAssetData* card = MasterCatalog::FindCard(stack.CardId)) ware.Cars.push_back(card->CardIcon);
        if (ware.Note.empty())
            ware.Note = ToMoneyFormat(chest.GemsAmount, Gval::CURRENCY_HARD) + "  " +
                        ToMoneyFormat(chest.CoinsMax, Gval::CURRENCY_SOFT);
    }
    // A running VIP status takes the VIP bundle off sale; other bundles can still be bought.
    const bool isActiveVIP = bundle.IsVIP() && PlayerData::Self && PlayerData::Self->Profile.IsVIP;
    ware.IsForSale = !isActiveVIP;
    ware.Price = isActiveVIP ? Localization::Translate("Menu/Shop/VIP/Active") : bundle.LocalizedPrice;
    if (!bundle.Tag.empty()) ware.Tag = Localization::Translate(bundle.Tag);
    return ware;
}

// Tiles may lack some of the widgets, so a missing text is passed over. An empty value hides a
// text that is there.
static void Write(const Ref<Text>& text, const std::string& value) {
    if (!text) return;
    text->Value = value;
    text->Owner().SetActive(!value.empty());
}

bool UIStoreProductItem::HasNewPrice() const {
    constexpr double secondsToSeeIt = 0.5;
    return Time::Now() - _pricedAt < secondsToSeeIt;
}

void UIStoreProductItem::Show(const ShopWare& ware) {
    // Compares the texts, so showing the same price again doesn't restart the half second. The
    // first price shown counts as new, since _price starts empty.
    if (ware.Price != _price) _pricedAt = Time::Now();
    _price = ware.Price;
    if (Card && !ware.Card.empty())
        if (const CardAssetData* asset = MasterCatalog::FindCard(ware.Card)) {
            Card->OnCreation(*asset, CardStatus::Preview);
            Write(Card->inspAmountText, ToUnitAmountFormat(ware.CardAmount));
        }
    if (auto* panel = Owner().Get<Image>(); panel && !ware.Panel.empty()) panel->Sprite = ware.Panel;
    if (Picture) Picture->Sprite = ware.Picture;
    if (Maker) Maker->Show(ware.EmblemCard);
    // The name gives way to the sold-out notice, while the note and the button's text remain.
    const bool isInStock = ware.OutOfStock.empty();
    // The text `Amount` shows the name of any ware. For coins, gems and tickets, that is how many there are.
    Write(Amount, isInStock ? ware.Name : "");
    Write(Content, ware.Note);
    Write(Price, ware.Price);
    // The button is the text's parent, so that parent must carry an Image.
    if (Price) Price->Owner().Parent()->Get<Image>()->Sprite = ware.IsForSale ? "button-green" : "button-dark";
    if (Stock) {
        Stock->Value = ware.Stock;
        // Switching the parent makes the frame around the text disappear with it.
        Stock->Owner().Parent()->SetActive(!ware.Stock.empty());
    }
    if (Tag) {
        Tag->Value = ware.Tag;
        Tag->Owner().Parent()->SetActive(!ware.Tag.empty());
    }
    // Slots beyond the ware's cars are emptied, so a tile that is shown again keeps no old
    // pictures: 2 cars in 4 slots clear the last two.
    for (std::size_t i = 0; Cars && i < Cars->Children().size(); ++i)
        Cars->Children()[i]->Get<Image>()->Sprite = i < ware.Cars.size() ? ware.Cars[i] : "";
    if (OutOfStock) {
        OutOfStock->Value = ware.OutOfStock;
        OutOfStock->Owner().Parent()->SetActive(!ware.OutOfStock.empty());
    }
}

}  // namespace vexa
