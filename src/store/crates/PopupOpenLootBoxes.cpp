/*
 * Shows what a crate may hold and lets the player buy it for gems. Initialize keeps a copy of the
 * content and fills in the picture, texts and rows, and RefreshContentDisplay writes the price
 * from that copy on the button. A click closes the popup and then runs the caller's payment
 * action, or passes it to the shop when gems are missing.
 */
#include "store/crates/PopupOpenLootBoxes.h"

#include "core/ports/Shop.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/widgets/LocalizedButton.h"
#include "engine/scene/Call.h"
#include "engine/scene/Make.h"
#include "engine/ui/Image.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/PlayerWalletManager.h"
#include "store/CrateContent.h"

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
    // Rows left here would mix with those of the new crate, because the loop below only adds.
    for (Object* row : oldRows) row->DestroyNow();
    for (const ChestContentRow& row : ContentOf(chest)) {
        auto& item = Make<UILootBoxContentItem>(ContentItem, inspLootBoxContents);
        item.inspItemIcon->Sprite = row.Icon;
        item.inspAmountText->Value = row.Amount;
    }
}

void PopupOpenLootBoxes::RefreshContentDisplay() {
    ShowPrice(_content.Price, ToMoneyFormat(_content.Price, Gval::CURRENCY_HARD));
}

// The colour is only a hint. The button isn't disabled here, since a click without enough gems
// leads to the shop's offer.
void PopupOpenLootBoxes::ShowPrice(int gems, const std::string& text) {
    const bool canAfford = PlayerWalletManager::Instance().CanAfford(Gval::CURRENCY_HARD, gems);
    inspBuyWithCurrencyButton->SetLocalizedText(text);
    inspBuyWithCurrencyButton->ChangeColor(canAfford ? ButtonColorScheme::Confirm : ButtonColorScheme::Decline);
}

void PopupOpenLootBoxes::OnBuyWithCurrencyClicked() {
    const int price = _content.Price;
    // With a price of 100, a player with 70 gems lacks 30 and gets the offer. With 120 the result
    // is -20, and he pays directly.
    const int missing = price - PlayerWalletManager::Instance().GetCurrencyById(Gval::CURRENCY_HARD).Amount;
    const auto payAndOpen = _content.PayWithCurrencyAction;  // a copy, because Deactivate clears _content
    Deactivate();
    if (missing > 0)
        Ask<Shop>().OfferMissing(MissingResourceType::Gem, missing, price, payAndOpen);
    else if (payAndOpen)
        payAndOpen();
}

// Resets the price to 0 and drops this copy of the payment action, so whatever is needed after
// closing must be copied before.
void PopupOpenLootBoxes::Deactivate() {
    _content = {};
    PopupBase::Deactivate();
}

// Without a popup manager nothing is shown, and the payment action isn't called.
void ShowPopupOpenLootBox(PopupOpenLootBoxesContent content) {
    if (PopUpManager* manager = PopUpManager::Instance())
        manager->Show<PopupOpenLootBoxes>(std::make_shared<PopupOpenLootBoxesContent>(std::move(content)));
}

}  // namespace vexa
