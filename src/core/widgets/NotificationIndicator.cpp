#include "core/widgets/NotificationIndicator.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/ui/Canvas.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<NotificationIndicator> badgeRegistered("NotificationIndicator");

static int mostShown = 3;  // badges at once

static std::vector<Ref<NotificationIndicator>>& BadgesInTurn() {
    static std::vector<Ref<NotificationIndicator>> badges;
    return badges;
}

void NotificationIndicator::ShowAtMost(int count) {
    if (std::exchange(mostShown, count) != count) ShowThoseInTurn();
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
    int shown = 0;
    for (const auto& badge : badges) {
        if (!badge->_hasNews) {
            badge->Owner().SetActive(false);
            continue;
        }
        if (!badge->IsOnOpenPage()) continue;  // its turn comes when its page opens
        badge->Owner().SetActive(shown < mostShown);
        ++shown;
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
    if (Turn == 0) return Owner().SetActive(_hasNews);  // this badge waits for no others
    if (std::ranges::find(BadgesInTurn(), this, &Ref<NotificationIndicator>::Get) == BadgesInTurn().end())
        BadgesInTurn().push_back(this);
    ShowThoseInTurn();
}

}  // namespace vexa
