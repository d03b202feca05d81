#pragma once

namespace engine {
class ScrollView;
}

namespace vexa {

// Where the free crate stands in the shop's list, from 0 at its end to 1 at its beginning.
inline constexpr float FreeChestPosition = 0.6f;
void CenterScrollerToFreeChest(engine::ScrollView& shop);
// Scrolls until a row of the list is at the top. Row 0 sells VIP weeks. The lists of VIP players lack it: then
// `lacksVIPRow` is true, and the other rows still keep their numbers.
void ScrollToSegment(engine::ScrollView& shop, int index, bool lacksVIPRow = false);
void ClearStore(engine::ScrollView& shop);  // removes all rows

}  // namespace vexa
