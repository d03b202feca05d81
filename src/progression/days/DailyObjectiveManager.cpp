#include "progression/days/DailyObjectiveManager.h"

#include <algorithm>
#include <cmath>
#include <utility>

#include "core/values/TheOne.h"
#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"

namespace vexa {

static const RegisterComponent<DailyObjectiveManager> registered("DailyObjectiveManager");

DailyObjectiveManager& DailyObjectiveManager::Instance() {
    return TheOne<DailyObjectiveManager>("DailyObjectiveManager");
}

void DailyObjectiveManager::Initialize(StatsManager& statsManager,
                                       std::shared_ptr<vexa::DailyObjectives> dailyObjectives) {
    DailyObjectives = std::move(dailyObjectives);
    // Objectives of an earlier day are replaced by today's. But if the player has reached some of the old ones and
    // isn't paid for them yet, they all stay for now: OnFrame sees to the payment, and then replaces them.
    const bool hasUnpaid = DailyObjectives->CompletedObjectivesCount() > 0;  // counts none that is claimed
    if (!hasUnpaid) DailyObjectives->RefreshTimeCheck();
    ListenToStats(statsManager);
    TellIfChanged();
}

void DailyObjectiveManager::ListenToStats(const StatsManager& statsManager) {
    // `Stats` may hold pointers from an earlier login, whose statistics no longer exist. So it is emptied without
    // unregistering from them.
    Stats.clear();
    for (const auto& track : DailyObjectives->Tracks) {
        const auto stat = statsManager.StatDictionary.find(track->Asset->StatId);
        if (stat != statsManager.StatDictionary.end() && !std::ranges::count(Stats, stat->second))
            Stats.push_back(stat->second);
    }
    ResponseAction = [this](const Stat& update, const Stat&) { UpdateResponse(update); };
    // If yesterday's objectives counted some of the same statistics, this listener is still registered with those. It
    // mustn't be registered twice, or every gain would count twice.
    UnRegisterListeners();
    RegisterListeners();
}

void DailyObjectiveManager::OnFrame() {
    if (!DailyObjectives || !PlayerData::Self || !DailyObjectives->AreOver()) return;
    OnDayOver(*DailyObjectives);
    DailyObjectives->ResetTrack();
    Initialize(StatsManager::Instance(), DailyObjectives);
}

DailyObjectiveRewardTrack* DailyObjectiveManager::ObjectiveThatCounts(std::string_view statId) const {
    // An objective has the id of what it counts: a statistic, or one of the counters in a LeagueStat.
    for (const auto& track : DailyObjectives->Tracks)
        if (track->Asset->DailyObjectiveTrackId() == statId) return track.get();
    return nullptr;
}

void DailyObjectiveManager::UpdateResponse(const Stat& statUpdate) {
    if (const auto* league = dynamic_cast<const LeagueStat*>(&statUpdate)) {
        const std::pair<const char*, int> counters[] = {{StatIds::SUB_STAT_CUPS_FINISHED, league->CupsFinished},
                                                        {StatIds::SUB_STAT_CUPS_WON, league->CupsWon},
                                                        {StatIds::SUB_STAT_TROPHIES_EARNED, league->TrophiesEarned},
                                                        {StatIds::SUB_STAT_RACES_FINISHED, league->RacesFinished},
                                                        {StatIds::SUB_STAT_RACES_WON, league->RacesWon}};
        for (const auto& [id, gain] : counters) {
            DailyObjectiveRewardTrack* track = ObjectiveThatCounts(id);
            if (track && gain > 0) track->AddProgress(gain);
        }
    } else if (DailyObjectiveRewardTrack* track = ObjectiveThatCounts(statUpdate.Id)) {
        if (dynamic_cast<const CompletableStat*>(&statUpdate))
            track->ProgressData.ProgressAmount = 1;  // it is done once and for good
        else
            track->AddProgress(static_cast<int>(statUpdate.Amount));
    }
    TellIfChanged();
}

void DailyObjectiveManager::TellIfChanged() {
    const int claimable = DailyObjectives->CompletedObjectivesCount();
    if (claimable == _claimable) return;
    _claimable = claimable;
    OnObjectiveCompletionAmountChanged();
}

int DailyObjectiveManager::ClaimableCount() {
    const auto& tracks = PlayerData::Self->RewardTracks;
    return tracks ? tracks->DailyObjectives->CompletedObjectivesCount() : 0;
}

int DailyObjectiveManager::CalculateDailyObjectiveRewardAmount(int baseReward, float multiplier) {
    const auto levels = static_cast<float>(PlayerData::Self->Progression.Level - 1);
    return static_cast<int>(std::floor((levels * multiplier + 1) * static_cast<float>(baseReward)));
}

}  // namespace vexa
