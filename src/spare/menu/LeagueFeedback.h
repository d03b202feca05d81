#pragma once

#include "core/UseEngine.h"

namespace vexa {

// Asks a player who tries out a league early what he thinks of it.
class LeagueFeedback : public Component {
public:
    // Opens the draft of a mail to the support. Does so only in the published game.
    void OnLeagueFeedbackClicked();
};

}  // namespace vexa
