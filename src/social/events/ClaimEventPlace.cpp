#include "social/events/ClaimEventPlace.h"

#include "career/EventRaceManager.h"
#include "career/events/EventPlaces.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

bool ClaimEventPlace(const std::string& messageId, std::function<void()> onSeen) {
    const std::vector<RewardDataDTO> rewards = EventPlaces::Take(messageId);
    if (rewards.empty()) return false;
    EventRaceManager::Instance().GetRewardsFromMailbox();
    ShowRewards(rewards, "eventRace", std::move(onSeen));
    return true;
}

}  // namespace vexa
