#pragma once

#include <algorithm>
#include <vector>

#include "core/widgets/UICollectionItem.h"

namespace vexa {

// Keeps list items in order under itself and shows them one after another.
class UICollection : public Component {
public:
    std::vector<Ref<UICollectionItem>> Items;

    void AddItem(UICollectionItem& item);
    void AddItem(UICollectionItem& item, int index);
    template <class T>
    void ReplaceList(const std::vector<T*>& newList) {
        Items.clear();
        for (T* item : newList) {
            Items.push_back(item);
            TakeIn(*item);
        }
    }
    // Also destroys the item's object.
    void RemoveItem(UICollectionItem& item);
    // Takes the item off the list and leaves its object where it is.
    void Detach(UICollectionItem& item);
    int FindIndex(const UICollectionItem& item) const;
    // Empties the list; the objects stay.
    void ClearItems() { Items.clear(); }
    // Puts the objects into the order of the list: drawing and layout follow that.
    void SynchronizeSiblingIndex();

    virtual void Initialize() {}
    // Destroys all children, listed or not.
    virtual void ClearAndDestroyCollectionItems();
    // Removes only that item, if it is listed.
    void ClearAndDestroyCollectionItems(UICollectionItem& item);
    // Removes only the items of type T.
    template <class T>
    void ClearAndDestroyCollectionItems() {
        const auto items = Items;
        for (const auto& item : items)
            if (dynamic_cast<T*>(item.Get())) RemoveItem(*item.Get());
    }
    virtual void HideAll();
    // Shows the items one after another, the first one after `startingDelay` seconds.
    virtual void Display(float startingDelay, float delayBetweenItems);
    // Called by Display: DelayedDisplay waits for the delay and then calls ShowItems, which shows the items.
    virtual Routine DelayedDisplay(float delay, float delayBetweenItems);
    virtual void ShowItems(float delayBetweenItems);

private:
    void TakeIn(UICollectionItem& item);  // makes the item's object a child of this one
};

}  // namespace vexa
