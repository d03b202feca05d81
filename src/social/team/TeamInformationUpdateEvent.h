#pragma once

#include "player/record/UIUpdateManager.h"

namespace vexa {

// The player is in another team now, or his team has a new name. TeamName is empty when he is in no team.
struct TeamInformationUpdateEvent : UIUpdateEvent {
    std::string TeamName;
    explicit TeamInformationUpdateEvent(std::string teamName) : TeamName(std::move(teamName)) {}
};

}  // namespace vexa
