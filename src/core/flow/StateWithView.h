#pragma once

#include "core/flow/StateBase.h"

namespace vexa {

// A state whose view is visible exactly while it is active.
class StateWithView : public StateBase {
public:
    void OnCreated() override { SetViewRootVisible(false); }
    void OnStateActivated() override;
    void EndState() override;
};

}  // namespace vexa
