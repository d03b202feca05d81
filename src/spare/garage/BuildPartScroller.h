#pragma once

#include "spare/garage/CardScroller.h"

namespace vexa {

// A list of part cards. The player can choose one card, which then shows two buttons: one fits the part into the car,
// the other one upgrades it.
class BuildPartScroller : public CardScroller {
public:
    CardAction OnEquip, OnUpgrade;

private:
    void ShowItem(Object& row, int index) override;
    void Choose(const Stack& card);

    Stack _chosen;
};

}  // namespace vexa
