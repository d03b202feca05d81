#include "social/events/ClaimEventPlace.h"

#include "career/events/EventRaceManager.h"
#include "core/values/Constants.h"
#include "player/MailRewards.h"
#include "player/record/StatsManager.h"
#include "store/crates/ShowRewards.h"

namespace vexa {

bool ClaimEventPlace(const std::string& messageId, std::function<void()> onSeen) {
    const std::vector<RewardDataDTO> rewards = MailRewards::Take(messageId);
    // The manager lists the events whose rewards still wait in the mailbox. It reads the mailbox anew here, and so
    // drops this event from the list.
    EventRaceManager::Instance().GetRewardsFromMailbox();
    if (rewards.empty()) return false;
    StatsManager::Instance().Count(StatIds::DAILY_RACE_EVENT_RACE_REWARDS_CLAIMED);
    // ShowRewards also gives them to the player.
    ShowRewards(rewards, /*source=*/Constants::RESOURCE_ITEM_TYPE_EVENTRACE, std::move(onSeen));
    return true;
}

}  // namespace vexa
