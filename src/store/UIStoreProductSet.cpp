#include "store/UIStoreProductSet.h"

#include <algorithm>

#include "core/values/Constants.h"
#include "core/values/FormattingExtensions.h"
#include "core/values/Gval.h"
#include "core/values/TextIcons.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Localization.h"
#include "engine/ui/Button.h"
#include "engine/ui/motion/Tween.h"
#include "engine/ui/text/Text.h"
#include "store/StoreManager.h"

namespace vexa {

static const RegisterComponent<UIStoreProductSet> registered("UIStoreProductSet");

static const char* TemplateFor(const StoreProductData& product, ProductSetType set) {
    if (product.IsCard()) return "widgets/shop/card";
    if (set == ProductSetType::Daily) return "widgets/shop/deal";
    return product.Type() == ProductType::Chest ? "widgets/shop/crate" : "widgets/shop/money";
}

void UIStoreProductSet::Initialize(std::string_view title, const std::vector<std::pair<std::string, ShopWare>>& wares,
                                   BuyAction onBuy) {
    _onBuy = std::move(onBuy);
    Title->Value = Localization::Translate(title);
    for (std::size_t i = 0; i < wares.size(); ++i) {
        const auto& [itemTemplate, ware] = wares[i];
        // The item of each place is made only once. Later the place may sell another ware, but always one of the same
        // kind, so the item's template still fits.
        if (i == _items.size()) {
            Object* object = Instantiate(itemTemplate, Items);
            auto* item = object->Get<UIStoreProductItem>();
            object->Name = Owner().Name + " " + std::to_string(i + 1);
            object->Get<Button>()->Clicked.Add(this, [this, i, item] {
                if (!item->HasNewPrice()) _onBuy(i, *item);  // else the tap may have been meant for the old price
            });
            _items.push_back(item);
        }
        _items[i]->Show(ware);
    }
    for (std::size_t i = 0; i < _items.size(); ++i) _items[i]->Owner().SetActive(i < wares.size());
    Refresh->SetActive(false);
    UpdateProductSetTimer();
}

void UIStoreProductSet::Initialize(const StoreProductSetData& set, BuyAction onBuy) {
    // When other products take the places of the old ones, they appear one after the other.
    const bool isRenewed = _set.Products.size() == set.Products.size() &&
                           !std::ranges::equal(_set.Products, set.Products, {}, &StoreProductData::ProductId,
                                               &StoreProductData::ProductId);
    _set = set;
    std::vector<std::pair<std::string, ShopWare>> wares;
    for (std::size_t i = 0; i < set.Products.size(); ++i)
        wares.emplace_back(TemplateFor(set.Products[i], set.Type()), ShopWare::Of(set.Products[i], i));
    Initialize(std::string(Constants::SHOP_TITLE_PATH) + set.Description, wares, std::move(onBuy));
    for (std::size_t i = 0; isRenewed && i < _items.size(); ++i)
        Scale(_items[i]->Owner(), 1, 0.3f).From(Vector3{}).SetDelay(0.08f * static_cast<float>(i));
    const int price = set.Type() == ProductSetType::Daily ? StoreManager::RefreshPrice() : 0;
    Refresh->SetActive(price > 0);
    RefreshPrice->Value = ToMoneyFormat(price, Gval::CURRENCY_HARD);
}

bool UIStoreProductSet::UpdateProductSetTimer() {
    TimeLeft->Owner().Parent()->SetActive(_set.ExpirationTime > 0);
    if (_set.ExpirationTime <= 0) return false;
    // A wrong clock may have stored an end that lies days ahead. Then EndOfDay gives the next midnight instead.
    const double left = TimeUtils::RemainingTime(TimeUtils::EndOfDay(_set.ExpirationTime));
    const bool isTimeUp = left <= 0;
    TimeLeft->Value = TextIcons::Clock + (isTimeUp ? "--" : TimeUtils::GetDuration(left));
    return isTimeUp;
}

}  // namespace vexa
