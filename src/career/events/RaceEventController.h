#pragma once

#include <functional>
#include <memory>
#include <optional>

#include "career/events/RaceEventRewards.h"
#include "core/ports/RaceEvents.h"
#include "engine/scene/Signal.h"
#include "protocol/BackendRecords.h"

namespace vexa {

struct CarValues;

enum class RaceEventStatus { None, Active, Ended };

// How far the player has come in the event.
struct RaceEventInfo {
    int Points = 0;
    int Position = 0;  // on the leaderboard, from 1; 0 before it was fetched, -1 when he isn't on it
    int MilestoneRewardsClaimed = 0;
    EventDefinition Data;
    int OffersAvailableForPurchase = 0;  // how many of the featured car's packs the player can still buy
    std::string Player;                  // id of the player whose progress this is

    static void Describe(auto& type) {
        using I = RaceEventInfo;
        type.Field("Points", &I::Points);
        type.Field("Position", &I::Position);
        type.Field("MilestoneRewardsClaimed", &I::MilestoneRewardsClaimed);
        type.Field("Data", &I::Data);
        type.Field("OffersAvailableForPurchase", &I::OffersAvailableForPurchase);
        type.Field("Player", &I::Player);
    }
};

// An event is the challenge of a featured car: finished cups bring points, points reach milestones, and at the end the
// player's place among all players pays. The device keeps the progress; what was paid stands in the player's record,
// saved together with the reward, so that nothing is paid twice.
class RaceEventController : public RaceEvents {
public:
    static constexpr const char* Stored = "activeRaceEventInfo";  // the preference in which ActiveRaceEvent is kept

    std::optional<RaceEventInfo> ActiveRaceEvent;
    vexa::RaceEventRewards RaceEventRewards;
    std::optional<LeaderboardResponse> Leaderboard;  // as it was fetched last, from the first place on
    std::optional<LeaderboardItem> UserItem;         // the player's own entry there
    Signal<> OnEventUpdated;

    static RaceEventController& Instance();

    // Takes up the progress of the player who has signed in.
    void Initialize();
    RaceEventStatus EventStatus() const;
    const CarValues* FeaturedCar() const;
    bool IsFeaturedCar(const std::string& carId) const;

    // If the player is in no event, asks the second backend for the running one and starts it. `callback` is called
    // only when that event's leaderboard has come.
    void StartEventIfAvailable(std::function<void()> callback = {});
    void StartEvent(const EventDefinition& event);
    // Forgets an event that has ended without points for the player: it owes him nothing, and the next can begin.
    void DropUnplayed();
    // Posts the points and fetches the leaderboard. `callback` is called only when the leaderboard has come.
    void RefreshLeaderboard(std::function<void()> callback = {});

    std::vector<RaceEventReward> GetUnclaimedMilestoneRewards() const;
    // Marks the first unclaimed milestone as claimed. The caller gives its reward at once, so that both are saved
    // together.
    std::optional<RaceEventReward> ClaimReward();
    // What the player's place on the leaderboard earns: it may change until the end. None before the board was fetched.
    std::optional<RaceEventPlacementReward> GetPlacementRewards() const;
    // What the player's place and his unclaimed milestones earn; empty until the board was fetched after the end. Marks
    // the whole event as paid, and ends it for the player. The caller gives the rewards at once, so that all is saved
    // together.
    std::vector<RewardDataDTO> ClaimPlacementRewards();
    void Save() const;

    bool IsActive() override { return EventStatus() == RaceEventStatus::Active; }
    std::int64_t EndsAt() const override;
    // The factor by which the event makes this car stronger; 1 for every car but the featured one.
    double AttributeFactor(const std::string& carId) override;
    // Works out the event points for a finished cup, which has brought `points` chest points. The featured car gets
    // more event points for them than other cars.
    int GetMilestonePoints(const std::string& carId, int points) override;
    // Called after a cup: gives the player the event points that GetMilestonePoints works out.
    void FinishRace(const std::string& carId, int points) override;

private:
    // This player's events that the device keeps and that aren't fully paid, the earliest first.
    std::vector<RaceEventInfo> Unsettled() const;
    // Makes this event the active one.
    void TakeUp(RaceEventInfo info);
    // Leaves no event active.
    void Forget();
    void GetLeaderboard(const std::string& board, std::function<void()> callback);
    void UpdateEventData(const LeaderboardResponse& aroundMe);
    bool IsSettled(const std::string& eventId) const;

    bool _isFinal = false;  // the leaderboard was fetched after the end
};

}  // namespace vexa
