#include "player/record/PlayerDataMigrationManager.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/values/Constants.h"
#include "core/values/Gval.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Preferences.h"
#include "player/record/RewardTracks.h"
#include "player/record/Statistics.h"

namespace vexa {

using Step = void (*)(PlayerData&);

// `contentVersion` is the version with which the record was saved. So the record lacks the steps to all later versions.
PlayerData& PlayerDataMigrationManager::Migrate(PlayerData& playerData, int contentVersion) const {
    static constexpr Step steps[] = {&MigrateToContentVersion2,  &MigrateToContentVersion3, &MigrateToContentVersion4,
                                     &MigrateToContentVersion5,  &MigrateToContentVersion6, &MigrateToContentVersion7,
                                     &MigrateToContentVersion8,  &MigrateToContentVersion9, &MigrateToContentVersion10,
                                     &MigrateToContentVersion11, &MigrateToContentVersion12};
    int nextVersion = 2;  // the first step leads to version 2
    for (const Step step : steps) {
        if (nextVersion > contentVersion) step(playerData);
        ++nextVersion;
    }
    return playerData;
}

void PlayerDataMigrationManager::SkipTutorials(Statistics& statistics) {
    for (CompletableStat* tutorial : {&statistics.AllTutorialsComplete, &statistics.TutorialControlsComplete,
                                      &statistics.TutorialCareerPathComplete, &statistics.TutorialChestCycleComplete,
                                      &statistics.TutorialChestOpeningComplete, &statistics.TutorialCupComplete,
                                      &statistics.TutorialPartInstallComplete, &statistics.TutorialPartUpgradeComplete,
                                      &statistics.TutorialPlayerProfile})
        tutorial->Completed = true;
    constexpr int RacesInFirstCup = 3;
    statistics.TutorialRacesFinished.Amount = RacesInFirstCup;
}

void PlayerDataMigrationManager::MigrateToContentVersion2(PlayerData& player) {
    if (!player.RewardTracks) player.RewardTracks = std::make_shared<Vexa2RewardTracks>();
    if (player.RewardTracks->CareerTrack.ProgressData.Id.empty()) player.RewardTracks->InitializeCareerTrack();
    if (player.RewardTracks->LoginRewardTrack.ProgressData.Id.empty()) player.RewardTracks->InitializeLoginTrack();
    SkipTutorials(*player.PlayerStatistics);
}

// Deletes an entry that only earlier versions of the game needed.
void PlayerDataMigrationManager::MigrateToContentVersion3(PlayerData&) { Preferences::Delete("Store.daily.1"); }

void PlayerDataMigrationManager::MigrateToContentVersion4(PlayerData& player) {
    player.Wallet.Currencies.push_back(
        {std::string(Gval::CURRENCY_TICKET), GameConfig::Economy.StartingEventTicketAmount});
    player.Progression.Modifiers.push_back(
        {std::string(Constants::MODIFIER_EVENT_TICKET_GAIN_MODIFIER_ID),
         static_cast<double>(TimeUtils::CalculateTargetTime(GameConfig::Economy.TicketGainTime))});
}

void PlayerDataMigrationManager::MigrateToContentVersion5(PlayerData& player) {
    player.PlayerStatistics->TutorialPlayerProfile.Completed = true;
    player.RewardTracks->DailyObjectives->ResetTrack();
}

void PlayerDataMigrationManager::MigrateToContentVersion6(PlayerData& player) {
    Statistics& done = *player.PlayerStatistics;
    if (done.TeamJoined.Amount > 0) done.DailyObjectiveTeamMembership.Completed = true;
    if (!player.Account.FacebookId.empty()) done.DailyObjectiveFacebookConnect.Completed = true;
    player.RewardTracks->DailyObjectives->ResetTrack();  // leaves out the objectives completed above
}

void PlayerDataMigrationManager::MigrateToContentVersion7(PlayerData& player) {
    player.Progression.Modifiers.push_back({std::string(Constants::MODIFIER_INTERSTITIAL_PROGRESS), 0});
    Preferences::Delete("CupData");  // a cup that is under way is given up
}

void PlayerDataMigrationManager::MigrateToContentVersion8(PlayerData& player) {
    // There used to be an entry for each league. From version 8 on, all leagues share the first entry.
    std::vector<LeagueProgressDTO>& entries = player.Progression.LeaguesProgression;
    if (entries.empty()) entries.push_back({.Id = std::string(Constants::LEAGUE_STREET)});
    entries.resize(1);
}

void PlayerDataMigrationManager::MigrateToContentVersion9(PlayerData& player) {
    std::vector<LeagueProgressDTO>& entries = player.Progression.LeaguesProgression;
    if (entries.empty()) entries.push_back({.Id = std::string(Constants::LEAGUE_STREET)});
    for (LeagueProgressDTO& entry : entries) entry.DifficultyMultiplier = GameConfig::InitialDifficulty(entry.Id);
}

void PlayerDataMigrationManager::MigrateToContentVersion10(PlayerData& player) {
    player.PlayerStatistics->CarsUnlocked.Amount = static_cast<float>(player.Inventory.CarDatas.size());
    player.PlayerStatistics->PartsUnlocked.Amount = static_cast<float>(player.Inventory.CarPartDatas.size());
}

void PlayerDataMigrationManager::MigrateToContentVersion11(PlayerData& player) {
    // A record may hold several modifiers that switch off the commercial breaks. Only the first one is kept.
    std::vector<PlayerModifier>& modifiers = player.Progression.Modifiers;
    const auto switchesOffBreaks = [](const PlayerModifier& modifier) {
        return modifier.Id == Constants::MODIFIER_COMMERCIAL_BREAKS_DISABLED;
    };
    if (std::ranges::count_if(modifiers, switchesOffBreaks) > 1) {
        const PlayerModifier first = *std::ranges::find_if(modifiers, switchesOffBreaks);
        std::erase_if(modifiers, switchesOffBreaks);
        modifiers.push_back(first);
    }
    // The type of a message follows from what the message holds.
    for (PlayerMailboxMessageDTO& message : player.Mailbox.PlayerMessages)
        message.Type = message.EventPlacement  ? MailboxMessageType::EVENTREWARDMESSAGE
                       : message.PendingReward ? MailboxMessageType::PENDINGREWARDMESSAGE
                                               : MailboxMessageType::PLAYERMAILBOX;
}

void PlayerDataMigrationManager::MigrateToContentVersion12(PlayerData& player) {
    // This currency buys nothing. A new player's wallet holds 1 of it, too.
    player.Wallet.Currencies.push_back({std::string(Gval::CURRENCY_CARCUSTOMIZATIONS), 1});
}

}  // namespace vexa
