#pragma once

#include <span>
#include <string_view>

#include "core/ports/Port.h"

namespace vexa {

// What a new player is led through.
enum class Tutorials {
    CupStart,
    ChestOpening,
    Driving,
    PartInstall,
    PartUpgrade,
    CareerPath,
    PlayerProfile,
    LeagueUnlocking,
    QuickRace,
};
// Their names in JSON, in the same order.
inline constexpr std::string_view TutorialsNames[] = {
    "CupStart",   "ChestOpening",  "Driving",         "PartInstall", "PartUpgrade",
    "CareerPath", "PlayerProfile", "LeagueUnlocking", "QuickRace",
};
constexpr std::span<const std::string_view> NamesOf(Tutorials) { return TutorialsNames; }

// What pages need to know of the lessons that take place on them.
class Tutorial : public Port<Tutorial> {
public:
    // False while a step holds the player on this screen: neither the back key nor a menu button leaves it.
    virtual bool MayLeave() { return true; }
    // Called when the moment for that tutorial has come. True when it starts and takes over the screen.
    virtual bool Trigger(Tutorials tutorial) { return false; }
    // Marks the first tutorials as done for players who began before the game had any. Needs the player's record.
    virtual void SetTutorialFlagsForOldPlayers() {}
};

}  // namespace vexa
