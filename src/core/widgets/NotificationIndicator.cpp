#include "core/widgets/NotificationIndicator.h"

#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<NotificationIndicator> badgeRegistered("NotificationIndicator");

void NotificationIndicator::Initialize(int amount) { Initialize(amount > 0 ? std::to_string(amount) : ""); }

void NotificationIndicator::Initialize(std::string_view text) {
    if (!text.empty()) inspNotificationAmount->Value = text;
    Owner().SetActive(!text.empty());
}

}  // namespace vexa
