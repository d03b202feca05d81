#pragma once

#include <map>
#include <memory>

#include "player/record/RewardTracks.h"
#include "player/record/Stat.h"

namespace vexa {

class StatsManager;

// Lets today's objectives grow with what the player does.
class DailyObjectiveManager : public GameEventListener {
public:
    // Made on first use; it outlives scenes.
    static DailyObjectiveManager& Instance();

    void Initialize(StatsManager& statsManager, std::shared_ptr<vexa::DailyObjectives> dailyObjectives);
    void UpdateResponse(const Stat& statUpdate);
    // Midnight comes on every screen, in the middle of a race too.
    void OnFrame() override;
    // Grows with the player's level.
    static int CalculateDailyObjectiveRewardAmount(int baseReward, float multiplier);

    std::shared_ptr<vexa::DailyObjectives> DailyObjectives;

private:
    DailyObjectiveRewardTrack* Find(std::string_view trackId) const;
};

}  // namespace vexa
