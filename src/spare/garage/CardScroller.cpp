/*
 * Keeps the cards and the visible list in step. The cards change before the list is told, because
 * its rows fetch their card by index through ShowItem.
 */
#include "spare/garage/CardScroller.h"

namespace vexa {

void CardScroller::SetItems(std::vector<Stack> items) {
    List->Bind = [this](Object& row, int index) { ShowItem(row, index); };
    _items = std::move(items);
    List->Reset(static_cast<int>(_items.size()));
}

void CardScroller::AddItemsAt(int index, const std::vector<Stack>& items) {
    _items.insert(_items.begin() + index, items.begin(), items.end());
    List->Insert(index, static_cast<int>(items.size()));
}

void CardScroller::RemoveItemFrom(int index, int count) {
    // index + count must not exceed the number of cards.
    _items.erase(_items.begin() + index, _items.begin() + index + count);
    List->Remove(index, count);
}

}  // namespace vexa
