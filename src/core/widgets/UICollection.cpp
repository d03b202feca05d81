/*
 * Keeps a list of items that sets their order, apart from the tree of objects: an insert at an
 * index changes only the list, and the objects follow when SynchronizeSiblingIndex is called.
 * Display goes through that list and gives each item a delay that grows with its place. Entries
 * can be null, so the loops that use an item test it first.
 */
#include "core/widgets/UICollection.h"

#include "engine/base/Require.h"

namespace vexa {

static RegisterComponent<UICollection> registered("UICollection");

void UICollection::TakeIn(UICollectionItem& item) {
    Object& object = item.Owner();
    object.SetParent(&Owner());
    object.SetLocalScale(Vector3::One);
    object.SetLocalPosition(Vector3::Zero);
}

void UICollection::AddItem(UICollectionItem& item) { AddItem(item, static_cast<int>(Items.size())); }

void UICollection::AddItem(UICollectionItem& item, int index) {
    const int behindLast = static_cast<int>(Items.size());
    Require(index >= 0 && index <= behindLast, "an item joins a collection within or behind it");
    // An item that is already listed keeps its old place, whatever `index` says. It is still
    // brought back under this object.
    if (FindIndex(item) < 0) Items.insert(Items.begin() + index, &item);
    TakeIn(item);
}

void UICollection::RemoveItem(UICollectionItem& item) {
    // The item leaves the list first, so that no entry is left for an object that is being
    // destroyed.
    Detach(item);
    item.Owner().Destroy();
}

void UICollection::Detach(UICollectionItem& item) {
    std::erase_if(Items, [&](const auto& listed) { return listed.Get() == &item; });
}

int UICollection::FindIndex(const UICollectionItem& item) const {
    const auto found = std::ranges::find(Items, &item, [](const auto& listed) { return listed.Get(); });
    return found == Items.end() ? -1 : static_cast<int>(found - Items.begin());
}

void UICollection::SynchronizeSiblingIndex() {
    for (std::size_t i = 0; i < Items.size(); ++i)
        if (Items[i]) Items[i]->Owner().SetSiblingIndex(static_cast<int>(i));
}

void UICollection::ClearAndDestroyCollectionItems() {
    const auto children = Owner().Children();
    for (Object* child : children) child->Destroy();  // also those that aren't listed
    Items.clear();
}

void UICollection::ClearAndDestroyCollectionItems(UICollectionItem& item) {
    if (FindIndex(item) >= 0) RemoveItem(item);
}

void UICollection::HideAll() {
    for (const auto& item : Items)
        if (item) item->Hide(0);
}

void UICollection::Display(float startingDelay, float delayBetweenItems) {
    if (startingDelay > 0)
        Start(DelayedDisplay(startingDelay, delayBetweenItems));
    else
        ShowItems(delayBetweenItems);
}

Routine UICollection::DelayedDisplay(float delay, float delayBetweenItems) {
    co_await Seconds(delay);
    // The list is read only after the wait, so items added in the meantime are shown too.
    ShowItems(delayBetweenItems);
}

void UICollection::ShowItems(float delayBetweenItems) {
    // With 0.1 seconds between items, the first three wait 0, 0.1 and 0.2 seconds. A null entry
    // still uses up its turn.
    for (std::size_t i = 0; i < Items.size(); ++i)
        if (Items[i]) Items[i]->Show(static_cast<float>(i) * delayBetweenItems);
}

}  // namespace vexa
