#include "store/PopupBuyMissingResource.h"

#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/ui/Image.h"
#include "garage/Fitting.h"
#include "player/record/PlayerData.h"
#include "store/MissingResource.h"

namespace vexa {

static const RegisterPopup<PopupBuyMissingResource> registered("PopupBuyMissingResource", "popups/missing-resource");
static const RegisterCall<&PopupBuyMissingResource::OnBuyButtonClick> buys("PopupBuyMissingResource.Buy");
static const RegisterCall<&PopupBuyMissingResource::OnToShopButtonClick> goes("PopupBuyMissingResource.ToShop");

void PopupBuyMissingResource::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupBuyMissingResourceContent>(content);
    WireMask([this] { Deactivate(); });
}

// A part that would make the player's car quicker right now, without any crate. Null when there is none.
static std::shared_ptr<InventoryPartData> ReadyPart() {
    for (const auto& parts : {NoticeableParts(), PartsToUpgrade()})
        if (!parts.empty()) return parts.front();
    return nullptr;
}

// A line of text about what would help the player without a purchase: crates that he can open, or a part that he can
// fit or upgrade. Empty when there is nothing of the kind.
static std::string WhatIsFree() {
    const LootBoxData& crates = PlayerData::Self->Wallet.LootBoxData;
    if (crates.SilverChestsUnlocked + crates.GoldChestsUnlocked > 0)
        return Localization::Translate("Popup/Not Enough Cards/Crates Wait");
    const auto part = ReadyPart();
    return part ? Localization::Translate("Popup/Not Enough Cards/Part Ready", part->BaseData()->TypeName()) : "";
}

void PopupBuyMissingResource::RefreshContentDisplay() {
    // In the order of MissingResourceType.
    static constexpr const char* names[] = {"Gems", "Coins", "Tickets", "Cards"};
    const std::string path =
        std::string("Popup/Not Enough ") + names[static_cast<int>(_content.MissingResourceType)] + "/";
    const MissingResource offer = MissingResource::Find(_content.MissingResourceType, _content.MissingResourceAmount,
                                                        _content.NeededResourceAmount);
    inspPopUpTitle->Value = Localization::Translate(path + "Title");
    const std::string text =
        Localization::Translate(path + (offer.IsOffered ? "Description" : "Description Shop Only"));
    const std::string free = _content.MissingResourceType == MissingResourceType::Card ? WhatIsFree() : "";
    const char* newLine = free.empty() ? "" : "\n";
    // With an offer, the text ends with a colon, and the offer follows.
    Description->Value = offer.IsOffered ? free + newLine + text : text + newLine + free;
    Offer->SetActive(offer.IsOffered);
    BuyButton->SetActive(offer.IsOffered);
    Picture->Sprite = offer.Picture;
    Gained->Value = offer.Gained;
    BuyPrice->Value = offer.Price;
}

void PopupBuyMissingResource::OnBuyButtonClick() {
    const PopupBuyMissingResourceContent content = _content;
    Deactivate();
    const bool isBought =
        MissingResource::Buy(content.MissingResourceType, content.MissingResourceAmount, content.NeededResourceAmount);
    // BuyAction repeats the purchase for which something was missing. After gems and cards it isn't called: gems come
    // later, from the app store, and whether a crate brings the missing cards is a matter of chance.
    const bool comesAtOnce = content.MissingResourceType == MissingResourceType::Coin ||
                             content.MissingResourceType == MissingResourceType::EventTicket;
    if (isBought && comesAtOnce && content.BuyAction) content.BuyAction();
}

void PopupBuyMissingResource::OnToShopButtonClick() {
    const auto go = _content.ToShopAction;
    PopupManager->ForceCloseAll();
    if (go) go();
}

void PopupBuyMissingResource::Deactivate() {
    _content = {};
    PopupBase::Deactivate();
}

bool ShowBuyMissingResource(PopupBuyMissingResourceContent content) {
    PopUpManager* manager = PopUpManager::Instance();
    return manager && manager->Show<PopupBuyMissingResource>(
                          std::make_shared<PopupBuyMissingResourceContent>(std::move(content)), PopupPriority::Top);
}

}  // namespace vexa
