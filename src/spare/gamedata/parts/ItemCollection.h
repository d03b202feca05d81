#pragma once

#include "gamedata/parts/CarPartDrop.h"

namespace vexa {

// The drops that were drawn from loot tables, in the order in which they were drawn.
class ItemCollection {
public:
    using Item = std::shared_ptr<Drop>;
    std::vector<Item> Items;

    ItemCollection() = default;
    explicit ItemCollection(int capacity) { Items.reserve(static_cast<std::size_t>(capacity)); }
    virtual ~ItemCollection() = default;

    virtual void Add(const Item& drop);                             // leaves out null
    virtual void AddMultipleItems(const std::vector<Item>& drops);  // none may be null
    virtual void Clear() { Items.clear(); }
    void Clear(DropType type);

    bool Contains(const Item& drop) const;
    bool Contains(DropType type) const;
    // All drops that have the type of `like`.
    ItemCollection GetAll(const Drop& like) const;
};

}  // namespace vexa
