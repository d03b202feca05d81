#pragma once

#include <functional>
#include <memory>

#include "backend/ProgressionConfig.h"
#include "gamedata/DailyObjectiveCatalog.h"
#include "protocol/TrackProgressions.h"

namespace vexa {

// True when the day that ends at `resetTime` is over. If `resetTime` lies further ahead than a day can, the clock was
// set back: the day then ends at the midnight after this was noticed.
bool IsAnotherDay(std::int64_t resetTime);

// Rewards at rising amounts of progress, claimed in order; after the last one comes the next track.
class MultipleRewardTrack {
public:
    RewardTrackProgressData ProgressData;
    std::vector<RewardDataDTO> TrackRewards;
    std::string NextTrackId;
    RewardTrackDTO Config;

    MultipleRewardTrack() = default;
    MultipleRewardTrack(RewardTrackProgressData progress, const RewardTrackDTO& config);
    // Reads the configuration again.
    void FetchConfigs();
    bool IsClaimable(int reward) const;
    bool AllClaimed() const { return ProgressData.ClaimedRewardIndex + 1 >= static_cast<int>(TrackRewards.size()); }

protected:
    void StartNext(float progress);
};

// Progress is the player's career trophies.
class CareerRewardTrack : public MultipleRewardTrack {
public:
    using MultipleRewardTrack::MultipleRewardTrack;
    void UpgradeTrack(int careerTrophies) { StartNext(static_cast<float>(careerTrophies)); }
    // For a player whose claims on this track are lost: all steps that he has reached count as claimed.
    void ClaimReached(int careerTrophies);
};

// Progress is days of play.
class LoginRewardTrack : public MultipleRewardTrack {
public:
    using MultipleRewardTrack::MultipleRewardTrack;
    void UpgradeTrack() { StartNext(0); }
};

// A reward for a certain number of a league's medals. On one day it can be earned once, and Config.MaximumResets times
// more. A new login allows these again.
class DailyMedalRewardTrack {
public:
    RewardTrackProgressData ProgressData;
    RewardDataDTO Reward;
    bool Completed = false;  // claimed as often as a day allows
    int TimesReset = 0;      // how often it has begun again since the login or midnight
    RewardTrackDTO Config;

    DailyMedalRewardTrack(RewardTrackProgressData progress, const RewardTrackDTO& config);
    void RefreshTimeCheck();  // begins a new day when the old one is over
    void ResetTrack();
    // Called when the reward was claimed; medals above its price go on counting.
    void UpdateTrackProgress(int carryOverProgress);
    // In medals.
    int Price() const { return Config.UnlockRequirements.empty() ? 0 : Config.UnlockRequirements.front(); }
    bool IsClaimable() const {
        return !Completed && Price() > 0 && ProgressData.ProgressAmount >= static_cast<float>(Price());
    }
    void AddProgress(int amount);
    int CalculateMaxMedals() const;  // the highest ProgressAmount that today allows
    bool MaxMedalsGained() const;
    int CalculateMissingMedals() const;  // what ProgressAmount still lacks of that
};

// An objective of today.
class DailyObjectiveRewardTrack {
public:
    RewardTrackProgressData ProgressData;
    bool Completed = false;  // claimed
    const DailyObjectiveAsset* Asset = nullptr;

    DailyObjectiveRewardTrack(RewardTrackProgressData progress, const DailyObjectiveAsset& asset);
    explicit DailyObjectiveRewardTrack(const DailyObjectiveAsset& asset);
    bool Claimable() const;
    void AddProgress(int amount) { ProgressData.ProgressAmount += static_cast<float>(amount); }
    // Only counts the claim: the caller pays.
    void Claim();
};

class DailyObjectives {
public:
    std::vector<std::shared_ptr<DailyObjectiveRewardTrack>> Tracks;

    std::int64_t ResetTime() const;
    bool AreOver() const;                  // another day has begun
    void RefreshTimeCheck();               // picks new objectives when these are over
    void ResetTrack();                     // picks new objectives now
    int CompletedObjectivesCount() const;  // objectives that can be claimed now
};

// Every track on which the player collects rewards.
class Vexa2RewardTracks {
public:
    static constexpr const char* CareerTrackId = "rt_career#1";
    static constexpr const char* LoginTrackId = "rt_login#0";
    static constexpr const char* VIPLoginTrackId = "rt_login_vip#0";

    CareerRewardTrack CareerTrack;
    std::vector<std::shared_ptr<DailyMedalRewardTrack>> DailyRewardTracks;
    std::vector<std::string> CompletedTracks;  // unused: kept for stored records
    std::vector<ClaimData> Claims;
    vexa::LoginRewardTrack LoginRewardTrack;
    vexa::LoginRewardTrack VIPLoginRewardTrack;
    std::shared_ptr<vexa::DailyObjectives> DailyObjectives = std::make_shared<vexa::DailyObjectives>();

    // Blank tracks.
    Vexa2RewardTracks() = default;
    // Tracks that the stored form lacks start afresh.
    explicit Vexa2RewardTracks(const TrackProgressions& stored);
    TrackProgressions Stored() const;

    void InitializeCareerTrack();
    void InitializeLoginTrack();
    void InitializeVIPLoginTrack();
    // Made on first request.
    DailyMedalRewardTrack& GetDailyRewardTrack(const std::string& leagueId);

    // Notes that a claim has brought this amount of a thing. A claim without a name can be made again and again,
    // and isn't noted.
    void NoteClaim(const std::string& claim, const std::string& what, int amount);
    bool HasClaim(const std::string& claim) const;  // among the last claims; older ones are forgotten
    // For things that are claimed one after the other: the number of the last claim, and the name of the next.
    int LastClaim(const std::string& kind) const;
    std::string NextClaim(const std::string& kind) const;
};

}  // namespace vexa
