#pragma once

#include "core/flow/StateChildView.h"

namespace vexa {

class StateTeamView;

// A page of the team screen.
class StateTeamViewBase : public StateChildView {
public:
    void OnCreated() override { Owner().SetActive(false); }
    // Another screen, as that of a crate, takes the place of the whole team screen.
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    // A newer record of the own team came while this page was open.
    virtual void OnTeamRenewed() {}
    // Back to the page below, or out of the team screen.
    void OnBackPressed() override;

protected:
    StateTeamView& TeamView() const;
};

}  // namespace vexa
