#pragma once

#include "player/record/UIUpdateManager.h"

namespace vexa {

// The player's team has another name now; empty when he has none.
struct TeamInformationUpdateEvent : UIUpdateEvent {
    std::string TeamName;
    explicit TeamInformationUpdateEvent(std::string teamName) : TeamName(std::move(teamName)) {}
};

}  // namespace vexa
