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

// The career's spine: in each league the player is always in a cup. It makes the cup's races and opponents, keeps
// the standings, pays when the last race is done, and has the next cup ready at once.
class CupManager : public Component {
public:
    static constexpr const char* CUP_DATA = "CupData";  // the preference in which ActiveCupList is kept

    // Made on first use; it outlives scenes.
    static CupManager& Instance();

    std::optional<CupConfigDTO> CurrentCupInfo;           // of the active cup; missing in a league without cups
    std::shared_ptr<RaceObject> ActiveRace;               // the race that comes next
    std::vector<std::shared_ptr<CupData>> ActiveCupList;  // one for each league in which the player has raced
    std::shared_ptr<CupData> ActiveCupData;               // the one in which the player races now
    bool CupRacesDone = false;                            // the active cup has no race left
    bool CupFinished = false;                           // a cup was finished, and the menu hasn't shown its rewards yet
    std::vector<std::shared_ptr<RaceObject>> CupRaces;  // of the active cup, also those that are done
    bool Initialized = false;
    const RacingLeague* ActiveLeague = nullptr;
    std::optional<CupReward> LastReward;     // of the cup that was finished last
    int EffectiveRewardsMultiplier = 1;      // how many times the points of that cup have been paid
    std::optional<TrackData> previousTrack;  // of the race that was started last
    std::optional<TrackData> nextTrack;      // of the newest cup, if that has only one race

    // Goes on with the league's stored cup, or starts a new one.
    void Initialize(const std::string& leagueId);
    // Begins a new cup in that league.
    void SetActiveCup(const std::string& leagueId);
    // Only notes the league: its cup stays as it is.
    void SetActiveLeague(const std::string& leagueId);
    // Begins a cup of one race on that track, in place of the league's cup. If the catalog lacks the track, another is
    // drawn.
    void SetActiveTrack(const std::string& trackId);
    // Prepares the next race, in the player's active car, and counts it as launched. The caller opens the race's scene.
    void LaunchRace();
    // Launches the next race and opens its scene.
    void StartRace();
    // Starts a race on that track against new opponents, as the list of tracks does.
    void StartRaceOn(const std::string& trackId);

    // Pays the last cup's points `multiplier` times in all, less what was paid already.
    void SetRewardsMultiplier(int multiplier);
    // The standings by the trophies of the cars, as lists before a race show them.
    const CupRows& LineUp();
    // Adds the results' gains to the standings.
    void UpdateCupStandings(const CupRows& results);
    // The standings as they will be after these results.
    CupRows ReturnProjectedCupStandings(const CupRows& results) const;
    // The same for an online race, which is a cup by itself. Writes the cup's trophies into the results.
    const CupRows& ReturnProjectedMultiplayerStandings(const CupRows& results) const;
    // Called after a race: goes on to the next one, or to the rewards and the next cup.
    void UpdateCupProgress(const RaceObject& race);
    // An online race counts and pays like a cup of one race. The league's own cup stays as it is. `place` is from 0; a
    // player without rivals is first, but hasn't won.
    void PayOnlineRace(int place, bool hasWon, int trophies);
    // Brings the player's row in the standings up to date: his car, his name and his team.
    void UpdatePlayerCar();
    void UpdateVIPFlag();
    // That driver's row in the standings of the active cup; null when he isn't in it.
    std::shared_ptr<CupCompetitorData> GetCupCompetitor(const std::string& userId) const;

private:
    bool GoOnWithStoredCup(const std::string& leagueId);
    void BeginCup(const std::string& leagueId, const std::string& trackId = "");
    void ChooseTracks(const std::string& trackId);
    void MakeStandings(const CupData* before);
    void SelectRace();
    void FinishCup(const RaceObject& race);
    int PlaceInStandings() const;  // the player's, from 0; also 0 when he is missing
    void EncryptAndSaveCupData() const;

    CupPool _pool;
};

}  // namespace vexa
