#include "spare/player/TutorialFlags.h"

#include "engine/base/Preferences.h"

namespace vexa {

void CompleteAll() {
    static constexpr const char* learned[] = {
        "TutorialControlsComplete",    "TutorialCupComplete",        "TutorialChestOpeningComplete",
        "TutorialPartInstallComplete", "TutorialCareerPathComplete", "TutorialPartUpgradeComplete",
        "TutorialChestCycleComplete",  "AllTutorialsComplete",       "TutorialPlayerProfile",
        "TutorialLeagueUnlocking",     "TUTORIAL_DEBUG_ON",
    };
    for (const char* flag : learned) engine::Preferences::Set(flag, 1);
    engine::Preferences::Set("TutorialRacesFinished", 3);
}

}  // namespace vexa
