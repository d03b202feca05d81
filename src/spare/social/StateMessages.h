#pragma once

#include "core/flow/StateBase.h"
#include "spare/core/NotificationCountIndicator.h"

namespace vexa {

// A page of messages. Nothing fills it yet: it always says that one is unread.
class StateMessages : public StateBase, public INotificationsCount {
public:
    int NotificationsCount() const override { return 1; }
};

}  // namespace vexa
