#include "social/board/TeamBoardManager.h"

#include <algorithm>

#include "backend/ServerAPI.h"
#include "core/values/Gval.h"
#include "core/values/TheOne.h"
#include "core/values/TimeUtils.h"
#include "engine/base/Random.h"
#include "engine/base/RunningTime.h"
#include "gamedata/MasterCatalog.h"
#include "player/TeamRewards.h"
#include "player/record/PlayerData.h"

namespace vexa {

static const RegisterComponent<TeamBoardManager> registered("TeamBoardManager");

TeamBoardManager& TeamBoardManager::Instance() { return TheOne<TeamBoardManager>("TeamBoardManager"); }

void TeamBoardManager::OnCreated() {
    // A GameEventListener calls this for each change of a statistic in `Stats`.
    ResponseAction = [this](const Stat& update, const Stat& total) { OnCounted(update, total); };
    OrvelHTTPManager::OnCallsLost.Add(this, [this] {
        _isTelling = false;  // the same message is sent again: its id tells the server whether it was counted
    });
}

void TeamBoardManager::OnFrame() {
    if (_keepAt == 0 || RunningTime::Now() < _keepAt) return;  // 0: there is nothing new to write down
    _keepAt = 0;
    _work.Keep();
    // What is done in a race is sent at its end, by SettleRace.
    if (World::Instance().SceneName() == Gval::MenuSceneName) SendTeamBoardProgress();
}

void TeamBoardManager::OnDestroyed() {
    if (_keepAt > 0) _work.Keep();
}

void TeamBoardManager::DropStatistics() {
    Stats.clear();
    _stats = nullptr;
}

void TeamBoardManager::Forget() {
    UnRegisterListeners();
    Stats.clear();
    _team.reset();
    _activeTasks.clear();
    _activeBoardNumber = 0;
    _allBoardsClaimed = true;
    _work = {};
    _work.Keep();
    _isTelling = false;
    Changed();
}

// Goes on with the work that an earlier run of the game couldn't send, but only for the same boards.
void TeamBoardManager::TakeUpWork() {
    const TeamWork fresh{PlayerData::Self->Profile.Id, _team->Id, ResetDate(), {}, {}};
    if (_work.IsForSameBoards(fresh)) return;
    _work = TeamWork::Read();
    if (!_work.IsForSameBoards(fresh)) _work = fresh;
    _isTelling = false;
}

int TeamBoardManager::Tier() const {
    return _team && _team->TeamCollaborationInfo ? _team->TeamCollaborationInfo->TeamBoardTier : 0;
}

std::int64_t TeamBoardManager::ResetDate() const {
    return _team && _team->TeamCollaborationInfo ? _team->TeamCollaborationInfo->ResetDate : 0;
}

std::string TeamBoardManager::MarkOf(const std::string& claimed) const {
    return TeamRewards::ClaimOf(ResetDate(), claimed);
}

bool TeamBoardManager::IsMarked(const std::string& claimed) const { return TeamRewards::IsTaken(MarkOf(claimed)); }

void TeamBoardManager::Initialize(StatsManager& stats, std::shared_ptr<TeamData> team) {
    _stats = &stats;
    _team = std::move(team);
    TakeUpWork();
    SettleClaims();
    Rebuild();
    SendTeamBoardProgress();
}

// Claims again what the player was paid and the server doesn't know of: the first claim may not have reached it.
void TeamBoardManager::SettleClaims() {
    if (!_team->TeamCollaborationInfo) return;
    TeamRewards::ForgetOtherWeeks(ResetDate());
    if (!InCurrentBoard()) return;  // he came during the week: what he took was another team's
    const std::string& me = PlayerData::Self->Profile.Id;
    const auto& boards = _team->TeamCollaborationInfo->Boards;
    for (std::size_t b = 0; b < boards.size(); ++b) {
        const bool isBoardKnown = std::ranges::count(boards[b].BoardClaimants, me) > 0;
        if (boards[b].Completed && !isBoardKnown && IsMarked(TeamRewardsDTO::OfBoard(b)))
            ServerAPI::TeamCollaborationAPI::ClaimBoardReward({}, _team->Id, static_cast<int>(b));
        for (const TeamBoardTaskDTO& task : boards[b].Tasks) {
            const auto mine = std::ranges::find(task.Participants, me, &TeamBoardTaskParticipantDTO::Id);
            const bool isKnown = mine != task.Participants.end() && mine->RewardClaimed;
            if (task.Completed && !isKnown && IsMarked(task.Id))
                ServerAPI::TeamCollaborationAPI::ClaimTaskReward({}, _team->Id, task.Id, static_cast<int>(b));
        }
    }
}

void TeamBoardManager::Rebuild() {
    UnRegisterListeners();
    Stats.clear();
    _activeTasks.clear();
    const auto& boards =
        _team->TeamCollaborationInfo ? _team->TeamCollaborationInfo->Boards : std::vector<TeamBoardDTO>();
    const std::string& me = PlayerData::Self->Profile.Id;
    const auto isClaimed = [&](std::size_t board) {
        return std::ranges::count(boards[board].BoardClaimants, me) > 0 || IsMarked(TeamRewardsDTO::OfBoard(board));
    };
    // The player works on the first board whose reward he hasn't taken. After the last reward the last board stays.
    std::size_t claimed = 0;
    while (claimed < boards.size() && isClaimed(claimed)) ++claimed;
    _allBoardsClaimed = claimed == boards.size();
    _activeBoardNumber = static_cast<int>(std::min(claimed + 1, boards.size()));
    if (_activeBoardNumber > 0)
        for (const TeamBoardTaskDTO& task : boards[static_cast<std::size_t>(_activeBoardNumber) - 1].Tasks) {
            try {
                TeamBoardTaskItemModel& model = _activeTasks.emplace_back(task, *_team, Tier());
                model.Claimed = model.Claimed || IsMarked(task.Id);
            } catch (const std::out_of_range& unknown) {  // a task of a newer server
                LogWarning("The task \"" + task.Id + "\" can't be shown: " + unknown.what());
            }
        }
    for (const TeamBoardTaskItemModel& task : _activeTasks)
        if (const auto stat = _stats->StatDictionary.find(task.StatId); stat != _stats->StatDictionary.end())
            if (std::ranges::find(Stats, stat->second) == Stats.end()) Stats.push_back(stat->second);
    RegisterListeners();
    Changed();
}

static constexpr double SecondsUntilKept = 1;

void TeamBoardManager::CountForTask(const std::string& statId, const std::string& target, double amount) {
    const auto& tasks = MasterCatalog::AllTasks();
    const auto asset = std::ranges::find(tasks, statId, &TaskAssetData::StatId);
    if (asset == tasks.end() || amount <= 0) return;
    const std::string id = target.empty() ? asset->Id : asset->Id + "|" + target;
    if (std::ranges::find(_activeTasks, id, &TeamBoardTaskItemModel::TaskId) == _activeTasks.end()) return;
    _work.Counted[id] += amount;
    if (_keepAt == 0) _keepAt = RunningTime::Now() + SecondsUntilKept;
}

void TeamBoardManager::OnCounted(const Stat& update, const Stat& total) {
    static constexpr std::pair<const char*, int LeagueStat::*> ofLeague[] = {
        {"TotalJumps", &LeagueStat::TotalJumps},
        {"TotalAirPoints", &LeagueStat::TotalAirPoints},
        {"TotalDriftPoints", &LeagueStat::TotalDriftPoints},
        {"RacesWon", &LeagueStat::RacesWon},
        {"RacesFinished", &LeagueStat::RacesFinished},
        {"CupsWon", &LeagueStat::CupsWon},
        {"CupsFinished", &LeagueStat::CupsFinished},
        {"TrophiesEarned", &LeagueStat::TrophiesEarned},
        {"CarsUpgraded", &LeagueStat::CarsUpgraded},
        {"MedalsEarned", &LeagueStat::MedalsEarned},
        {"PartsUpgraded", &LeagueStat::PartsUpgraded},
        {"BoostsUsed", &LeagueStat::BoostsUsed},
        {"CardDropsEarned", &LeagueStat::CardDropsEarned},
        {"AllCardDropsEarned", &LeagueStat::AllCardDropsEarned},
    };
    static constexpr std::pair<const char*, int CarStat::*> ofCar[] = {
        {"TotalJumps", &CarStat::TotalJumps},
        {"TotalAirPoints", &CarStat::TotalAirPoints},
        {"TotalDriftPoints", &CarStat::TotalDriftPoints},
        {"RacesWon", &CarStat::RacesWon},
        {"RacesFinished", &CarStat::RacesFinished},
        {"EventsDriven", &CarStat::EventsDriven},
        {"MedalsEarned", &CarStat::MedalsEarned},
        {"BoostsUsed", &CarStat::BoostsUsed},
    };
    if (const auto* league = dynamic_cast<const LeagueStat*>(&update)) {
        for (const auto& [name, field] : ofLeague)
            CountForTask(name, MasterCatalog::GetLeagueIdByStatId(total.Id), league->*field);
    } else if (const auto* car = dynamic_cast<const CarStat*>(&update)) {
        for (const auto& [name, field] : ofCar)
            CountForTask(name, MasterCatalog::GetCarIdByStatId(total.Id), car->*field);
    } else {
        CountForTask(total.Id, "", static_cast<double>(update.Amount));
    }
}

void TeamBoardManager::SendTeamBoardProgress() {
    if (!_team || _isTelling || PlayerData::Self->TeamInfo.TeamId != _team->Id || _work.IsNone()) return;
    if (_work.OnTheWay.Tasks.empty()) {
        _work.OnTheWay = {_work.Player, _work.Team, {}, NewGuid()};
        for (const auto& [id, amount] : std::exchange(_work.Counted, {})) _work.OnTheWay.Tasks.push_back({id, amount});
        _work.Keep();
    }
    _isTelling = true;
    ServerAPI::TeamCollaborationAPI::UpdateTask(
        [this, id = _work.OnTheWay.Id](const Result<TeamCollaborationDTO>& result) {
            if (_work.OnTheWay.Id != id) return;  // for an earlier team; now he may have none
            _work.OnTheWay = {};
            _work.Keep();
            _isTelling = false;
            if (result.Data.Boards.empty()) return;
            if (!_stats) return;  // dropped: Initialize brings new ones, and newer boards
            _team->TeamCollaborationInfo = result.Data;
            TakeUpWork();  // for new boards, when the week has changed
            Rebuild();
            SendTeamBoardProgress();  // what was done meanwhile
        },
        _work.OnTheWay);
}

std::optional<RewardDataDTO> TeamBoardManager::TakeTaskReward(const std::string& taskId) {
    const auto task = std::ranges::find(_activeTasks, taskId, &TeamBoardTaskItemModel::TaskId);
    if (task == _activeTasks.end() || !task->Completed || task->Claimed || !InCurrentBoard()) return {};
    if (IsMarked(taskId)) return {};  // already paid, by mail after the week's end
    task->Claimed = true;
    PlayerData::Self->Progression.AddModifier(MarkOf(taskId), 0);  // the name is the mark: the 0 means nothing
    ServerAPI::TeamCollaborationAPI::ClaimTaskReward({}, _team->Id, taskId, _activeBoardNumber - 1);
    RewardDataDTO reward = task->RewardData;
    reward.Claim = MarkOf(taskId);
    return reward;
}

std::optional<RewardDataDTO> TeamBoardManager::TakeBoardReward() {
    const bool isCleared = !_activeTasks.empty() && std::ranges::all_of(_activeTasks, &TeamBoardTaskItemModel::Claimed);
    if (!isCleared || _allBoardsClaimed || !InCurrentBoard()) return {};
    const auto board = static_cast<std::size_t>(_activeBoardNumber) - 1;
    if (IsMarked(TeamRewardsDTO::OfBoard(board))) return {};
    PlayerData::Self->Progression.AddModifier(MarkOf(TeamRewardsDTO::OfBoard(board)), 0);
    ServerAPI::TeamCollaborationAPI::ClaimBoardReward({}, _team->Id, static_cast<int>(board));
    RewardDataDTO reward = TeamRewards::OfBoard(Tier());
    reward.Claim = MarkOf(TeamRewardsDTO::OfBoard(board));
    Rebuild();
    return reward;
}

bool TeamBoardManager::InCurrentBoard() const {
    if (!_team) return false;
    const auto me = std::ranges::find(_team->TeamMembers, PlayerData::Self->Profile.Id, &TeamMemberDTO::MemberId);
    const std::int64_t weekBegan = ResetDate() - 7 * TimeUtils::DAY_AS_SECONDS;
    return me != _team->TeamMembers.end() && me->JoinDate <= weekBegan;
}

}  // namespace vexa
