#include "spare/garage/BuildPartScroller.h"

#include "garage/UICard.h"

namespace vexa {

static const RegisterComponent<BuildPartScroller> registered("BuildPartScroller");

static std::function<void()> With(const CardScroller::CardAction& action, const CardScroller::Stack& card) {
    if (!action) return {};
    return [action, card] { action(card); };
}

void BuildPartScroller::ShowItem(Object& row, int index) {
    const Stack& card = At(index);
    auto& view = *row.Get<UICard>();
    view.OnCreation(card, [this, card] { Choose(card); }, With(OnUpgrade, card), With(OnEquip, card));
    view.SelectCard(card == _chosen);
}

void BuildPartScroller::Choose(const Stack& card) {
    _chosen = _chosen == card ? nullptr : card;
    List->RefreshVisible();
}

}  // namespace vexa
