#include "store/crates/PopupOpenLootBoxes.h"

#include "core/popups/Deny.h"
#include "core/ports/Shop.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/base/Localization.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/Image.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerWalletManager.h"
#include "store/CrateContent.h"
#include "store/crates/ChestBuyout.h"

namespace vexa {

static const RegisterComponent<UILootBoxContentItem> registeredItem("UILootBoxContentItem");
static const RegisterPopup<PopupOpenLootBoxes> registered("PopupOpenLootBoxes", "popups/open-crate");
static const RegisterCall<&PopupOpenLootBoxes::OnBuyWithCurrencyClicked> buys("PopupOpenLootBoxes.Buy");

void PopupOpenLootBoxes::Initialize(PopupBaseContent& content) {
    _content = ContentAs<PopupOpenLootBoxesContent>(content);
    PopupBase::Initialize(content);
    const ChestAssetData& chest = MasterCatalog::GetChest(_content.ChestId);
    inspLootBoxSprite->Sprite = chest.Icon;
    CrateName->Value = chest.Name();
    Description->Value = chest.Description();
    inspCardsInTotal->Value = CardsIn(chest, "Popup/Chest Open/Cards in Total");
    const auto oldRows = inspLootBoxContents->Children();  // of the crate that was shown before
    for (Object* row : oldRows) row->DestroyNow();
    for (const ChestContentRow& row : ContentOf(chest)) {
        auto& item = Make<UILootBoxContentItem>(ContentItem, inspLootBoxContents);
        item.inspItemIcon->Sprite = row.Icon;
        item.inspAmountText->Value = row.Amount;
    }
}

void PopupOpenLootBoxes::OnOpenPopup(PopUpManager& manager) {
    PopupBase::OnOpenPopup(manager);
    Start(RefreshEachSecond());
}

Routine PopupOpenLootBoxes::RefreshEachSecond() {
    for (;;) {
        RefreshContentDisplay();
        co_await RealSeconds(1);
    }
}

double PopupOpenLootBoxes::SecondsLeft() const { return TimeUtils::RemainingTime(_content.ReadyTime); }

int PopupOpenLootBoxes::Price() const { return IsFromShop() ? _content.Price : CalculateBuyoutCost(SecondsLeft()); }

void PopupOpenLootBoxes::RefreshContentDisplay() {
    const int price = Price();
    const std::string priceText = ToMoneyFormat(price, Gval::CURRENCY_HARD);
    const double left = SecondsLeft();
    if (IsFromShop()) {
        inspTimerText->Value = "";
        inspBuyWithCurrencyButton->SetLocalizedText(priceText);
    } else if (left > 0) {
        inspTimerText->Value = TextIcons::Clock + " " + TimeUtils::GetDuration(left);
        inspBuyWithCurrencyButton->SetLocalizedText(Localization::Translate("Popup/Chest Open/Now") + "  " + priceText);
    } else {
        inspTimerText->Value = Localization::Translate("Chest/State/Ready");
        inspBuyWithCurrencyButton->SetLocalizedText(Localization::Translate("General/Buttons/Open"));
    }
    inspBuyWithCurrencyButton->ChangeColor(PlayerWalletManager::Instance().CanAfford(Gval::CURRENCY_HARD, price)
                                               ? ButtonColorScheme::Confirm
                                               : ButtonColorScheme::Decline);
}

void PopupOpenLootBoxes::OnBuyWithCurrencyClicked() {
    const int price = Price();
    const int missing = price - PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_HARD).Amount;
    // A player who has too few gems is offered the missing ones only for a crate from the shop. Any other crate will be
    // ready by itself.
    if (missing > 0 && !IsFromShop()) return Deny(inspBuyWithCurrencyButton->Owner());
    const auto open = _content.PayWithCurrencyAction;  // a copy, because Deactivate clears _content
    Deactivate();
    if (missing > 0)
        Ask<Shop>().OfferMissing(MissingResourceType::Gem, missing, price, open);
    else if (open)
        open();
}

void PopupOpenLootBoxes::Deactivate() {
    _content = {};
    PopupBase::Deactivate();
}

void ShowPopupOpenLootBox(PopupOpenLootBoxesContent content) {
    if (PopUpManager* manager = PopUpManager::Instance())
        manager->Show<PopupOpenLootBoxes>(std::make_shared<PopupOpenLootBoxesContent>(std::move(content)));
}

}  // namespace vexa
