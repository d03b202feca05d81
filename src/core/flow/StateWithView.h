#pragma once

#include "core/flow/StateBase.h"

namespace vexa {

// A state whose view is visible from its start to its end, even while another state lies over it.
class StateWithView : public StateBase {
public:
    void OnCreated() override { SetViewRootVisible(false); }
    void OnStateActivated() override;
    void EndState() override;
};

// A state that covers the screen: it is out of sight while another state lies over it.
class StateFullView : public StateWithView {
public:
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
};

}  // namespace vexa
