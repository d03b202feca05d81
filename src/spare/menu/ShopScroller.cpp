#include "spare/menu/ShopScroller.h"

#include <algorithm>

#include "core/UseEngine.h"
#include "engine/ui/ScrollView.h"
#include "engine/ui/motion/Tween.h"

namespace vexa {

static float HiddenHeight(const ScrollView& shop) {
    return std::max(0.0f, shop.Content->ActualSize().Y - shop.Owner().Get<Rect>()->ActualSize().Y);
}

void CenterScrollerToFreeChest(ScrollView& shop) {
    shop.Velocity = {};
    shop.Content->Position.Y += (shop.NormalizedPosition().Y - FreeChestPosition) * HiddenHeight(shop);
}

void ScrollToSegment(ScrollView& shop, int index, bool lacksVIPRow) {
    const auto& rows = shop.Content->Owner().Children();
    const int place = lacksVIPRow ? index - 1 : index;  // in this player's list
    const bool isInList = place >= 0 && place < std::ssize(rows);
    if (!isInList) return;
    const Rect& row = *rows[static_cast<std::size_t>(place)]->Get<Rect>();
    const auto upperRightOf = [](const Rect& rect) { return rect.ScreenCorners()[2]; };
    const Rect& view = *shop.Owner().Get<Rect>();
    // How far the row's top lies below the view's top: the list moves up by this, as far as it can be scrolled.
    const float below = view.FromScreen(upperRightOf(view)).Y - view.FromScreen(upperRightOf(row)).Y;
    const float scrolled = (1 - shop.NormalizedPosition().Y) * HiddenHeight(shop);
    const float end = shop.Content->Position.Y + std::clamp(below, -scrolled, HiddenHeight(shop) - scrolled);
    shop.Velocity = {};
    Tween::KillAll(&shop);
    // The tween's target is the shop, so that a finger on the shop ends the tween.
    Tween::To([content = shop.Content] { return content->Position.Y; },
              [content = shop.Content](float y) { content->Position.Y = y; }, end, 0.3f)
        .SetEase(Ease::Linear)
        .SetTarget(&shop)
        .SetUnscaled();
}

void ClearStore(ScrollView& shop) {
    const auto rows = shop.Content->Owner().Children();
    for (Object* row : rows) row->Destroy();
}

}  // namespace vexa
