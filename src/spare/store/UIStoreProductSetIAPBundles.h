#pragma once

#include "core/UseEngine.h"
#include "spare/store/BundleSet.h"

namespace vexa {

class UIStoreProductSet;

// A row of the shop that shows one set of bundles at a time, with a tab for each.
class UIStoreProductSetIAPBundles : public Component {
public:
    Ref<UIStoreProductSet> Row;
    Ref<Object> Tabs;  // a button for each set; hidden until the player has raced in a league

    // Shows the first set. A tap on a bundle opens its offer.
    void Initialize(std::vector<BundleSet> sets);
    // Does nothing when there is no such set.
    void SwitchProductSet(std::size_t index);

    static void Describe(auto& type) {
        type.Field("Row", &UIStoreProductSetIAPBundles::Row);
        type.Field("Tabs", &UIStoreProductSetIAPBundles::Tabs);
    }

private:
    std::vector<BundleSet> _sets;
};

}  // namespace vexa
