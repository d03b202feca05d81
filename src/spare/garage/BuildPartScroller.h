#pragma once

#include "spare/garage/CardScroller.h"

namespace vexa {

// Cards of which one can be chosen: it then offers to be fitted or upgraded.
class BuildPartScroller : public CardScroller {
public:
    CardAction OnEquip, OnUpgrade;

private:
    void ShowItem(Object& row, int index) override;
    void Choose(const Stack& card);

    Stack _chosen;
};

}  // namespace vexa
