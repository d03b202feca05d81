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

// Each week a team has new boards, with tasks that its members do together. Each member takes a reward for a task that
// is completed, and another one when he has taken all of a board. Then he goes on with the next board.
//
// The server keeps the boards. It is told what the player has done, his "work", and which rewards he has taken, his
// "claims". The player's record keeps a mark for each claim, too. So no reward is paid twice, even when the server
// hasn't heard of the claim.
namespace vexa {

static const RegisterComponent<TeamBoardManager> registered("TeamBoardManager");

static constexpr double SecondsUntilKept = 1;  // from new work until the device keeps it

TeamBoardManager& TeamBoardManager::Instance() { return TheOne<TeamBoardManager>("TeamBoardManager"); }

void TeamBoardManager::OnCreated() {
    // A GameEventListener calls this for each change of a statistic in `Stats`.
    ResponseAction = [this](const Stat& update, const Stat& total) { OnCounted(update, total); };
    OrvelHTTPManager::OnCallsLost.Add(this, [this] {
        // The lost message will be sent again with the same id. By the id the server knows whether it has counted it.
        _awaitsAnswer = false;
    });
}

void TeamBoardManager::Initialize(StatsManager& stats, std::shared_ptr<TeamData> team) {
    _stats = &stats;
    _team = std::move(team);
    TakeUpWork();
    RepeatLostClaims();
    Rebuild();
    SendTeamBoardProgress();
}

// Sees to it that `_work` is for the present boards. If the device has kept unsent work for these boards, the player
// goes on with it. Otherwise he begins without any work.
void TeamBoardManager::TakeUpWork() {
    const TeamWork noWorkYet{PlayerData::Self->Profile.Id, _team->Id, ResetDate(), {}, {}};  // for the present boards
    if (_work.IsForSameBoards(noWorkYet)) return;
    _work = TeamWork::Read();
    const bool isForOtherBoards = !_work.IsForSameBoards(noWorkYet);
    if (isForOtherBoards) _work = noWorkYet;
    _awaitsAnswer = false;
}

int TeamBoardManager::Tier() const {
    return _team && _team->TeamCollaborationInfo ? _team->TeamCollaborationInfo->TeamBoardTier : 0;
}

// The end of the week for which the team has its boards.
std::int64_t TeamBoardManager::ResetDate() const {
    return _team && _team->TeamCollaborationInfo ? _team->TeamCollaborationInfo->ResetDate : 0;
}

// In the next three functions, `claim` is a task's id, or TeamRewardsDTO::ClaimOfBoard for the reward of a whole board.
std::string TeamBoardManager::MarkOf(const std::string& claim) const {
    return TeamRewards::ClaimOf(ResetDate(), claim);
}

bool TeamBoardManager::IsMarked(const std::string& claim) const { return TeamRewards::IsTaken(MarkOf(claim)); }

void TeamBoardManager::SetMark(const std::string& claim) {
    constexpr double noValue = 0;  // only the name of this modifier counts
    PlayerData::Self->Progression.AddModifier(MarkOf(claim), noValue);
}

// True when the server knows that the player has taken the reward of a board or a task.
static bool IsClaimKnown(const TeamBoardDTO& board) {
    return std::ranges::count(board.BoardClaimants, PlayerData::Self->Profile.Id) > 0;
}
static bool IsClaimKnown(const TeamBoardTaskDTO& task) {
    const std::string& me = PlayerData::Self->Profile.Id;
    const auto mine = std::ranges::find(task.Participants, me, &TeamBoardTaskParticipantDTO::Id);
    return mine != task.Participants.end() && mine->RewardClaimed;
}

// Sends the claims again that are marked in the player's record, but unknown to the server.
void TeamBoardManager::RepeatLostClaims() {
    if (!_team->TeamCollaborationInfo) return;
    TeamRewards::ForgetOtherWeeks(ResetDate());
    // A player who changed teams this week has no part in these boards. If he has marks for this week, they are from
    // the boards of the team that he left.
    if (!InCurrentBoard()) return;
    const std::vector<TeamBoardDTO>& boards = _team->TeamCollaborationInfo->Boards;
    for (std::size_t b = 0; b < boards.size(); ++b) {
        const TeamBoardDTO& board = boards[b];
        if (board.Completed && !IsClaimKnown(board) && IsMarked(TeamRewardsDTO::ClaimOfBoard(b)))
            ServerAPI::TeamCollaborationAPI::ClaimBoardReward({}, _team->Id, static_cast<int>(b));
        for (const TeamBoardTaskDTO& task : board.Tasks)
            if (task.Completed && !IsClaimKnown(task) && IsMarked(task.Id))
                ServerAPI::TeamCollaborationAPI::ClaimTaskReward({}, _team->Id, task.Id, static_cast<int>(b));
    }
}

void TeamBoardManager::Rebuild() {
    UnRegisterListeners();
    Stats.clear();
    _activeTasks.clear();
    _activeBoardNumber = 0;
    _allBoardsClaimed = true;
    if (_team->TeamCollaborationInfo) OpenBoard(_team->TeamCollaborationInfo->Boards);
    RegisterListeners();
    Changed();
}

void TeamBoardManager::OpenBoard(const std::vector<TeamBoardDTO>& boards) {
    if (boards.empty()) return;
    // The player works on the first board whose reward he hasn't taken. After the last reward the last board stays.
    std::size_t active = 0;
    while (active < boards.size() && (IsClaimKnown(boards[active]) || IsMarked(TeamRewardsDTO::ClaimOfBoard(active))))
        ++active;
    _allBoardsClaimed = active == boards.size();
    if (_allBoardsClaimed) --active;
    _activeBoardNumber = static_cast<int>(active) + 1;

    for (const TeamBoardTaskDTO& task : boards[active].Tasks) {
        try {
            TeamBoardTaskItemModel& model = _activeTasks.emplace_back(task, *_team, Tier());
            if (IsMarked(task.Id)) model.Claimed = true;
        } catch (const std::out_of_range& unknown) {  // a task of a newer server
            LogWarning("The task \"" + task.Id + "\" can't be shown: " + unknown.what());
        }
    }
    // Listens to the statistics that the tasks count, to each one once.
    for (const TeamBoardTaskItemModel& task : _activeTasks) {
        const auto stat = _stats->StatDictionary.find(task.StatId);
        if (stat == _stats->StatDictionary.end()) continue;
        if (std::ranges::find(Stats, stat->second) == Stats.end()) Stats.push_back(stat->second);
    }
}

// `update` holds what was just added to a statistic, and `total` is the whole statistic. A task may count a whole
// statistic, or one field of a league's or car's statistic. For a field, the task's StatId in the catalog is the
// field's name. In `_activeTasks`, StatId is always the id of a statistic.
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

void TeamBoardManager::CountForTask(const std::string& statId, const std::string& target, double amount) {
    if (amount <= 0) return;
    const auto& tasks = MasterCatalog::AllTasks();
    const auto asset = std::ranges::find(tasks, statId, &TaskAssetData::StatId);
    if (asset == tasks.end()) return;
    // A board names the task together with its target.
    const std::string id = target.empty() ? asset->Id : asset->Id + "|" + target;
    const bool isOnBoard = std::ranges::find(_activeTasks, id, &TeamBoardTaskItemModel::TaskId) != _activeTasks.end();
    if (!isOnBoard) return;
    _work.Counted[id] += amount;
    if (!_keepAt) _keepAt = RunningTime::Now() + SecondsUntilKept;
}

void TeamBoardManager::OnFrame() {
    if (!_keepAt || RunningTime::Now() < *_keepAt) return;
    _keepAt.reset();
    _work.Keep();
    // What is done in a race is sent at its end, by SettleRace.
    if (World::Instance().SceneName() == Gval::MenuSceneName) SendTeamBoardProgress();
}

void TeamBoardManager::OnDestroyed() {
    if (_keepAt) _work.Keep();
}

void TeamBoardManager::SendTeamBoardProgress() {
    if (!_team || _awaitsAnswer || _work.IsNone()) return;
    const bool isStillMember = PlayerData::Self->TeamInfo.TeamId == _team->Id;
    if (!isStillMember) return;
    // A message that was never answered goes first, as it was.
    TeamBoardTaskUpdateWrapper& message = _work.OnTheWay;
    if (message.Tasks.empty()) {
        message = {_work.Player, _work.Team, {}, NewGuid()};
        for (const auto& [id, amount] : _work.Counted) message.Tasks.push_back({id, amount});
        _work.Counted.clear();
        _work.Keep();
    }
    _awaitsAnswer = true;
    const auto onAnswer = [this, id = message.Id](const Result<TeamCollaborationDTO>& result) {
        if (_work.OnTheWay.Id != id) return;  // an answer for an earlier team or week
        _work.OnTheWay = {};
        _work.Keep();
        _awaitsAnswer = false;
        if (result.Data.Boards.empty()) return;  // he isn't in the team any more
        if (!_stats) return;                     // a new login has begun, and will call Initialize
        _team->TeamCollaborationInfo = result.Data;
        TakeUpWork();  // for new boards, when the week has changed
        Rebuild();
        SendTeamBoardProgress();  // what was done meanwhile
    };
    ServerAPI::TeamCollaborationAPI::UpdateTask(onAnswer, message);
}

std::optional<RewardDataDTO> TeamBoardManager::TakeTaskReward(const std::string& taskId) {
    const auto task = std::ranges::find(_activeTasks, taskId, &TeamBoardTaskItemModel::TaskId);
    if (task == _activeTasks.end() || !task->Completed || task->Claimed || !InCurrentBoard()) return {};
    if (IsMarked(taskId)) return {};  // the board's week is over, and the reward came by mail
    task->Claimed = true;
    SetMark(taskId);
    ServerAPI::TeamCollaborationAPI::ClaimTaskReward({}, _team->Id, taskId, _activeBoardNumber - 1);
    RewardDataDTO reward = task->RewardData;
    reward.Claim = MarkOf(taskId);
    return reward;
}

std::optional<RewardDataDTO> TeamBoardManager::TakeBoardReward() {
    const bool isCleared = !_activeTasks.empty() && std::ranges::all_of(_activeTasks, &TeamBoardTaskItemModel::Claimed);
    if (!isCleared || _allBoardsClaimed || !InCurrentBoard()) return {};
    const int board = _activeBoardNumber - 1;
    const std::string claim = TeamRewardsDTO::ClaimOfBoard(static_cast<std::size_t>(board));
    if (IsMarked(claim)) return {};
    SetMark(claim);
    ServerAPI::TeamCollaborationAPI::ClaimBoardReward({}, _team->Id, board);
    RewardDataDTO reward = TeamRewards::OfBoard(Tier());
    reward.Claim = MarkOf(claim);
    Rebuild();
    return reward;
}

bool TeamBoardManager::InCurrentBoard() const {
    if (!_team) return false;
    const auto me = std::ranges::find(_team->TeamMembers, PlayerData::Self->Profile.Id, &TeamMemberDTO::MemberId);
    const std::int64_t weekBegan = ResetDate() - 7 * TimeUtils::DAY_AS_SECONDS;
    return me != _team->TeamMembers.end() && me->JoinDate <= weekBegan;
}

void TeamBoardManager::DropStatistics() {
    Stats.clear();  // they no longer exist, so UnRegisterListeners mustn't be called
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
    _awaitsAnswer = false;
    Changed();
}

}  // namespace vexa
