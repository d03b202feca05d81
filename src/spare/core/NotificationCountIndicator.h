#pragma once

#include "core/UseEngine.h"
#include "engine/ui/Image.h"
#include "engine/ui/text/Text.h"

namespace vexa {

class INotificationsCount {
public:
    virtual ~INotificationsCount() = default;
    virtual int NotificationsCount() const = 0;
};

// A badge with the number of notifications that its source counts.
class NotificationCountIndicator : public Component {
public:
    // The source must outlive the badge, or be unbound with null.
    void Initialize(const INotificationsCount* source) { _source = source; }

    void OnCreated() override;
    void OnFrame() override;

private:
    const INotificationsCount* _source = nullptr;
    Ref<Text> _textCount;
    Ref<Image> _background;
};

}  // namespace vexa
