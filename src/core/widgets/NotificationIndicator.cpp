#include "core/widgets/NotificationIndicator.h"

#include <algorithm>
#include <utility>
#include <vector>

#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<NotificationIndicator> badgeRegistered("NotificationIndicator");

static bool leads = false;

static std::vector<Ref<NotificationIndicator>>& BadgesInTurn() {
    static std::vector<Ref<NotificationIndicator>> badges;
    return badges;
}

void NotificationIndicator::LeadNewcomers(bool on) {
    if (std::exchange(leads, on) != on) ShowThoseInTurn();
}

void NotificationIndicator::ShowThoseInTurn() {
    std::vector<Ref<NotificationIndicator>>& badges = BadgesInTurn();
    std::erase_if(badges, [](const auto& badge) { return !badge; });
    std::ranges::stable_sort(badges, {}, [](const auto& badge) { return badge->Turn; });
    bool isFirst = true;
    for (const auto& badge : badges) {
        badge->Owner().SetActive(badge->_hasNews && (isFirst || !leads));
        isFirst &= !badge->_hasNews;
    }
}

void NotificationIndicator::Initialize(int amount) { Initialize(amount > 0 ? std::to_string(amount) : ""); }

void NotificationIndicator::Initialize(std::string_view text) {
    if (!text.empty()) inspNotificationAmount->Value = text;
    _hasNews = !text.empty();
    if (Turn == 0) return Owner().SetActive(_hasNews);
    if (std::ranges::find(BadgesInTurn(), this, &Ref<NotificationIndicator>::Get) == BadgesInTurn().end())
        BadgesInTurn().push_back(this);
    ShowThoseInTurn();
}

}  // namespace vexa
