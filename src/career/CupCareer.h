#pragma once

#include "core/ports/Career.h"

namespace vexa {

// The port by which the rooms below this one ask the CupManager.
class CupCareer : public Career {
public:
    void Initialize(const std::string& league) override;
    bool IsInitialized() override;
    std::string ActiveLeague() override;
    bool IsTutorialCupComplete() override;
    void LaunchRace() override;
    bool IsCupUnfinished() override;
    bool HasLostCup() override;
    // The look of the curtain that covers the screen while a race of this league is being loaded.
    std::optional<LeagueCurtain> FindCurtainOfLeague(const std::string& leagueId) override;
    // Shows where the next race is driven; false when there is none.
    bool ShowNextTrack(Object& panel) override;
};

}  // namespace vexa
