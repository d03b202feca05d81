/*
 * Fills the rows with cards and keeps track of the chosen one. Choosing a card stores it and
 * refreshes the visible rows, so that ShowItem marks the right card.
 */
#include "spare/garage/BuildPartScroller.h"

#include "garage/UICard.h"

namespace vexa {

static const RegisterComponent<BuildPartScroller> registered("BuildPartScroller");

// The action as a call without arguments; none when there is no action.
static std::function<void()> Bind(const CardScroller::CardAction& action, const CardScroller::Stack& card) {
    // Calling an empty action would throw, so no wrapper is made around it.
    if (!action) return {};
    return [action, card] { action(card); };
}

void BuildPartScroller::ShowItem(Object& row, int index) {
    const Stack& card = At(index);
    auto& view = *row.Get<UICard>();
    view.OnCreation(card, [this, card] { Choose(card); }, Bind(OnUpgrade, card), Bind(OnEquip, card));
    view.SelectCard(card == _chosen);
}

void BuildPartScroller::Choose(const Stack& card) {
    // Choosing the chosen card again clears the choice.
    _chosen = _chosen == card ? nullptr : card;
    List->RefreshVisible();
}

}  // namespace vexa
