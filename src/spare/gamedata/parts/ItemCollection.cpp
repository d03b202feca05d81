/*
 * Collects shared drops in the order of adding and searches them by type or identity. The searches
 * by type dereference each item, so one null in Items would break them.
 */
#include "spare/gamedata/parts/ItemCollection.h"

#include <algorithm>

namespace vexa {

void ItemCollection::Add(const Item& drop) {
    if (drop) Items.push_back(drop);
}

void ItemCollection::AddMultipleItems(const std::vector<Item>& drops) {
    Items.insert(Items.end(), drops.begin(), drops.end());  // the caller must not pass null items
}

void ItemCollection::Clear(DropType type) {
    // The drops that remain keep their order.
    std::erase_if(Items, [=](const Item& item) { return item->IsSameType(type); });
}

// This compares pointers, so a copy with equal values does not count as contained.
bool ItemCollection::Contains(const Item& drop) const { return drop && std::ranges::find(Items, drop) != Items.end(); }

bool ItemCollection::Contains(DropType type) const {
    return std::ranges::any_of(Items, [=](const Item& item) { return item->IsSameType(type); });
}

// The result shares its drops with this collection: changing a drop there changes it here too.
ItemCollection ItemCollection::GetAll(const Drop& like) const {
    ItemCollection found;
    std::ranges::copy_if(Items, std::back_inserter(found.Items),
                         [&](const Item& item) { return item->IsSameType(like.ItemType); });
    return found;
}

}  // namespace vexa
