#include "core/widgets/NotificationIndicator.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

// A badge shows only while it has news. If all badges of a page showed at the same time, the player would heed none of
// them. So badges have an order, their `Turn`, and only the first few badges with news on the open page show. A badge
// whose `Turn` is 0 stands outside this order: it shows whenever it has news.

static RegisterComponent<NotificationIndicator> badgeRegistered("NotificationIndicator");

static int mostShown = 3;  // badges with a `Turn` that show at the same time

static std::vector<Ref<NotificationIndicator>>& BadgesInTurn() {
    static std::vector<Ref<NotificationIndicator>> badges;
    return badges;
}

void NotificationIndicator::ShowAtMost(int count) {
    if (count == mostShown) return;
    mostShown = count;
    ShowThoseInTurn();
}

bool NotificationIndicator::IsOnOpenPage() const {
    const Object* parent = Owner().Parent();
    if (parent && !parent->IsActive()) return false;
    for (; parent; parent = parent->Parent())
        if (const auto* canvas = parent->Get<Canvas>(); canvas && !canvas->Enabled()) return false;
    return true;
}

void NotificationIndicator::ShowThoseInTurn() {
    std::vector<Ref<NotificationIndicator>>& badges = BadgesInTurn();
    std::erase_if(badges, [](const auto& badge) { return !badge; });
    // Badges whose news the player has seen come last.
    std::ranges::stable_sort(badges, {}, [](const auto& badge) { return std::pair(badge->_isKnown, badge->Turn); });
    int found = 0;  // badges with news on the open page, so far
    for (const auto& badge : badges) {
        if (!badge->_hasNews) {
            badge->Owner().SetActive(false);
        } else if (badge->IsOnOpenPage()) {  // badges of other pages are looked at when their page opens
            badge->Owner().SetActive(found < mostShown);
            ++found;
        }
    }
}

void NotificationIndicator::SetKnown(bool isKnown) {
    _isKnown = isKnown;
    Owner().Get<Image>()->Sprite = isKnown ? "badge-known" : "badge";
}

void NotificationIndicator::Initialize(int amount) { Initialize(amount > 0 ? std::to_string(amount) : ""); }

void NotificationIndicator::Initialize(std::string_view text) {
    if (!text.empty()) inspNotificationAmount->Value = text;
    _hasNews = !text.empty();
    if (Turn == 0) return Owner().SetActive(_hasNews);
    std::vector<Ref<NotificationIndicator>>& badges = BadgesInTurn();
    const bool isListed = std::ranges::find(badges, this, &Ref<NotificationIndicator>::Get) != badges.end();
    if (!isListed) badges.push_back(this);
    ShowThoseInTurn();
}

}  // namespace vexa
