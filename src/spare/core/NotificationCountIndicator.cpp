/*
 * Asks the bound source for its count in each frame and shows the text and background only while
 * it isn't zero. Both are looked up once, on creation, and either may be missing.
 */
#include "spare/core/NotificationCountIndicator.h"

namespace vexa {

static RegisterComponent<NotificationCountIndicator> registered("NotificationCountIndicator");

void NotificationCountIndicator::OnCreated() {
    _textCount = Owner().GetInChildren<Text>(InactiveToo);
    _background = Owner().GetInChildren<Image>(InactiveToo);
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
