#pragma once

#include <map>
#include <memory>

#include "engine/scene/Signal.h"
#include "player/record/RewardTracks.h"
#include "player/record/Stat.h"

namespace vexa {

class StatsManager;

// Counts what the player does towards today's objectives.
class DailyObjectiveManager : public GameEventListener {
public:
    // Made on first use; it outlives scenes.
    static DailyObjectiveManager& Instance();

    void Initialize(StatsManager& statsManager, std::shared_ptr<vexa::DailyObjectives> dailyObjectives);
    // Called when a statistic has grown. `statUpdate` holds only the gain, which is added to the progress of the
    // objectives that count this statistic.
    void UpdateResponse(const Stat& statUpdate);
    // Begins the next day at midnight: on every screen, in the middle of a race too.
    void OnFrame() override;
    // Today's objectives that the player can claim.
    static int ClaimableCount();
    // What an objective pays: each of the player's levels beyond the first adds `multiplier` times the base reward.
    static int CalculateDailyObjectiveRewardAmount(int baseReward, float multiplier);

    std::shared_ptr<vexa::DailyObjectives> DailyObjectives;
    // Tells that more or fewer objectives can be claimed now.
    static inline Signal<> OnObjectiveCompletionAmountChanged;
    // Called before the next day's objectives replace the present ones.
    static inline Signal<vexa::DailyObjectives&> OnDayOver;

private:
    // Listens to the statistics that today's objectives count.
    void ListenToStats(const StatsManager& statsManager);
    void TellIfChanged();
    DailyObjectiveRewardTrack* ObjectiveThatCounts(std::string_view statId) const;

    int _claimable = 0;  // how many objectives could be claimed when TellIfChanged last looked
};

}  // namespace vexa
