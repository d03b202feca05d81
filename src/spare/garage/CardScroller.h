#pragma once

#include "core/UseEngine.h"
#include "engine/ui/RecyclingList.h"
#include "gamedata/InventoryCardData.h"

namespace vexa {

// A list of the player's cards. Derived classes say what can be done with a card there.
class CardScroller : public Component {
public:
    using Stack = std::shared_ptr<InventoryCardData>;  // all the player's copies of one card
    using CardAction = std::function<void(const Stack&)>;

    Ref<RecyclingList> List;

    void SetItems(std::vector<Stack> items);
    void AddItemsAt(int index, const std::vector<Stack>& items);
    void RemoveItemFrom(int index, int count);
    void ClearScroller() { SetItems({}); }

    static void Describe(auto& type) { type.Field("List", &CardScroller::List); }

protected:
    virtual void ShowItem(Object& row, int index) = 0;
    const Stack& At(int index) const { return _items[static_cast<std::size_t>(index)]; }

private:
    std::vector<Stack> _items;
};

}  // namespace vexa
