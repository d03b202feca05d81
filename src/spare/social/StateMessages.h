#pragma once

#include "core/flow/StateBase.h"
#include "spare/core/NotificationCountIndicator.h"

namespace vexa {

// A page of messages, one of which always counts as unread.
class StateMessages : public StateBase, public INotificationsCount {
public:
    int NotificationsCount() const override { return 1; }
};

}  // namespace vexa
