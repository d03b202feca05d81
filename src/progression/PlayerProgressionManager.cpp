/*
 * Books what the player earns in his records, his stats and the queue of UI updates, and has the
 * player data service save trophies, medals and tier changes. Initialize must have bound the
 * records before anything is given, since the methods that give use them unchecked. Changes of
 * trophies and tier also go out as events, either at once or held in `_pending` until the menu
 * asks for them.
 */
#include "progression/PlayerProgressionManager.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/values/TheOne.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"

namespace vexa {

PlayerProgressionManager& PlayerProgressionManager::Instance() {
    return TheOne<PlayerProgressionManager>("PlayerProgressionManager");
}

void PlayerProgressionManager::Initialize(PlayerProgression& progression,
                                          std::shared_ptr<Vexa2RewardTracks> rewardTracks) {
    // Only the reward tracks are shared in ownership. The progression has to outlive its use here
    // or be replaced by another call.
    _progression = &progression;
    _rewardTracks = std::move(rewardTracks);
}

EventManager& PlayerProgressionManager::Events() { return Owner().GetOrAdd<EventManager>(); }

void PlayerProgressionManager::ClearListerners() { Events().RemoveAll(); }

void PlayerProgressionManager::IncrementTrophies(const std::string& leagueId, int amount) {
    _progression->IncrementTrophies(leagueId, amount);
    LeagueStat earned(MasterCatalog::GetLeague(leagueId).StatId);
    // The stat carries just this gain, not the new total.
    earned.TrophiesEarned = amount;
    StatsManager::Instance().UpdateStat(earned);
    // The track takes over the career's total instead of adding the gain, so this has to follow
    // IncrementTrophies above.
    _rewardTracks->CareerTrack.ProgressData.ProgressAmount = static_cast<float>(_progression->CareerTrophies);
    UIUpdateManager::Instance().AddTrophiesUpdate(amount);
    ServicesController::PlayerDataService().UpdateRewardTracks();  // saves the trophies, too
}

void PlayerProgressionManager::IncrementMedals(const std::string& leagueId, int amount, const std::string& carId) {
    DailyMedalRewardTrack& track = _rewardTracks->GetDailyRewardTrack(leagueId);
    track.RefreshTimeCheck();  // begins the track anew, if this race has ended after midnight
    // This check needs the refreshed track: yesterday's full one would swallow today's medals.
    // Once the track is full, the stats don't grow either.
    if (track.Completed || track.MaxMedalsGained()) return;
    track.AddProgress(amount);

    LeagueStat league(MasterCatalog::GetLeague(leagueId).StatId);
    league.MedalsEarned = amount;
    StatsManager::Instance().UpdateStat(league);
    if (!carId.empty()) {
        CarStat car(MasterCatalog::GetCarAssetData(carId).StatId);
        car.MedalsEarned = amount;
        StatsManager::Instance().UpdateStat(car);
    }
    ServicesController::PlayerDataService().UpdateRewardTracks();
}

int PlayerProgressionManager::CalculatePlayerExperienceGained(RarityId rarity, int cardLevel) const {
    const CardStackRequirementDTO& gains = GameConfig::CardStackUpgrade.XPGainedFromCardUpgrade;
    // The order has to match the values of RarityId, which serve as the index.
    const std::vector<int>* const gainsByRarity[] = {&gains.Common, &gains.Rare, &gains.Epic, &gains.Legendary};
    const auto rarityIndex = static_cast<std::size_t>(rarity);
    if (rarityIndex >= std::size(gainsByRarity)) return 0;
    const std::vector<int>& gainsByLevel = *gainsByRarity[rarityIndex];
    // Level 1 reads entry 0. Level 0 would become a huge unsigned index, which the check below
    // turns into 0 experience.
    const auto levelIndex = static_cast<std::size_t>(cardLevel - 1);  // the levels of cards count from 1
    return levelIndex < gainsByLevel.size() ? gainsByLevel[levelIndex] : 0;
}

// The experience at which each of the player's levels begins.
static const std::vector<int>& LevelStarts() { return GameConfig::CardStackUpgrade.CumulativeXPtoPlayerLevel; }

int PlayerProgressionManager::GetLvlByExperience(int exp) const {
    // The starts have to ascend. With starts 0, 100 and 250, an experience of 100 finds 250 as the
    // first not reached, so two levels are reached and the result is 1. Experience below the first
    // start gives 0 as well.
    const auto firstNotReached = std::ranges::upper_bound(LevelStarts(), exp);
    const int levelsReached = static_cast<int>(firstNotReached - LevelStarts().begin());
    return std::max(0, levelsReached - 1);
}

void PlayerProgressionManager::IncrementPlayerExp(RarityId rarity, int cardLevel) {
    _progression->Experience += CalculatePlayerExperienceGained(rarity, cardLevel);
    const int level = GetLvlByExperience(_progression->Experience) + 1;  // the player's level counts from 1
    // Has to be worked out before Level is overwritten. From level 3 to 5 the gain is 2. If the
    // table yields only 2 for a player at level 3, the gain is 0 and he keeps his level.
    const int gained = std::max(0, level - _progression->Level);
    _progression->Level = std::max(_progression->Level, level);
    UIUpdateManager::Instance().AddExperienceUpdate(_progression->Experience, _progression->Level,
                                                    GetProgressToNextLevel(), gained > 0, gained);
}

// All leagues share one entry.
LeagueProgressDTO* PlayerProgressionManager::GetLeagueProgression(const std::string&) const {
    // The pointer leads into the record's own list, so it shouldn't be kept when that list changes
    // or another player signs in.
    return _progression->LeaguesProgression.empty() ? nullptr : &_progression->LeaguesProgression.front();
}

float PlayerProgressionManager::Difficulty() {
    constexpr const char* AnyLeague = "";
    const LeagueProgressDTO* shared = _progression ? GetLeagueProgression(AnyLeague) : nullptr;
    // Before the sign-in, or without a league entry, the streak is 0, which the calculator treats
    // as one win.
    return AiDifficultyCalc.LimitedMultiplier(shared ? shared->CurrentStreak : 0);
}

// Tells two kinds of listeners: those of Events(), which a scene removes when it ends, and those of OnUpdated, which
// stay.
void PlayerProgressionManager::Trigger(const ProgressionUpdatedEvent& update) {
    Events().QueueEvent(update);
    OnUpdated(update);
}

void PlayerProgressionManager::UpdateLeagueProgression(int oldTrophies, int newTrophies, std::optional<int> oldRank,
                                                       std::optional<int> newRank, bool triggerImmediate) {
    ProgressionUpdatedEvent update;
    update.Rank = newRank;
    update.Trophies = newTrophies;
    update.OldRank = oldRank;
    update.OldTrophies = oldTrophies;
    using enum ProgressionUpdatedEvent::LeagueStatusChange;
    // A higher number is a higher tier: from 2 to 3 is Increased. If either tier is missing or
    // both are equal, the status stays Invariant.
    if (oldRank && newRank && *oldRank != *newRank) update.LeagueStatus = *newRank > *oldRank ? Increased : Decreased;
    if (triggerImmediate)
        Trigger(update);
    else
        QueueProgressUpdate(update);
    // Saving doesn't wait for the event, so a queued update is only a message still to be shown.
    ServicesController::PlayerDataService().UpdateProgression();
}

void PlayerProgressionManager::TriggerPendingProgressionUpdates() {
    // The list is emptied before the first listener runs. An update that a listener queues
    // meanwhile waits for the next call and can't disturb this loop.
    for (const ProgressionUpdatedEvent& update : std::exchange(_pending, {})) Trigger(update);
}

}  // namespace vexa
