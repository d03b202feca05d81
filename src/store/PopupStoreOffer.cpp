#include "store/PopupStoreOffer.h"

#include "backend/GameConfig.h"
#include "core/ports/Shop.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "gamedata/MasterCatalog.h"
#include "gamedata/RacingLeague.h"
#include "player/PlayerWalletManager.h"
#include "store/Purchaser.h"
#include "store/StoreManager.h"

namespace vexa {

static RegisterPopup<PopupStoreOffer> registered("PopupStoreOffer", "popups/store-offer");
static RegisterCall<&PopupStoreOffer::OnBuyButtonClicked> buys("PopupStoreOffer.Buy");
static RegisterCall<&PopupStoreOffer::Deactivate> closes("PopupStoreOffer.Close");

void PopupStoreOffer::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupStoreOfferContent>(content);
    WireMask([this] { Deactivate(); });
}

void PopupStoreOffer::AddContent(const Sprite& picture, const std::string& text) {
    Object& row = *Instantiate(ContentTemplate, Contents);
    row.Find("Picture")->Get<Image>()->Sprite = picture;
    row.Find("Text")->Get<Text>()->Value = text;
    const auto place = static_cast<float>(Contents->Children().size());
    Scale(row, 1, 0.25f).From(Vector3{}).SetDelay(0.06f * place).SetEase(Ease::OutBack);
}

void PopupStoreOffer::RefreshContentDisplay() {
    const IAPBundleItem& bundle = *Purchaser::Instance().FindBundle(_content.Product);
    const ShopWare ware = ShopWare::Of(bundle, 0);
    inspPopUpTitle->Value = ware.Name;
    Picture->Sprite = ware.Picture;
    Description->Value = ware.Note;
    BuyPrice->Value = ware.Price;
    Value->Value = "+" + std::to_string(bundle.ValuePercentage) + "%";
    Value->Owner().Parent()->SetActive(bundle.ValuePercentage > 0);
    TimeLeft->Owner().SetActive(_content.ExpirationTime > 0);

    for (Object* row : std::vector<Object*>(Contents->Children())) row->DestroyNow();
    if (bundle.BundleContent.empty()) {
        Description->Value = Localization::Translate("Menu/Shop/VIP/Description");
        static constexpr const char* advantages[] = {"film", "crate-gold", "gems-large", "crate-free"};
        for (std::size_t i = 0; i < std::size(advantages); ++i)
            AddContent(advantages[i], Localization::Translate("Menu/Shop/VIP/Advantage " + std::to_string(i + 1)));
        return;
    }
    const ChestAssetData& chest = MasterCatalog::GetChest(bundle.BundleContent);
    for (const DropCardStack& stack : chest.PredeterminedCardStacks)
        if (const CardAssetData* card = MasterCatalog::FindCard(stack.CardId))
            AddContent(card->CardIcon, card->Name() + "  " + ToUnitAmountFormat(stack.CardAmount));
    if (!bundle.EarlyLeague.empty()) {
        const RacingLeague& league = MasterCatalog::GetLeague(bundle.EarlyLeague);
        Description->Value =
            Localization::Translate("Menu/Shop/Early/Closed") + " " + ToTrophiesFormat(league.UnlockTrophyRequirement);
    }
    if (chest.GemsAmount > 0) AddContent("gems-large", ToMoneyFormat(chest.GemsAmount, "HC"));
    if (chest.CoinsMax > 0) AddContent("coins-large", ToMoneyFormat(chest.CoinsMax, "SC"));
}

void PopupStoreOffer::OnOpenPopup(PopUpManager& manager) {
    PopupBase::OnOpenPopup(manager);
    if (_content.ExpirationTime > 0) Start(UpdateTimer());
}

Routine PopupStoreOffer::UpdateTimer() {
    for (;;) {
        const double left = TimeUtils::RemainingTime(_content.ExpirationTime);
        TimeLeft->Value = "<sprite=4>" + TimeUtils::GetTimeHHMMSS(left);
        if (left <= 0) break;
        co_await RealSeconds(1);
    }
    Deactivate();
}

static void PayWithGems(const IAPBundleItem& bundle) {
    if (StoreManager::Instance().BuyEarlyAccess(bundle.ConsumableID, bundle.BundleContent)) return;
    const int price = GameConfig::Economy.EarlyAccessBundleGemPrice;
    const int owned = PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_HARD).Amount;
    Ask<Shop>().OfferMissing(MissingResourceType::Gem, price - owned, price, {});
}

void PopupStoreOffer::OnBuyButtonClicked() {
    const std::string product = _content.Product;
    Deactivate();
    const IAPBundleItem* bundle = Purchaser::Instance().FindBundle(product);
    if (bundle && !bundle->EarlyLeague.empty()) return PayWithGems(*bundle);
    Purchaser::Instance().BuyProductID(product);
}

void PopupStoreOffer::Deactivate() {
    StopAllRoutines();
    _content = {};
    PopupBase::Deactivate();
}

bool ShowStoreOffer(const std::string& product, std::int64_t expirationTime) {
    PopUpManager* manager = PopUpManager::Instance();
    if (!manager || !Purchaser::Instance().FindBundle(product)) return false;
    auto content = std::make_shared<PopupStoreOfferContent>();
    content->Product = product;
    content->ExpirationTime = expirationTime;
    return manager->Show<PopupStoreOffer>(std::move(content), PopupPriority::Top);
}

}  // namespace vexa
