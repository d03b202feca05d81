#pragma once

#include "core/flow/StateChildView.h"

namespace vexa {

class StateTeamView;

// A page inside the team page.
class StateTeamViewBase : public StateChildView {
public:
    void OnCreated() override { Owner().SetActive(false); }
    void OnStateActivated() override;
    void EndState() override;
    // Hides the team page when a screen of another kind opens over this page, such as the one that shows a crate.
    void OnStateParented(StateBase& childState) override;
    void OnChildStateEnded(StateBase& childState) override;
    // Called when a newer record of the player's team has come while this page is in sight.
    virtual void OnTeamRenewed() {}
    // Back to the page below. When there is none, the team page gets the key.
    void OnBackPressed() override;

protected:
    StateTeamView& TeamView() const;
};

}  // namespace vexa
