#pragma once

namespace engine {
class ScrollView;
}

namespace vexa {

// Where the free chest stands in the shop's list, from 0 at its end to 1 at its beginning.
inline constexpr float FreeChestPosition = 0.6f;
void CenterScrollerToFreeChest(engine::ScrollView& shop);
// Scrolls until a row of the list is at the top. `index` counts the rows of the full list, in which row 0 sells VIP
// weeks. VIP players see a list without that row: for them `lacksVIPRow` is true, and `index` still counts it.
void ScrollToSegment(engine::ScrollView& shop, int index, bool lacksVIPRow = false);
void ClearStore(engine::ScrollView& shop);  // removes all rows

}  // namespace vexa
