#include "player/MailRewards.h"

#include <algorithm>
#include <set>
#include <utility>

#include "backend/GameConfig.h"
#include "backend/ServerAPI.h"
#include "gamedata/EventTierCalculator.h"
#include "player/TeamRewards.h"
#include "player/record/PlayerData.h"
#include "player/saving/ServicesController.h"

namespace vexa {

static constexpr std::string_view PaidPrefix = "Mail ";  // with which the marks of paid messages begin

// The player and the mark of each message that was reported to the server in this run. A mailbox that the server had
// sent before the report may still bring the message again.
static std::set<std::pair<std::string, std::string>> reported;

static std::string MarkOf(const std::string& messageId) { return std::string(PaidPrefix) + messageId; }

const std::vector<RewardDataDTO>& MailRewards::OfEvents(bool isVip) {
    return isVip ? GameConfig::Economy.VipDailyRaceEventRewards : GameConfig::Economy.DailyRaceEventRewards;
}

std::vector<RewardDataDTO> MailRewards::RewardsOf(const EventPlacementDTO& place) {
    const std::vector<RewardDataDTO>& rewards = OfEvents(place.VipEvent);
    const int tier = EventTierCalculator().CalculatePlayerEventTier(place.Placement, place.PoolSize);
    if (tier < 1 || tier > static_cast<int>(rewards.size())) return {};
    return {rewards[static_cast<std::size_t>(tier) - 1]};
}

std::vector<RewardDataDTO> MailRewards::RewardsOf(const PlayerMailboxMessageDTO& message) {
    if (message.EventPlacement) return RewardsOf(*message.EventPlacement);
    if (message.TeamRewards) return TeamRewards::StillOwed(*message.TeamRewards);
    if (!message.PendingReward || message.PendingReward->Amount < 1) return {};
    const PlayerPendingRewardDTO& gift = *message.PendingReward;
    if (gift.Type < 0 || gift.Type >= static_cast<int>(NamesOf(RewardType()).size())) return {};
    const auto type = static_cast<RewardType>(gift.Type);
    // Whole crates are opened one by one: a server that errs mustn't keep the player waiting for ever.
    constexpr int MostCrates = 20;
    return {{gift.ID, type, type == RewardType::Chest ? std::min(gift.Amount, MostCrates) : gift.Amount}};
}

std::vector<PlayerMailboxMessageDTO> MailRewards::Waiting() {
    std::vector<PlayerMailboxMessageDTO> messages = PlayerData::Self->Mailbox.PlayerMessages;
    std::erase_if(messages, [](const auto& message) {
        return IsPaid(message.MessageId) || (message.TeamRewards && RewardsOf(message).empty());
    });
    return messages;
}

bool MailRewards::IsPaid(const std::string& messageId) {
    PlayerData& player = *PlayerData::Self;
    return player.Progression.HasModifier(MarkOf(messageId)) ||
           reported.contains({player.Profile.Id, MarkOf(messageId)});
}

std::vector<RewardDataDTO> MailRewards::Take(const std::string& messageId) {
    const auto& messages = PlayerData::Self->Mailbox.PlayerMessages;
    const auto message = std::ranges::find(messages, messageId, &PlayerMailboxMessageDTO::MessageId);
    if (message == messages.end() || IsPaid(messageId)) return {};
    PlayerData::Self->Progression.AddModifier(MarkOf(messageId), 0);  // its value isn't used
    std::vector<RewardDataDTO> rewards = RewardsOf(*message);
    // By its Claim a reward is paid only once. Rewards of a team's boards have one already.
    for (RewardDataDTO& reward : rewards)
        if (reward.Claim.empty()) reward.Claim = MarkOf(messageId);
    return rewards;
}

void MailRewards::Settle() {
    // Until the rewards are saved, they may get lost. Then the server must bring their messages again.
    if (!ServicesController::PlayerDataService().IsSaved()) return;
    for (const PlayerModifier& modifier : PlayerData::Self->Progression.Modifiers) {
        if (!modifier.Id.starts_with(PaidPrefix)) continue;
        const bool isNew = reported.emplace(PlayerData::Self->Profile.Id, modifier.Id).second;
        if (!isNew) continue;
        const std::string message = modifier.Id.substr(PaidPrefix.size());
        // The answer comes in a later frame: Modifiers doesn't change during this loop.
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
