#include "menu/StateShopView.h"

#include "backend/GameConfig.h"
#include "core/popups/PopupConfirmation.h"
#include "core/sound/SoundManager.h"
#include "core/values/FormattingExtensions.h"
#include "core/widgets/InGameNotificationPanel.h"
#include "engine/base/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/Image.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "gamedata/MasterCatalog.h"
#include "menu/MenuController.h"
#include "player/PlayerWalletManager.h"
#include "player/record/PlayerData.h"
#include "player/services/ServicesController.h"
#include "store/StateLootModule.h"

namespace vexa {

static const RegisterComponent<StateShopView> registered("StateShopView");
static const RegisterComponent<UIStoreProductItem> registeredItem("UIStoreProductItem");

// Numbers of the shop's sets and products in its configuration.
enum { ChestSet = 1, GemToCoinConversionSet = 2, ChestProduct = 2 };

static constexpr const char* CratePanels[] = {"panel-orange", "panel-purple", "panel-red"};
static constexpr const char* CoinPictures[] = {"coins-small", "coins-medium", "coins-large", "coins-huge"};

void UIStoreProductItem::Show(const StoreProductDTO& product, std::size_t position) {
    if (product.ProductType == ChestProduct) {
        const ChestAssetData& chest = MasterCatalog::GetChest(product.ProductId);
        Owner().Get<Image>()->Sprite = CratePanels[std::min(position, std::size(CratePanels) - 1)];
        Picture->Sprite = MasterCatalog::GetRewardIcon(product.ProductId, RewardType::Chest);
        Amount->Value = chest.Name();
        Content->Value = std::to_string(chest.CardsInTotal) + " " + Localization::Translate("Menu/Shop/Cards");
    } else {
        Picture->Sprite = CoinPictures[std::min(position, std::size(CoinPictures) - 1)];
        Amount->Value = ToMoneyFormat(product.StackSize);
    }
    Price->Value = ToMoneyFormat(product.Price, product.BuyCurrencyId);
    Tag->Value = product.Tag.empty() ? "" : Localization::Translate(product.Tag);
    Tag->Owner().Parent()->SetActive(!product.Tag.empty());
}

void StateShopView::OnStateActivated() {
    StateMainScreenViewBase::OnStateActivated();
    Refresh();
}

void StateShopView::Refresh() {
    if (!Chests->Children().empty()) return;
    CreateProductSet(ChestSet, *Chests);
    CreateProductSet(GemToCoinConversionSet, *GemConversion);
}

void StateShopView::CreateProductSet(int type, Object& row) {
    for (const StoreProductSetDTO& set : GameConfig::Shop.ProductSets) {
        if (set.ProductSetType != type) continue;
        for (const StoreProductDTO& product : set.Products) {
            const std::size_t position = row.Children().size();
            const std::string& look = type == ChestSet ? CrateTemplate : ProductTemplate;
            auto* item = Instantiate(look, &row)->Get<UIStoreProductItem>();
            item->Owner().Name = product.ProductId + std::to_string(product.StackSize);
            item->Show(product, position);
            item->Owner().Get<Button>()->Clicked.Add([this, item, product] { Offer(product, *item); });
        }
    }
}

void StateShopView::Offer(const StoreProductDTO& product, Component& item) {
    if (!PlayerWalletManager::Instance().CanAfford(product.BuyCurrencyId, product.Price)) {
        SoundManager::PlayUISound("UI_main_btn_denied");
        Tween::KillAll(&item, true);
        PunchRotation(item.Owner(), {0, 0, 3}, 0.4f, 6, 1).SetTarget(&item);
        if (auto* notices = InGameNotificationPanel::Instance())
            notices->ShowTranslatedNotification("Menu/Shop/Not Enough");
        return;
    }
    PopupConfirmationContent question;
    question.MaskClosesPopup = true;
    question.Message =
        Localization::Translate("Menu/Shop/Confirm") + " " + ToMoneyFormat(product.Price, product.BuyCurrencyId) + "?";
    question.ConfirmationAction = [this, product] { Buy(product); };
    ShowPopupConfirmation(std::move(question));
}

// What is paid and what is got are saved together.
void StateShopView::Buy(const StoreProductDTO& product) {
    MenuController& menu = *MenuController::Instance();
    PlayerWalletManager& wallet = PlayerWalletManager::Instance();
    if (menu.GetActiveState() != this || !wallet.CanAfford(product.BuyCurrencyId, product.Price)) return;
    if (product.ProductType == ChestProduct) {
        const ChestAssetData& chest = MasterCatalog::GetChest(product.ProductId);
        menu.SetActiveState(menu.LootModule);
        wallet.DecrementBy(product.BuyCurrencyId, product.Price, false, "premiumChest", product.ProductId);
        menu.LootModule->InitializeState(chest);
        return;
    }
    wallet.DecrementBy(product.BuyCurrencyId, product.Price, false, "coinPack", product.ProductId);
    wallet.IncrementBy(product.ProductId, product.StackSize, false, "coinPack", product.ProductId, true);
    ServicesController::PlayerDataService().SavePlayerData(PlayerData::Self);
    SoundManager::PlayUISound("UI_garage_jngl_purchase");
}

}  // namespace vexa
