/*
 * Turns a message about an event placement into rewards, and later has the server drop that
 * message. Take puts a mark into the player's record and returns the rewards. Once the record is
 * saved, Settle claims each marked message, and the answer removes both message and mark. IsPaid
 * checks the record and `settled`, so a message stays paid after its mark is gone.
 */
#include "career/events/EventPlaces.h"

#include <algorithm>
#include <set>

#include "backend/GameConfig.h"
#include "backend/ServerAPI.h"
#include "gamedata/EventTierCalculator.h"
#include "player/record/PlayerData.h"
#include "player/services/ServicesController.h"

namespace vexa {

// Settle finds the marks by this prefix and cuts it off to get the id back: "Place 42" gives "42".
static constexpr std::string_view Paid = "Place ";

// Told to the server in this run of the game: a list of messages that was already on its way may still hold them.
static std::set<std::string> settled;

static std::string MarkOf(const std::string& messageId) { return std::string(Paid) + messageId; }

std::vector<RewardDataDTO> EventPlaces::RewardsOf(const EventPlacementDTO& place) {
    const auto& rewards =
        place.VipEvent ? GameConfig::Economy.VipDailyRaceEventRewards : GameConfig::Economy.DailyRaceEventRewards;
    const int tier = EventTierCalculator().CalculatePlayerEventTier(place.Placement, place.PoolSize);
    // Tiers count from 1: with three rewards, tier 3 takes rewards[2], and tier 4 earns nothing.
    if (tier < 1 || tier > static_cast<int>(rewards.size())) return {};
    return {rewards[static_cast<std::size_t>(tier) - 1]};
}

bool EventPlaces::IsPaid(const std::string& messageId) {
    return PlayerData::Self->Progression.HasModifier(MarkOf(messageId)) || settled.contains(MarkOf(messageId));
}

std::vector<RewardDataDTO> EventPlaces::Take(const std::string& messageId) {
    const auto& messages = PlayerData::Self->Mailbox.PlayerMessages;
    const auto message = std::ranges::find(messages, messageId, &PlayerMailboxMessageDTO::MessageId);
    if (message == messages.end() || !message->EventPlacement || IsPaid(messageId)) return {};
    // The mark is set even when the tier earns nothing, so Settle clears that message too.
    PlayerData::Self->Progression.AddModifier(MarkOf(messageId), 0);
    return RewardsOf(*message->EventPlacement);
}

void EventPlaces::Settle() {
    // Claiming before the save could lose the reward: the message would be gone, and the record
    // wouldn't hold it yet.
    if (!ServicesController::PlayerDataService().IsSaved()) return;
    for (const PlayerModifier& modifier : PlayerData::Self->Progression.Modifiers) {
        // Inserting before the answer arrives keeps later calls from claiming twice. If no answer
        // comes, the saved mark leads to a new claim in the next run.
        if (!modifier.Id.starts_with(Paid) || !settled.insert(modifier.Id).second) continue;
        const std::string message = modifier.Id.substr(Paid.size());
        ServerAPI::MailboxAPI::ClaimRewards(
            [message](const auto&) {
                std::erase_if(PlayerData::Self->Mailbox.PlayerMessages,
                              [&](const auto& known) { return known.MessageId == message; });
                PlayerData::Self->Progression.RemoveModifier(MarkOf(message));
                ServicesController::PlayerDataService().UpdateProgression();
            },
            message);
    }
}

}  // namespace vexa
