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

// The reward of a message is given in three steps, so that it comes exactly once:
// 1. `Take` puts a mark into the player's record, and the caller gives the reward. Both are saved together.
// 2. When they are saved, `Settle` reports the message to the server, which forgets it.
// 3. When the server has answered, message and mark are removed here, too.

static constexpr std::string_view PaidPrefix = "Mail ";  // the mark is this and the message's id

// The player and the id of each message that was reported to the server since the game started. The server may have
// sent the mailbox just before the report reached it. Then a paid message is in the mailbox again, although its mark is
// already removed. This list shows that it was paid.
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
    // Crates are opened one by one: a server that errs mustn't keep the player waiting for ever.
    constexpr int MostCrates = 20;
    const int amount = type == RewardType::Chest ? std::min(gift.Amount, MostCrates) : gift.Amount;
    return {{gift.ID, type, amount}};
}

std::vector<PlayerMailboxMessageDTO> MailRewards::Waiting() {
    std::vector<PlayerMailboxMessageDTO> messages = PlayerData::Self->Mailbox.PlayerMessages;
    std::erase_if(messages, [](const auto& message) {
        // What a team's boards pay may also be taken on the team's page. Then nothing is left in the message.
        const bool isTakenElsewhere = message.TeamRewards && RewardsOf(message).empty();
        return IsPaid(message.MessageId) || isTakenElsewhere;
    });
    return messages;
}

bool MailRewards::IsPaid(const std::string& messageId) {
    PlayerData& player = *PlayerData::Self;
    return player.Progression.HasModifier(MarkOf(messageId)) || reported.contains({player.Profile.Id, messageId});
}

std::vector<RewardDataDTO> MailRewards::Take(const std::string& messageId) {
    const auto& messages = PlayerData::Self->Mailbox.PlayerMessages;
    const auto message = std::ranges::find(messages, messageId, &PlayerMailboxMessageDTO::MessageId);
    if (message == messages.end() || IsPaid(messageId)) return {};
    constexpr double unused = 0;  // the mark needs no value
    PlayerData::Self->Progression.AddModifier(MarkOf(messageId), unused);
    std::vector<RewardDataDTO> rewards = RewardsOf(*message);
    // A reward's `Claim` names what the reward is for. When two devices have each taken a reward with the same `Claim`,
    // the player keeps only one of the two rewards. Rewards of a team's boards already have a `Claim`.
    for (RewardDataDTO& reward : rewards)
        if (reward.Claim.empty()) reward.Claim = MarkOf(messageId);
    return rewards;
}

static void ReportToServer(const std::string& messageId) {
    ServerAPI::MailboxAPI::ClaimRewards(
        [messageId](const auto&) {
            std::erase_if(PlayerData::Self->Mailbox.PlayerMessages,
                          [&](const auto& message) { return message.MessageId == messageId; });
            PlayerData::Self->Progression.RemoveModifier(MarkOf(messageId));
            ServicesController::PlayerDataService().UpdateProgression();
        },
        messageId);
}

void MailRewards::Settle() {
    // A reward that isn't saved yet may still get lost. Then the server must bring its message again. So messages are
    // reported only when all is saved.
    if (!ServicesController::PlayerDataService().IsSaved()) return;
    for (const PlayerModifier& modifier : PlayerData::Self->Progression.Modifiers) {
        if (!modifier.Id.starts_with(PaidPrefix)) continue;
        const std::string messageId = modifier.Id.substr(PaidPrefix.size());
        const bool isFirstReport = reported.emplace(PlayerData::Self->Profile.Id, messageId).second;
        // The answer comes in a later frame, so Modifiers doesn't change during this loop.
        if (isFirstReport) ReportToServer(messageId);
    }
}

}  // namespace vexa
