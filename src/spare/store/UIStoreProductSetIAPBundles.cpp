/*
 * Feeds the shop's row with one bundle set at a time. Initialize stores the sets, ties each tab to
 * the set of the same index and shows the first; SwitchProductSet looks up the bundles of a set
 * and fills the row anew.
 */
#include "spare/store/UIStoreProductSetIAPBundles.h"

#include "engine/ui/Button.h"
#include "player/record/PlayerData.h"
#include "store/PopupStoreOffer.h"
#include "store/Purchaser.h"
#include "store/UIStoreProductSet.h"

namespace vexa {

static const RegisterComponent<UIStoreProductSetIAPBundles> registered("UIStoreProductSetIAPBundles");

void UIStoreProductSetIAPBundles::Initialize(std::vector<BundleSet> sets) {
    _sets = std::move(sets);
    const std::vector<Object*>& tabs = Tabs->Children();
    for (std::size_t i = 0; i < tabs.size(); ++i)
        tabs[i]->Get<Button>()->Clicked.Replace([this, i] { SwitchProductSet(i); });
    // A player who has raced in no league yet sees only the first set.
    Tabs->SetActive(!PlayerData::Self->Progression.LeaguesProgression.empty());
    SwitchProductSet(0);
}

void UIStoreProductSetIAPBundles::SwitchProductSet(std::size_t index) {
    // There may be more tabs than sets, or no sets at all. The row then stays as it is.
    if (index >= _sets.size()) return;
    std::vector<std::pair<std::string, ShopWare>> wares;
    std::vector<std::string> shown;
    for (const std::string& id : _sets[index].BundleIds)
        if (const IAPBundleItem* bundle = Purchaser::Instance().FindBundle(id)) {
            // Ids without a bundle are skipped, so the position counts only the bundles found. If
            // the second of three ids is missing, the third gets position 1, and shown[1] holds
            // its id.
            const std::size_t position = wares.size();
            wares.emplace_back("widgets/shop/offer", ShopWare::Of(*bundle, position));
            shown.push_back(id);
        }
    // bundle-sets.json has two sets, and each has its own title.
    Row->Initialize(index == 0 ? "Menu/Shop/Title/Starter Bundles" : "Menu/Shop/Title/Rally Bundles", wares,
                    [shown](std::size_t i, UIStoreProductItem&) { ShowStoreOffer(shown[i]); });
}

}  // namespace vexa
