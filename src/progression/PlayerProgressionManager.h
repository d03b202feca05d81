#pragma once

#include <optional>

#include "core/flow/EventManager.h"
#include "engine/scene/Signal.h"
#include "gamedata/CardTypes.h"
#include "player/record/PlayerProgression.h"
#include "player/record/RewardTracks.h"
#include "player/record/UIUpdateManager.h"
#include "progression/AiDifficultyCalculator.h"

namespace vexa {

// The player's trophies have changed, and maybe his tier in the career. The event calls the tier a rank;
// PlayerProgressionManager::Rank is another number. Values that this change doesn't concern are empty.
struct ProgressionUpdatedEvent : UIUpdateEvent {
    enum class LeagueStatusChange { Increased, Decreased, Invariant };
    std::optional<int> Rank;
    std::optional<int> Trophies;
    std::optional<float> Exp;  // always empty so far, and so is OldExp
    std::optional<int> OldRank;
    std::optional<int> OldTrophies;
    std::optional<float> OldExp;
    LeagueStatusChange LeagueStatus = LeagueStatusChange::Invariant;  // whether the tier rose or fell
};

// Gives the player trophies, medals and experience, with all that follows from them.
class PlayerProgressionManager : public Component {
public:
    // Made on first use; it outlives scenes.
    static PlayerProgressionManager& Instance();
    // Binds the records of the player who has signed in.
    void Initialize(PlayerProgression& progression, std::shared_ptr<Vexa2RewardTracks> rewardTracks);
    EventManager& Events();
    void ClearListerners();  // of Events()

    AiDifficultyCalculator AiDifficultyCalc = AiDifficultyCalculator::Authored();
    // The factor on the opponents' strength that follows from the player's latest results.
    float Difficulty();

    int CareerTrophies() const { return _progression->CareerTrophies; }
    int Experience() const { return _progression->Experience; }
    int Rank() const { return _progression->Rank; }

    void IncrementTrophies(const std::string& leagueId, int amount);
    // Adds medals to today's medal track of the league, until the track is full. `carId` names the car that has earned
    // the medals; it may be empty.
    void IncrementMedals(const std::string& leagueId, int amount, const std::string& carId);
    // Gives the experience for a card that has just reached this level. The caller saves.
    void IncrementPlayerExp(RarityId rarity, int cardLevel);

    int CalculatePlayerExperienceGained(RarityId rarity, int cardLevel) const;
    int GetLvlByExperience(int exp) const;  // counted from 0
    float GetProgressToNextLevel() const { return _progression ? _progression->ProgressToNextLevel() : 0; }
    bool IsMaxLevel() const { return _progression->IsMaxLevel(); }

    // Returns the same entry for every `leagueId`, because all leagues share one. Null when the player's record lacks
    // it.
    LeagueProgressDTO* GetLeagueProgression(const std::string& leagueId) const;
    PlayerModifier* GetModifier(std::string_view id) const { return _progression->GetModifier(id); }
    bool HasModifier(std::string_view id) const { return _progression->HasModifier(id); }
    void AddModifier(std::string_view id, double value) { _progression->AddModifier(id, value); }
    void RemoveModifier(std::string_view id) { _progression->RemoveModifier(id); }

    // Saves the player's progression. Tells the listeners of Events() and OnUpdated how his trophies and his tier have
    // changed: now if `triggerImmediate` is true, otherwise when the menu calls TriggerPendingProgressionUpdates.
    // `oldRank` and `newRank` are tiers.
    void UpdateLeagueProgression(int oldTrophies, int newTrophies, std::optional<int> oldRank,
                                 std::optional<int> newRank, bool triggerImmediate);
    void QueueProgressUpdate(ProgressionUpdatedEvent update) { _pending.push_back(std::move(update)); }
    void TriggerPendingProgressionUpdates();
    // Sends the same updates as Events(). Its listeners stay from scene to scene, while those of Events() are removed.
    static inline Signal<const ProgressionUpdatedEvent&> OnUpdated;

private:
    void Trigger(const ProgressionUpdatedEvent& update);

    PlayerProgression* _progression = nullptr;
    std::shared_ptr<Vexa2RewardTracks> _rewardTracks;
    std::vector<ProgressionUpdatedEvent> _pending;
};

}  // namespace vexa
