#pragma once

#include "core/flow/StateChildView.h"

namespace vexa {

class StateTeamView;

// A page of the team screen.
class StateTeamViewBase : public StateChildView {
public:
    void OnCreated() override { Owner().SetActive(false); }
    // Hides the team screen when a page of another screen opens over this page, such as the page that shows a crate.
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    // Called when a newer record of the player's team has come while this page is open.
    virtual void OnTeamRenewed() {}
    // Back to the page below, or out of the team screen.
    void OnBackPressed() override;

protected:
    StateTeamView& TeamView() const;
};

}  // namespace vexa
