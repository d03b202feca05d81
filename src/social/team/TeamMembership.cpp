#include "social/team/TeamMembership.h"

#include <algorithm>

#include "player/record/PlayerData.h"
#include "player/record/StatsManager.h"
#include "player/saving/ServicesController.h"
#include "social/board/TeamBoardManager.h"
#include "social/list/TeamRules.h"
#include "social/team/FoundingFee.h"
#include "social/team/TeamInformationUpdateEvent.h"
#include "social/team/TeamUpdateFee.h"

namespace vexa {

static std::shared_ptr<TeamData> current;

static void TellName(const std::string& name) {
    UIUpdateManager::Instance().UpdateEvents().QueueEvent(TeamInformationUpdateEvent(name));
}

static void SetCurrent(const TeamDTO& record) {
    current = std::make_shared<TeamData>(record);
    TeamBoardManager::Instance().Initialize(StatsManager::Instance(), current);
}

// The player's statistics count how often he has joined and left a team. A mark in his record names the team whose
// joining was counted last. While his game is closed, somebody may take him into a team or send him away. Then the next
// login tells of another team than the mark, and the change is still to be counted.
static constexpr std::string_view Mark = "Member ";

static std::string MemberMark(const std::string& team) { return std::string(Mark) + team; }
static bool IsMark(const PlayerModifier& modifier) { return modifier.Id.starts_with(Mark); }

static bool IsCounted(const std::string& team) {
    PlayerData& player = *PlayerData::Self;
    const bool hasMark = TeamMembership::WasMember();
    if (hasMark) return player.Progression.HasModifier(MemberMark(team));
    // Earlier versions counted, but left no mark. A player whom they have counted as a member has joined teams once
    // more often than he has left them.
    return player.PlayerStatistics->TeamJoined.Amount > player.PlayerStatistics->TeamLeft.Amount;
}

static void MarkMember(const std::string& team) {
    PlayerProgression& progression = PlayerData::Self->Progression;
    if (progression.HasModifier(MemberMark(team))) return;
    std::erase_if(progression.Modifiers, IsMark);
    progression.AddModifier(MemberMark(team), 0);  // its value isn't used
    // Saves the progression with the mark. Saves the reward tracks, too: the player may just have reached the daily
    // objective to be in a team.
    ServicesController::PlayerDataService().UpdateRewardTracks();
}

static void KeepInRecord(const TeamDTO& record) {
    MarkMember(record._id);
    PlayerTeamInformation& kept = PlayerData::Self->TeamInfo;
    if (kept.TeamId == record._id && kept.TeamName == record.TeamName) return;
    kept.TeamId = record._id;
    kept.TeamName = record.TeamName;
    ServicesController::PlayerDataService().UpdatePlayerTeamInformation(PlayerData::Self);
    TellName(record.TeamName);
}

bool TeamMembership::HasTeam() { return PlayerData::Self && !PlayerData::Self->TeamInfo.TeamId.empty(); }

bool TeamMembership::WasMember() {
    return PlayerData::Self && std::ranges::any_of(PlayerData::Self->Progression.Modifiers, IsMark);
}

const std::shared_ptr<TeamData>& TeamMembership::Current() {
    // Another player may have signed in.
    if (current && (!HasTeam() || current->Id != PlayerData::Self->TeamInfo.TeamId)) current.reset();
    return current;
}

void TeamMembership::Renew(const TeamDTO& record) {
    const bool isMember = !record._id.empty() && IsMember(TeamData(record), PlayerData::Self->Profile.Id);
    if (!isMember) {
        const bool hadTeam = HasTeam() || WasMember();
        if (!hadTeam) return;
        // When the player's record names a team that the server doesn't know, that team is gone. Otherwise somebody
        // has sent him away. He also counts as sent away when the login has already removed the team from his record.
        const bool isTeamGone = HasTeam() && record._id.empty();
        const bool wasKicked = !isTeamGone;
        return Leave(wasKicked);
    }
    // Somebody has taken him in, or the answer to his joining or founding never came.
    if (!IsCounted(record._id) || FoundingFee::IsDue(record._id)) return Join(record);
    // A leader pays for a new name or emblem of his team. When the server's answer to such a change never came, he
    // still has to pay.
    TeamUpdateFee::Take(record);
    KeepInRecord(record);
    SetCurrent(record);
}

void TeamMembership::Join(const TeamDTO& record) {
    StatsManager& stats = StatsManager::Instance();
    stats.Count(StatIds::TEAM_JOINED);
    stats.Complete(StatIds::DAILY_OBJECTIVE_TEAM_MEMBERSHIP);
    if (FoundingFee::Take(record._id)) stats.Count(StatIds::TEAM_CREATED);
    KeepInRecord(record);
    SetCurrent(record);
}

void TeamMembership::Leave(bool kicked) {
    PlayerData::Self->TeamInfo.TeamId.clear();
    PlayerData::Self->TeamInfo.TeamName.clear();
    std::erase_if(PlayerData::Self->Progression.Modifiers, IsMark);
    current.reset();
    CumulativeStat left(StatIds::TEAM_LEFT, 1, kicked ? "True" : "False");
    StatsManager::Instance().UpdateStat(left);
    ServicesController::PlayerDataService().UpdateProgression();
    ServicesController::PlayerDataService().ClearPlayerTeamInformation(PlayerData::Self);
    TeamBoardManager::Instance().Forget();
    TellName("");
}

}  // namespace vexa
