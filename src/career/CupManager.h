#pragma once

#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <vector>

#include "backend/LeagueConfig.h"
#include "career/CupData.h"
#include "career/CupPay.h"
#include "career/CupPool.h"
#include "career/RaceObject.h"
#include "gamedata/RacingLeague.h"
#include "player/record/PlayerData.h"

namespace vexa {

// Keeps the cups of the career. A cup is one race or a few against the same opponents, and its standings count the
// trophies won in it. Each league has its own cup; the active cup belongs to the league in which the player races now.
class CupManager : public Component {
public:
    static constexpr const char* CUP_DATA = "CupData";  // the preference in which ActiveCupList is kept

    // Made on first use; it outlives scenes.
    static CupManager& Instance();

    bool Initialized = false;                             // there is a cup to race in
    std::vector<std::shared_ptr<CupData>> ActiveCupList;  // one for each league in which the player has raced

    // The league of the active cup, or that of the next one when SetActiveLeague has just chosen it.
    const RacingLeague* ActiveLeague = nullptr;

    // The active cup, and what belongs to it.
    std::shared_ptr<CupData> ActiveCupData;
    std::optional<CupConfigDTO> CurrentCupInfo;         // its configuration; missing when its league has none
    std::vector<std::shared_ptr<RaceObject>> CupRaces;  // all of its races, also those that are done
    std::shared_ptr<RaceObject> ActiveRace;             // the one that comes next
    bool CupRacesDone = false;                          // no race is left; true only until the next cup begins

    // The cup that was finished last. An online race counts as one, too.
    std::optional<CupReward> LastReward;  // what it has paid; nothing until a cup is finished
    int EffectiveRewardsMultiplier = 1;   // how many times its crate points have been paid
    bool CupFinished = false;             // true after a cup of the career, until the player is back in the menu

    std::optional<TrackData> previousTrack;  // the track of the race that was started last
    std::optional<TrackData> nextTrack;      // the track of the newest cup with a single race

    // Goes on with the league's stored cup, or begins a new one.
    void Initialize(const std::string& leagueId);
    // Begins a new cup in that league.
    void SetActiveCup(const std::string& leagueId);
    // Chooses the league for the next call of SetActiveTrack. Until then, the active cup stays.
    void SetActiveLeague(const std::string& leagueId);
    // Begins a cup of one race on that track, in place of the league's cup. If the catalog lacks the track, another is
    // drawn.
    void SetActiveTrack(const std::string& trackId);

    // Prepares the next race, in the car that the player drives now, and counts it as launched. The caller opens the
    // race's scene.
    void LaunchRace();
    // Launches the next race and opens its scene.
    void StartRace();
    // Begins a cup of one race on that track, and starts the race. The menu's list of tracks calls this.
    void StartRaceOn(const std::string& trackId);

    // The drivers of the cup, sorted by all trophies that they have won in their cars, also outside this cup.
    const CupRows& LineUp();
    // Adds to the standings what the drivers have won in a race.
    void UpdateCupStandings(const CupRows& results);
    // The standings as they will be after these results. The cup's own stay as they are.
    CupRows ReturnProjectedCupStandings(const CupRows& results) const;
    // Turns the results of an online race into standings: each driver's CupTrophies become what he has won in the race.
    // Returns `results`.
    const CupRows& ReturnProjectedMultiplayerStandings(const CupRows& results) const;
    // That driver's row in the standings; null when he isn't in the cup.
    std::shared_ptr<CupCompetitorData> GetCupCompetitor(const std::string& userId) const;
    // Brings the player's row up to date: his car, his name and his team.
    void UpdatePlayerCar();
    // The same for his VIP mark, in the cups of all leagues.
    void UpdateVIPFlag();

    // Called after each race of the cup. Prepares the next one; after the last one, pays the player and begins the next
    // cup.
    void UpdateCupProgress(const RaceObject& race);
    // Counts and pays an online race like a cup of one race. The league's own cup stays as it is. `place` counts from
    // 0, and `hasWon` is false for a player who was alone in the race.
    void PayOnlineRace(int place, bool hasWon, int trophies);
    // Pays the crate points of LastReward again, until they have been paid `multiplier` times. Called after an
    // advertisement.
    void SetRewardsMultiplier(int multiplier);

private:
    bool GoOnWithStoredCup(const std::string& leagueId);
    // Without a `trackId`, the game chooses where the cup takes place.
    void BeginCup(const std::string& leagueId, const std::string& trackId = "");
    void ChooseFirstCup();  // of a new player
    void ChooseTrack(const std::string& trackId);
    void MakeStandings(const CupData* before);  // `before` is the cup before this one; null when there was none
    void SelectRace();                          // makes the cup's next race the active one
    void EncryptAndSaveCupData() const;
    void FinishCup(const RaceObject& race);
    int PlaceInStandings() const;

    CupPool _pool;
};

}  // namespace vexa
