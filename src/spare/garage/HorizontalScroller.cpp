/*
 * Shows the cards as owned and hands a touched one to OnClick.
 */
#include "spare/garage/HorizontalScroller.h"

#include "garage/UICard.h"

namespace vexa {

static const RegisterComponent<HorizontalScroller> registered("HorizontalScroller");

void HorizontalScroller::ShowItem(Object& item, int index) {
    item.Get<UICard>()->OnCreation(At(index), CardStatus::Owned, [this, card = At(index)] {
        // OnClick is read at the touch, so it can be set after the rows are filled.
        if (OnClick) OnClick(card);
    });
}

}  // namespace vexa
