#pragma once

namespace engine {
class ScrollView;
}

namespace vexa {

// Where the free crate stands in the shop's list, from 0 at its end to 1 at its beginning.
inline constexpr float FreeChestPosition = 0.6f;
void CenterScrollerToFreeChest(engine::ScrollView& shop);
// Brings a row of the list to the top. `index` counts all rows; VIP players lack the first one, which sells VIP weeks.
void ScrollToSegment(engine::ScrollView& shop, int index, bool lacksVIPRow = false);
void ClearStore(engine::ScrollView& shop);  // removes all rows

}  // namespace vexa
