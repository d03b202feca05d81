#include "core/widgets/NotificationIndicator.h"

#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

static RegisterComponent<NotificationIndicator> badgeRegistered("NotificationIndicator");
static RegisterComponent<NotificationCountIndicator> countRegistered("NotificationCountIndicator");

void NotificationIndicator::Initialize(int amount) { Initialize(amount > 0 ? std::to_string(amount) : ""); }

void NotificationIndicator::Initialize(std::string_view text) {
    if (!text.empty()) inspNotificationAmount->Value = text;
    Owner().SetActive(!text.empty());
}

void NotificationCountIndicator::OnCreated() {
    _textCount = Owner().GetInChildren<Text>(true);
    _background = Owner().GetInChildren<Image>(true);
}

void NotificationCountIndicator::OnFrame() {
    if (!_source) return;
    const int count = _source->NotificationsCount();
    if (_background) _background->SetEnabled(count != 0);
    if (!_textCount) return;
    _textCount->SetEnabled(count != 0);
    if (count != 0) _textCount->Value = std::to_string(count);
}

}  // namespace vexa
