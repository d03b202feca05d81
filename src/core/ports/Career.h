#pragma once

#include <optional>
#include <string>

#include "core/UseEngine.h"
#include "core/ports/Port.h"
#include "core/values/Constants.h"

namespace vexa {

// How the curtain looks while a race of a league is being loaded.
struct LeagueCurtain {
    std::string Name;
    std::string Icon;        // sprite
    std::string Background;  // sprite
    Color Primary, Secondary;
};

// The player's way through the cups of the leagues.
class Career : public Port<Career> {
public:
    // Prepares the next cup of a league.
    virtual void Initialize(const std::string& league) {}
    virtual bool IsInitialized() { return true; }
    virtual std::string ActiveLeague() { return std::string(Constants::LEAGUE_STREET); }
    virtual bool IsTutorialCupComplete() { return true; }
    // Begins the next race, in the player's active car.
    virtual void LaunchRace() {}
    // True while the player's cup has a race left. False after hot laps, which belong to no cup. False after a cup's
    // last race, too, until the menu is open: then the next cup counts.
    virtual bool IsCupUnfinished() { return false; }
    // True when somebody finished ahead of the player in his latest cup.
    virtual bool HasLostCup() { return false; }
    virtual std::optional<LeagueCurtain> FindCurtainOfLeague(const std::string& leagueId) { return {}; }
    // Shows on the panel where the next race is driven; false when there is no next race.
    virtual bool ShowNextTrack(Object& panel) { return false; }
};

}  // namespace vexa
