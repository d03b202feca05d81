#include "player/record/RewardTracks.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/ports/Teams.h"
#include "core/values/TimeUtils.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/StatsManager.h"
#include "protocol/CompactText.h"

// A reward track has steps. Each step asks for some progress, and brings a reward that the player claims. The player's
// record stores the progress of each track and the last reward that he has claimed on it (ClaimedRewardIndex, from 0;
// -1 while there is none).
//
// The tracks of the career count trophies, and the tracks of the login calendars count days of play. When all rewards
// of such a track are claimed, the next track begins. Medals and daily objectives have tracks of a single reward, which
// begin anew each day. ResetTime is the midnight at which a track's day ends.
namespace vexa {

// EndOfDay corrects the midnight where a wrong clock has written a later one.
bool IsAnotherDay(std::int64_t resetTime) { return TimeUtils::CurrentTime() > TimeUtils::EndOfDay(resetTime); }

static const RewardTrackDTO* FindConfig(const std::string& id) {
    const auto found = std::ranges::find(GameConfig::RewardTrackConfig, id, &RewardTrackDTO::Id);
    return found == GameConfig::RewardTrackConfig.end() ? nullptr : &*found;
}

static const RewardTrackDTO& ConfigOf(const std::string& id) {
    static const RewardTrackDTO none;
    const RewardTrackDTO* config = FindConfig(id);
    if (!config) LogError("There is no reward track " + id);
    return config ? *config : none;
}

MultipleRewardTrack::MultipleRewardTrack(RewardTrackProgressData progress, const RewardTrackDTO& config)
    : ProgressData(std::move(progress)),
      TrackRewards(config.TrackRewards),
      NextTrackId(config.NextTrackId),
      Config(config) {
    // A damaged record may hold less than -1: then no reward would ever be the next.
    ProgressData.ClaimedRewardIndex = std::max(-1, ProgressData.ClaimedRewardIndex);
}

void MultipleRewardTrack::FetchConfigs() {
    Config = ConfigOf(ProgressData.Id);
    TrackRewards = Config.TrackRewards;
    NextTrackId = Config.NextTrackId;
}

bool MultipleRewardTrack::IsClaimable(int reward) const {
    const bool isNext = reward == ProgressData.ClaimedRewardIndex + 1;
    const auto index = static_cast<std::size_t>(reward);
    if (!isNext || index >= TrackRewards.size() || index >= Config.UnlockRequirements.size()) return false;
    return ProgressData.ProgressAmount >= static_cast<float>(Config.UnlockRequirements[index]);
}

// Where no track follows, this one begins again.
void MultipleRewardTrack::StartNext(float progress) {
    if (!NextTrackId.empty() && FindConfig(NextTrackId)) ProgressData.Id = NextTrackId;
    FetchConfigs();
    ProgressData.ProgressAmount = progress;
    ProgressData.ClaimedRewardIndex = -1;
    ProgressData.ResetTime = -1;  // no day was counted on it yet
}

void CareerRewardTrack::MarkReachedAsClaimed(int careerTrophies) {
    ProgressData.ProgressAmount = static_cast<float>(careerTrophies);
    while (IsClaimable(ProgressData.ClaimedRewardIndex + 1)) {
        ++ProgressData.ClaimedRewardIndex;
        const bool isLastTrack = NextTrackId.empty() || NextTrackId == ProgressData.Id;
        if (AllClaimed() && !isLastTrack) StartNext(ProgressData.ProgressAmount);
    }
}

// The same reward can be earned several times a day. After each claim, UpdateTrackProgress begins the track again with
// the medals that are left, up to Config.MaximumResets times. Then the track is Completed until midnight. TimesReset
// isn't stored, so a new login counts from 0.
DailyMedalRewardTrack::DailyMedalRewardTrack(RewardTrackProgressData progress, const RewardTrackDTO& config)
    : ProgressData(std::move(progress)), Completed(ProgressData.ClaimedRewardIndex == 0), Config(config) {
    if (!config.TrackRewards.empty()) Reward = config.TrackRewards.front();
    RefreshTimeCheck();
}

void DailyMedalRewardTrack::RefreshTimeCheck() {
    // A day goes on until the player has claimed what he has earned on it, however long he stays away.
    if (IsAnotherDay(ProgressData.ResetTime) && !IsClaimable()) ResetTrack();
}

void DailyMedalRewardTrack::ResetTrack() {
    ProgressData.ProgressAmount = 0;
    ProgressData.ClaimedRewardIndex = -1;
    ProgressData.ResetTime = TimeUtils::GetNextResetServerTime();
    Completed = false;
    TimesReset = 0;
}

void DailyMedalRewardTrack::UpdateTrackProgress(int carryOverProgress) {
    const bool isOfToday = !IsAnotherDay(ProgressData.ResetTime);
    if (isOfToday && Completed) return;  // until midnight, nothing can be claimed on it
    const bool wasLastOfDay = TimesReset >= Config.MaximumResets;
    if (isOfToday && wasLastOfDay) {
        // Nothing more can be earned until midnight, so the medals stay as they are.
        ProgressData.ClaimedRewardIndex = 0;
        Completed = true;
        return;
    }
    ProgressData.ProgressAmount = static_cast<float>(carryOverProgress);
    ProgressData.ClaimedRewardIndex = -1;
    ++TimesReset;
    const bool isDayOver = !isOfToday && !IsClaimable();
    if (!isDayOver) return;
    // Today begins with the medals that are left, for some of them may have been won today.
    ResetTrack();
    ProgressData.ProgressAmount = static_cast<float>(carryOverProgress);
}

void DailyMedalRewardTrack::AddProgress(int amount) {
    const auto cap = static_cast<float>(CalculateMaxMedals());
    if (ProgressData.ProgressAmount < cap) ProgressData.ProgressAmount += static_cast<float>(amount);
    ProgressData.ProgressAmount = std::min(ProgressData.ProgressAmount, cap);
}

int DailyMedalRewardTrack::CalculateMaxMedals() const {
    const int rewardsLeft = Config.MaximumResets - TimesReset + 1;
    const int most = Price() * rewardsLeft;
    const bool isOfToday = !IsAnotherDay(ProgressData.ResetTime);
    if (isOfToday) return most;
    // An earlier day goes on, and the medals of today are added to it. They must be fewer than a reward costs, or the
    // earlier day would pay one reward too many.
    const int roomForToday = Price() - 1;
    return most + roomForToday;
}

bool DailyMedalRewardTrack::MaxMedalsGained() const {
    return ProgressData.ProgressAmount >= static_cast<float>(CalculateMaxMedals());
}

int DailyMedalRewardTrack::CalculateMissingMedals() const {
    return CalculateMaxMedals() - static_cast<int>(ProgressData.ProgressAmount);
}

DailyObjectiveRewardTrack::DailyObjectiveRewardTrack(RewardTrackProgressData progress, const DailyObjectiveAsset& asset)
    : ProgressData(std::move(progress)), Completed(ProgressData.ClaimedRewardIndex == 0), Asset(&asset) {}

DailyObjectiveRewardTrack::DailyObjectiveRewardTrack(const DailyObjectiveAsset& asset)
    : DailyObjectiveRewardTrack(RewardTrackProgressData(asset.DailyObjectiveTrackId()), asset) {
    ProgressData.ResetTime = TimeUtils::GetNextResetServerTime();
}

bool DailyObjectiveRewardTrack::Claimable() const {
    return !Completed && ProgressData.ProgressAmount >= Asset->UnlockRequirement;
}

void DailyObjectiveRewardTrack::Claim() {
    ++ProgressData.ClaimedRewardIndex;
    Completed = ProgressData.ClaimedRewardIndex == 0;
    StatsManager::Instance().Count(StatIds::DAILY_OBJECTIVES_COMPLETED);
    const bool asksForAllOthers = Asset->StatId == StatIds::DAILY_OBJECTIVES_COMPLETED;
    if (asksForAllOthers) StatsManager::Instance().Count(StatIds::ALL_DAILY_OBJECTIVES_COMPLETED);
    Ask<Teams>().SendTeamBoardProgress();
}

std::int64_t DailyObjectives::ResetTime() const { return Tracks.empty() ? -1 : Tracks.front()->ProgressData.ResetTime; }

bool DailyObjectives::AreOver() const { return Tracks.empty() || IsAnotherDay(ResetTime()); }

void DailyObjectives::RefreshTimeCheck() {
    if (AreOver()) ResetTrack();
}

void DailyObjectives::ResetTrack() {
    Tracks.clear();
    const DailyObjectiveCatalog& catalog = MasterCatalog::DailyObjectiveCatalog();
    for (const DailyObjectiveAsset* asset : catalog.OfDayUntil(TimeUtils::GetNextResetServerTime()))
        Tracks.push_back(std::make_shared<DailyObjectiveRewardTrack>(*asset));
    // A bonus objective comes each day until it was completed once.
    const StatsManager& stats = StatsManager::Instance();
    if (!stats.Record()) return;
    for (const DailyObjectiveAsset& asset : catalog.BonusDailyObjectiveAssets)
        if (!stats.IsCompleted(asset.StatId.c_str()))
            Tracks.push_back(std::make_shared<DailyObjectiveRewardTrack>(asset));
}

// Counts the objectives whose reward waits for the player. A track is `Completed` only after the claim.
int DailyObjectives::CompletedObjectivesCount() const {
    return static_cast<int>(std::ranges::count_if(Tracks, [](const auto& track) { return track->Claimable(); }));
}

Vexa2RewardTracks::Vexa2RewardTracks(const TrackProgressions& stored)
    : CompletedTracks(stored.Completed), Claims(stored.Claims) {
    bool hasCareer = false, hasLogin = false, hasVipLogin = false;
    for (const RewardTrackProgressData& progress : stored.Progressions) {
        const RewardTrackDTO* config = FindConfig(progress.Id);
        if (!config) {
            // Only the tracks of daily objectives have no configuration. An objective that the catalog no longer holds
            // is left out.
            const DailyObjectiveCatalog& catalog = MasterCatalog::DailyObjectiveCatalog();
            if (const auto* asset = catalog.GetDailyObjectiveAsset(progress.Id, progress.ResetTime))
                DailyObjectives->Tracks.push_back(std::make_shared<DailyObjectiveRewardTrack>(progress, *asset));
        } else if (config->TrackType == RewardTrackType::Career) {
            CareerTrack = {progress, *config};
            hasCareer = true;
        } else if (config->TrackType == RewardTrackType::DailyMedal) {
            DailyRewardTracks.push_back(std::make_shared<DailyMedalRewardTrack>(progress, *config));
        } else if (config->TrackType == RewardTrackType::Login) {
            LoginRewardTrack = {progress, *config};
            hasLogin = true;
        } else if (config->TrackType == RewardTrackType::VIPLogin) {
            VIPLoginRewardTrack = {progress, *config};
            hasVipLogin = true;
        }
    }
    if (!hasCareer) InitializeCareerTrack();
    if (!hasLogin) InitializeLoginTrack();
    if (!hasVipLogin) InitializeVIPLoginTrack();
    if (DailyObjectives->Tracks.empty()) DailyObjectives->ResetTrack();
}

TrackProgressions Vexa2RewardTracks::Stored() const {
    TrackProgressions stored{
        {CareerTrack.ProgressData, LoginRewardTrack.ProgressData, VIPLoginRewardTrack.ProgressData},
        CompletedTracks,
        Claims};
    for (const auto& track : DailyRewardTracks) stored.Progressions.push_back(track->ProgressData);
    for (const auto& track : DailyObjectives->Tracks) stored.Progressions.push_back(track->ProgressData);
    return stored;
}

void Vexa2RewardTracks::InitializeCareerTrack() {
    CareerTrack = {RewardTrackProgressData(FirstCareerTrackId), ConfigOf(FirstCareerTrackId)};
}

void Vexa2RewardTracks::InitializeLoginTrack() {
    LoginRewardTrack = {RewardTrackProgressData(FirstLoginTrackId), ConfigOf(FirstLoginTrackId)};
}

void Vexa2RewardTracks::InitializeVIPLoginTrack() {
    VIPLoginRewardTrack = {RewardTrackProgressData(FirstVIPLoginTrackId), ConfigOf(FirstVIPLoginTrackId)};
}

DailyMedalRewardTrack& Vexa2RewardTracks::GetDailyRewardTrack(const std::string& leagueId) {
    const auto found =
        std::ranges::find_if(DailyRewardTracks, [&](const auto& track) { return track->ProgressData.Id == leagueId; });
    if (found != DailyRewardTracks.end()) return **found;
    return *DailyRewardTracks.emplace_back(
        std::make_shared<DailyMedalRewardTrack>(RewardTrackProgressData(leagueId), ConfigOf(leagueId)));
}

// A player may claim the same reward on two devices. When their records are merged, these notes tell what to take back.
// NoteClaim is called for each thing that a reward brings, one after the other.
void Vexa2RewardTracks::NoteClaim(const std::string& claim, const std::string& what, int amount) {
    constexpr std::size_t MostKept = 200;  // more than a player claims on one device before the records are merged
    if (claim.empty()) return;
    const bool isFirstThing = Claims.empty() || Claims.back().Id != claim;
    if (isFirstThing) Claims.push_back({claim, {}});
    Claims.back().Gained[what] += amount;
    if (Claims.size() > MostKept) Claims.erase(Claims.begin());
}

bool Vexa2RewardTracks::HasClaim(const std::string& claim) const {
    return std::ranges::find(Claims, claim, &ClaimData::Id) != Claims.end();
}

// Rewards that come one after the other have names with a number: "upgrade 1", "upgrade 2".
int Vexa2RewardTracks::LastClaim(const std::string& kind) const {
    int last = 0;
    for (const ClaimData& claim : Claims)
        if (claim.Id.starts_with(kind + " "))
            last = std::max(last, CompactText::ToInt(claim.Id.substr(kind.size() + 1)).value_or(0));
    return last;
}

std::string Vexa2RewardTracks::NextClaim(const std::string& kind) const {
    return kind + " " + std::to_string(LastClaim(kind) + 1);
}

}  // namespace vexa
