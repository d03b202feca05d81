#pragma once

#include <chrono>
#include <functional>
#include <memory>
#include <optional>

#include "career/RaceObject.h"
#include "core/values/Constants.h"
#include "protocol/EventRecords.h"

namespace vexa {

enum class EventState {
    Active,    // the player takes part
    Cooldown,  // closed: a race that begins now would end too late
    Joinable,
    Reward,  // over, and the player's place waits in his mailbox
};

// Hot laps: the player drives for the best lap on one track, beside the ghosts of others. They are either a daily event
// or practice. The drivers of one pool are ranked together.
struct RaceEventData {
    using Ghosts = std::vector<GhostDTO>;

    std::string UniqueId;  // the same as EventId
    std::string EventId;
    std::string EventName;
    std::string TrackId;
    std::string LeagueId{Constants::LEAGUE_STREET};  // the league whose colours the event wears
    bool VIPEvent = false;
    int MaxSpec = 0;           // the most power that a car may have
    float TimeLimit = 0;       // seconds for all laps of one start; 0 for a single lap
    std::int64_t EndTime = 0;  // server's clock; 0 for practice laps and in state Reward

    vexa::EventState EventState = vexa::EventState::Active;
    std::optional<PlayerMailboxMessageDTO> EventRewardData;  // in state Reward: the letter that tells the place

    std::string PoolId;                     // empty until the player takes part
    std::optional<GhostDTO> PlayerGhost;    // the player's best lap so far
    std::optional<Ghosts> Leaderboard;      // the best lap of each driver, fastest first; missing until it is fetched
    int PoolRank = 0;                       // not used yet
    std::vector<std::string> Participants;  // not used yet

    RaceEventData() = default;
    explicit RaceEventData(const EventDTO& record) { AddData(record); }
    // An event that is over, from the letter that tells the player his place.
    explicit RaceEventData(const PlayerMailboxMessageDTO& letter);
    // Takes over what a server's answer holds.
    void AddData(const EventDTO& record);

    // False for practice laps, which cost no ticket and have no end. Also false, wrongly, for a daily event in state
    // Reward, whose EndTime isn't known any more. So ask this only of an event that can still be raced.
    bool IsDaily() const { return EndTime > 0; }
    // Seconds until the event's cooldown starts. Until then a race may begin.
    double CooldownStart() const;
    // Changes the state to Cooldown when it is too late to begin a race. True when this call has changed the state.
    bool CloseWhenDue();
    // Seconds until the next event: a closed event's card counts them down.
    double RemainingTime() const;
    // The player's place, from 1; 0 without a lap.
    int PlayerPosition() const;

    void SetLeaderboard(Ghosts ghosts);
    // Keeps the player's best lap, and puts it onto the leaderboard.
    void SetPlayerGhost(const GhostDTO& ghost);
};

// Finds, joins and starts the races against ghosts.
class EventRaceManager {
public:
    static EventRaceManager& Instance();

    std::shared_ptr<RaceEventData> ActiveDailyEvent;  // the player drives in it now; practice laps count as an event

    // Fetches the events that run today, and the places in those that have ended.
    void GetEventRaces(std::function<void()> callback = {});
    // The events that the player may see. VIP events that still run come last, as they aren't open to everybody.
    std::vector<std::shared_ptr<RaceEventData>> AvailableDailyEvents() const;
    // Takes over the server's list of today's events.
    void HandleEventDTOs(const std::vector<EventDTO>& records);
    // Reads the places from the player's mailbox.
    void GetRewardsFromMailbox();
    void JoinEventRace(std::function<void()> callback, std::shared_ptr<RaceEventData> event);
    // Joins the event if the player hasn't joined it yet, fetches the ghosts, and then pays the ticket and goes to the
    // race. False when the event isn't open to the player, or he has no ticket.
    bool StartEventRace(std::shared_ptr<RaceEventData> event);

    // Sets ActiveDailyEvent to hot laps for practice on this track. Returns a race for them, which has no ghosts yet.
    std::shared_ptr<RaceObject> OpenHotLaps(const TrackData& track);
    // Does the same, then fetches the ghosts and starts the race.
    void StartHotLaps(const std::string& trackId);
    void GetEventLeaderboard(std::shared_ptr<RaceEventData> event, std::function<void()> callback = {});
    // Fetches the ghosts for the race: those of PickGhostsFromLeaderboard, and the player's own.
    void GetOpponents(std::function<void()> callback, std::shared_ptr<RaceEventData> event,
                      std::shared_ptr<RaceObject> race);

    // Sends the player's best lap to the server, for the leaderboard of his pool. False when the event has ended
    // meanwhile: then the lap no longer counts.
    static bool Submit(const std::shared_ptr<RaceEventData>& event, float seconds, const GhostData& lap);

    // Gives the race those ghosts whose laps can be read.
    static void SetOpponents(RaceObject& race, const RaceEventData& event, const RaceEventData::Ghosts& ghosts);

    // The ids of the ghosts to race against: the best, some in between, and those around the player. His own isn't
    // among them.
    static std::vector<std::string> PickGhostsFromLeaderboard(const RaceEventData& event, const std::string& playerId);
    // Which places of the leaderboard a short list shows, from 0: the best and those around the player.
    static std::vector<std::size_t> PlacesInSight(const RaceEventData& event, std::size_t rows);
    // The drivers at the places that PlacesInSight gives.
    static RaceInfo::Opponents DriversInSight(const RaceEventData& event, std::size_t rows);
    // The driver of the ghost, as lists and races show him. His place is the one that he has on the leaderboard. His
    // recorded lap is there only if `ghost` holds it.
    static std::shared_ptr<OpponentData> MakeOpponent(const GhostDTO& ghost, const RaceEventData::Ghosts& leaderboard);
    // The player, as a list of drivers shows him before his first lap.
    static std::shared_ptr<OpponentData> MakePlayer();

private:
    std::shared_ptr<RaceObject> MakeRace(const TrackData& track) const;
    // Fetches the ghosts, and then starts the race if the player still expects it.
    void StartWithGhosts(std::shared_ptr<RaceEventData> event, std::shared_ptr<RaceObject> race);
    bool IsStillWanted(const std::shared_ptr<RaceEventData>& event, const std::shared_ptr<RaceObject>& race) const;
    // Takes the ticket, if the race costs one.
    void GoToRace(const RaceEventData& event, const std::shared_ptr<RaceObject>& race);

    std::vector<std::shared_ptr<RaceEventData>> _dailyEvents;
    std::weak_ptr<RaceObject> _preparedRace;             // waits for its ghosts
    std::chrono::steady_clock::time_point _wantedUntil;  // after this time, the player no longer expects the race
};

}  // namespace vexa
