#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "career/RaceObject.h"
#include "protocol/EventRecords.h"

namespace vexa {

// Hot laps on one track: everybody's best lap is there as a ghost, and the pool ranks them.
struct RaceEventData {
    using Ghosts = std::vector<GhostDTO>;

    std::string EventId;
    std::string PoolId;
    std::string TrackId;
    float TimeLimit = 0;                  // seconds; 0 for a single lap
    std::optional<GhostDTO> PlayerGhost;  // the player's best lap so far
    std::optional<Ghosts> Leaderboard;    // fastest first; missing while it is on its way

    void SetLeaderboard(Ghosts ghosts);
    // Also takes its place on the leaderboard.
    void SetPlayerGhost(const GhostDTO& ghost);
};

// Leads to the races against ghosts.
class EventRaceManager {
public:
    static EventRaceManager& Instance();

    std::shared_ptr<RaceEventData> ActiveDailyEvent;

    // Makes the event of a track the active one, and a race for it that has no ghosts yet.
    std::shared_ptr<RaceObject> OpenHotLaps(const TrackData& track);
    // Goes to the track as soon as the ghosts have come.
    void StartHotLaps(const std::string& trackId);
    void GetEventLeaderboard(std::shared_ptr<RaceEventData> event, std::function<void()> callback = {});
    // Gives the race its ghosts: the best, some of each tier on the way there, and the player's own.
    void GetOpponents(std::function<void()> callback, std::shared_ptr<RaceEventData> event,
                      std::shared_ptr<RaceObject> race);

    // Those whose lap can be read.
    static void SetOpponents(RaceObject& race, const RaceEventData& event, const RaceEventData::Ghosts& ghosts);

    // Their ids. The player's own isn't among them.
    static std::vector<std::string> PickGhostsFromLeaderboard(const RaceEventData& event, const std::string& playerId);
    // The driver as lists and races show him; with his lap, if the record has it.
    static std::shared_ptr<OpponentData> MakeOpponent(const GhostDTO& ghost, const RaceEventData::Ghosts& leaderboard);
    // The player, before his first lap.
    static std::shared_ptr<OpponentData> MakePlayer();
};

}  // namespace vexa
