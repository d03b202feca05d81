#pragma once

#include <functional>
#include <memory>

#include "backend/ProgressionConfig.h"
#include "gamedata/DailyObjectiveCatalog.h"
#include "protocol/TrackProgressions.h"

namespace vexa {

// True when the day that ends at `resetTime` is over. A wrong clock may have made `resetTime` too late. Then the day
// ends at an earlier midnight, which TimeUtils::EndOfDay finds.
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
    // Reads the rewards and the next track from the configuration again.
    void FetchConfigs();
    bool IsClaimable(int reward) const;
    bool AllClaimed() const { return ProgressData.ClaimedRewardIndex + 1 >= static_cast<int>(TrackRewards.size()); }

protected:
    // Begins the next track at `progress`, with no reward claimed. If there is no next track, this one begins again.
    void StartNext(float progress);
};

// Progress is the player's career trophies.
class CareerRewardTrack : public MultipleRewardTrack {
public:
    using MultipleRewardTrack::MultipleRewardTrack;
    void UpgradeTrack(int careerTrophies) { StartNext(static_cast<float>(careerTrophies)); }
    // For a player whose claims on this track are lost: all steps that he has reached count as claimed.
    void MarkReachedAsClaimed(int careerTrophies);
};

// Progress is days of play.
class LoginRewardTrack : public MultipleRewardTrack {
public:
    using MultipleRewardTrack::MultipleRewardTrack;
    void UpgradeTrack() { StartNext(0); }
};

// A reward for a certain number of a league's medals. After each claim the track begins again, up to
// Config.MaximumResets times a day. The claim after that completes it until midnight. How often the track has begun
// again isn't stored, so a new login counts from 0.
class DailyMedalRewardTrack {
public:
    RewardTrackProgressData ProgressData;
    RewardDataDTO Reward;
    bool Completed = false;  // claimed as often as a day allows
    int TimesReset = 0;      // how often it has begun again since the login or midnight
    RewardTrackDTO Config;

    DailyMedalRewardTrack(RewardTrackProgressData progress, const RewardTrackDTO& config);
    void RefreshTimeCheck();  // begins a new day when the old one is over
    void ResetTrack();        // begins a new day now
    // Called when the reward was claimed. `carryOverProgress` are the medals above its price, which go on counting.
    void UpdateTrackProgress(int carryOverProgress);
    // In medals.
    int Price() const { return Config.UnlockRequirements.empty() ? 0 : Config.UnlockRequirements.front(); }
    bool IsClaimable() const {
        return !Completed && Price() > 0 && ProgressData.ProgressAmount >= static_cast<float>(Price());
    }
    void AddProgress(int amount);
    int CalculateMaxMedals() const;  // the highest ProgressAmount that today allows
    bool MaxMedalsGained() const;
    int CalculateMissingMedals() const;  // how many more medals today allows
};

// An objective of today.
class DailyObjectiveRewardTrack {
public:
    RewardTrackProgressData ProgressData;
    bool Completed = false;  // the player has claimed the reward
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
    bool AreOver() const;     // another day has begun
    void RefreshTimeCheck();  // picks new objectives when these are over
    void ResetTrack();        // picks new objectives now
    // How many objectives the player can claim now. Those that are `Completed` don't count: he has claimed them
    // already.
    int CompletedObjectivesCount() const;
};

// Every track on which the player collects rewards.
class Vexa2RewardTracks {
public:
    static constexpr const char* FirstCareerTrackId = "rt_career#1";
    static constexpr const char* FirstLoginTrackId = "rt_login#0";
    static constexpr const char* FirstVIPLoginTrackId = "rt_login_vip#0";

    CareerRewardTrack CareerTrack;
    std::vector<std::shared_ptr<DailyMedalRewardTrack>> DailyRewardTracks;
    std::vector<std::string> CompletedTracks;  // unused: kept for stored records
    std::vector<ClaimData> Claims;
    vexa::LoginRewardTrack LoginRewardTrack;
    vexa::LoginRewardTrack VIPLoginRewardTrack;
    std::shared_ptr<vexa::DailyObjectives> DailyObjectives = std::make_shared<vexa::DailyObjectives>();

    // Empty tracks, without any rewards.
    Vexa2RewardTracks() = default;
    // Tracks that the stored form lacks start afresh.
    explicit Vexa2RewardTracks(const TrackProgressions& stored);
    TrackProgressions Stored() const;

    // These three begin the first track of their kind, and drop all progress on the present one. They are meant for new
    // players, and for records that lack such a track.
    void InitializeCareerTrack();
    void InitializeLoginTrack();
    void InitializeVIPLoginTrack();
    // Made on first request.
    DailyMedalRewardTrack& GetDailyRewardTrack(const std::string& leagueId);

    // Notes that a claim has brought this amount of a thing. A claim without a name can be made again and again,
    // and isn't noted.
    void NoteClaim(const std::string& claim, const std::string& what, int amount);
    bool HasClaim(const std::string& claim) const;  // among the last claims; older ones are forgotten
    // Claims of the same kind are numbered: "upgrade 1", "upgrade 2". LastClaim returns the highest number so far, 0
    // when there is none. NextClaim returns the name for a new claim.
    int LastClaim(const std::string& kind) const;
    std::string NextClaim(const std::string& kind) const;
};

}  // namespace vexa
