#pragma once

#include "core/flow/StateChildView.h"

namespace vexa {

class StateTeamView;

// A page of the team screen.
class StateTeamViewBase : public StateChildView {
public:
    void OnCreated() override { Owner().SetActive(false); }
    // Hides the team screen when the page that opens over this one belongs to another screen, such as that of a crate.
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
