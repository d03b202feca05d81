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
    std::optional<LeagueCurtain> FindCurtainOf(const std::string& id) override;
    // Shows where the next race is driven; false when there is none.
    bool FillPlace(Object& placePanel) override;
};

}  // namespace vexa
