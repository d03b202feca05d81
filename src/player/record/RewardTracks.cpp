#include "player/record/RewardTracks.h"

#include <algorithm>

#include "backend/GameConfig.h"
#include "core/ports/Teams.h"
#include "core/values/TimeUtils.h"
#include "gamedata/MasterCatalog.h"
#include "player/record/StatsManager.h"
#include "protocol/CompactText.h"

namespace vexa {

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
    const auto index = static_cast<std::size_t>(reward);
    return reward == ProgressData.ClaimedRewardIndex + 1 && index < TrackRewards.size() &&
           index < Config.UnlockRequirements.size() &&
           ProgressData.ProgressAmount >= static_cast<float>(Config.UnlockRequirements[index]);
}

// Where no track follows, this one begins again.
void MultipleRewardTrack::StartNext(float progress) {
    if (!NextTrackId.empty() && FindConfig(NextTrackId)) ProgressData.Id = NextTrackId;
    FetchConfigs();
    ProgressData.ProgressAmount = progress;
    ProgressData.ClaimedRewardIndex = -1;
    ProgressData.ResetTime = -1;  // no day has begun on it
}

// Ends at the latest on the career's last track, which asks for more trophies than anybody has.
void CareerRewardTrack::ClaimReached(int careerTrophies) {
    ProgressData.ProgressAmount = static_cast<float>(careerTrophies);
    while (IsClaimable(ProgressData.ClaimedRewardIndex + 1)) {
        ++ProgressData.ClaimedRewardIndex;
        if (AllClaimed() && !NextTrackId.empty()) UpgradeTrack(careerTrophies);
    }
}

DailyMedalRewardTrack::DailyMedalRewardTrack(RewardTrackProgressData progress, const RewardTrackDTO& config)
    : ProgressData(std::move(progress)), Completed(ProgressData.ClaimedRewardIndex == 0), Config(config) {
    if (!config.TrackRewards.empty()) Reward = config.TrackRewards.front();
    RefreshTimeCheck();
}

// `resetTime` is the midnight at which its day ends. EndOfDay corrects it where a wrong clock has written a later one.
bool IsAnotherDay(std::int64_t resetTime) { return TimeUtils::CurrentTime() > TimeUtils::EndOfDay(resetTime); }

void DailyMedalRewardTrack::RefreshTimeCheck() {
    // An earned reward waits for the player, however many days he stays away.
    if (IsAnotherDay(ProgressData.ResetTime) && !IsClaimable()) ResetTrack();
}

void DailyMedalRewardTrack::ResetTrack() {
    ProgressData.ProgressAmount = 0;
    ProgressData.ClaimedRewardIndex = -1;
    ProgressData.ResetTime = TimeUtils::GetNextResetServerTime();
    Completed = false;
    TimesReset = 0;
}

// The reward has just been claimed. If it can be earned once more today, or a new day has come, the track begins again
// with the medals that are left.
void DailyMedalRewardTrack::UpdateTrackProgress(int carryOverProgress) {
    const bool isOfToday = !IsAnotherDay(ProgressData.ResetTime);
    if (isOfToday && (TimesReset >= Config.MaximumResets || Completed)) {
        ProgressData.ClaimedRewardIndex = 0;
        Completed = true;
        return;
    }
    ProgressData.ProgressAmount = static_cast<float>(carryOverProgress);  // RefreshTimeCheck looks at it
    ProgressData.ClaimedRewardIndex = -1;
    ++TimesReset;
    RefreshTimeCheck();
    // On a new day RefreshTimeCheck has taken these medals away, but some of them may be today's.
    ProgressData.ProgressAmount = static_cast<float>(carryOverProgress);
}

void DailyMedalRewardTrack::AddProgress(int amount) {
    const auto cap = static_cast<float>(CalculateMaxMedals());
    if (ProgressData.ProgressAmount < cap) ProgressData.ProgressAmount += static_cast<float>(amount);
    ProgressData.ProgressAmount = std::min(ProgressData.ProgressAmount, cap);
}

int DailyMedalRewardTrack::CalculateMaxMedals() const {
    const int most = Price() * (Config.MaximumResets - TimesReset + 1);
    // While a reward of an earlier day waits, today's medals are added to those that have earned it. They stop one
    // short of a further reward.
    const bool isOfEarlierDay = IsAnotherDay(ProgressData.ResetTime);
    return isOfEarlierDay ? most + Price() - 1 : most;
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
    // The objective that asks for all others of the day.
    if (Asset->StatId == StatIds::DAILY_OBJECTIVES_COMPLETED)
        StatsManager::Instance().Count(StatIds::ALL_DAILY_OBJECTIVES_COMPLETED);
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
    const StatsManager& stats = StatsManager::Instance();
    if (!stats.Record()) return;
    for (const DailyObjectiveAsset& asset : catalog.BonusDailyObjectiveAssets)
        if (!stats.IsCompleted(asset.StatId.c_str()))
            Tracks.push_back(std::make_shared<DailyObjectiveRewardTrack>(asset));
}

// Those that are reached and not claimed yet.
int DailyObjectives::CompletedObjectivesCount() const {
    return static_cast<int>(std::ranges::count_if(Tracks, [](const auto& track) { return track->Claimable(); }));
}

Vexa2RewardTracks::Vexa2RewardTracks(const TrackProgressions& stored)
    : CompletedTracks(stored.Completed), Claims(stored.Claims) {
    bool hasCareer = false, hasLogin = false, hasVipLogin = false;
    for (const RewardTrackProgressData& progress : stored.Progressions) {
        const RewardTrackDTO* config = FindConfig(progress.Id);
        if (!config) {
            if (const auto* asset =
                    MasterCatalog::DailyObjectiveCatalog().GetDailyObjectiveAsset(progress.Id, progress.ResetTime))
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

static auto Fresh(const char* id) { return std::pair{RewardTrackProgressData(id), ConfigOf(id)}; }

void Vexa2RewardTracks::InitializeCareerTrack() {
    CareerTrack = std::make_from_tuple<CareerRewardTrack>(Fresh(CareerTrackId));
}

void Vexa2RewardTracks::InitializeLoginTrack() {
    LoginRewardTrack = std::make_from_tuple<vexa::LoginRewardTrack>(Fresh(LoginTrackId));
}

void Vexa2RewardTracks::InitializeVIPLoginTrack() {
    VIPLoginRewardTrack = std::make_from_tuple<vexa::LoginRewardTrack>(Fresh(VIPLoginTrackId));
}

DailyMedalRewardTrack& Vexa2RewardTracks::GetDailyRewardTrack(const std::string& leagueId) {
    const auto found =
        std::ranges::find_if(DailyRewardTracks, [&](const auto& track) { return track->ProgressData.Id == leagueId; });
    if (found != DailyRewardTracks.end()) return **found;
    return *DailyRewardTracks.emplace_back(
        std::make_shared<DailyMedalRewardTrack>(RewardTrackProgressData(leagueId), ConfigOf(leagueId)));
}

void Vexa2RewardTracks::NoteClaim(const std::string& claim, const std::string& what, int amount) {
    constexpr std::size_t MostKept = 200;  // claims; two devices hardly make more while they are apart
    if (claim.empty()) return;
    if (Claims.empty() || Claims.back().Id != claim) Claims.push_back({claim, {}});
    Claims.back().Gained[what] += amount;
    if (Claims.size() > MostKept) Claims.erase(Claims.begin());
}

bool Vexa2RewardTracks::HasClaim(const std::string& claim) const {
    return std::ranges::find(Claims, claim, &ClaimData::Id) != Claims.end();
}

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
