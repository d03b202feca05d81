#include "spare/player/TutorialFlags.h"

#include "engine/base/Preferences.h"

namespace vexa {

void CompleteAll() {
    static constexpr const char* learned[] = {
        "TutorialControlsComplete",    "TutorialCupComplete",        "TutorialChestOpeningComplete",
        "TutorialPartInstallComplete", "TutorialCareerPathComplete", "TutorialPartUpgradeComplete",
        "TutorialChestCycleComplete",  "AllTutorialsComplete",       "TutorialPlayerProfile",
        "TutorialLeagueUnlocking",
    };
    for (const char* flag : learned) engine::Preferences::Set(flag, 1);
    engine::Preferences::Set("TutorialRacesFinished", 3);  // a new player's first cup has three races
    engine::Preferences::Set("TUTORIAL_DEBUG_ON", 1);      // makes the next login read all this
}

}  // namespace vexa
